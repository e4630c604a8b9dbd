import { StyleSheet, View } from "react-native";
import type { Lang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { numGrouping, rp } from "../../base/money/format";
import type { DrawerCount } from "../../shop/shifts/shiftDrawer";
import { TotalRow } from "../../ui/TotalRow";

type DrawerCountRowsProps = DrawerCount & {
  /**
   * The dialog before closing a shift sets this to "id": its rows are always Indonesian, and the
   * difference has no currency sign.
   */
  lang?: Lang;
};

/** The cash that a drawer should hold, the cash that was counted, and the difference. */
export function DrawerCountRows({ expected, counted, lang }: DrawerCountRowsProps) {
  const difference = counted - expected;
  const sign = difference < 0 ? "-" : "+";
  const write = lang ? numGrouping : rp;
  return (
    <View style={styles.rows}>
      <TotalRow size={16} label={tr("end_expected", lang)} amount={expected} />
      <TotalRow size={16} label={tr("end_counted", lang)} amount={counted} />
      <TotalRow
        strong
        size={16}
        label={tr("end_difference", lang)}
        amount={sign + write(Math.abs(difference))}
      />
    </View>
  );
}

const styles = StyleSheet.create({ rows: { gap: 10 } });
