import { StyleSheet, View } from "react-native";
import type { DrawerCount } from "../../shop/shifts/shiftDrawer";
import { TotalRow } from "../../ui/TotalRow";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** What a drawer should have held, and what it did. */
export function CountRows({ expected, counted }: DrawerCount) {
  const { t } = useLang();
  const difference = counted - expected;
  const sign = difference < 0 ? "-" : "+";
  return (
    <View style={styles.rows}>
      <TotalRow size={16} label={t("end_expected")} amount={expected} />
      <TotalRow size={16} label={t("end_counted")} amount={counted} />
      <TotalRow
        strong
        size={16}
        label={t("end_difference")}
        amount={sign + rp(Math.abs(difference))}
      />
    </View>
  );
}

const styles = StyleSheet.create({ rows: { gap: 10 } });
