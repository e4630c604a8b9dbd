import { StyleSheet, View } from "react-native";
import type { DrawerCount } from "../../shop/shifts/shiftDrawer";
import { TotalRow } from "../../ui/TotalRow";
import { numGrouping } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** The text table has no words for these. */
const ownTexts = {
  id: { expected: "Kas seharusnya", counted: "Kas fisik", difference: "Selisih" },
  en: { expected: "Expected cash", counted: "Counted cash", difference: "Difference" },
};

/** What a drawer should have held, and what it did. */
export function CountRows({ expected, counted }: DrawerCount) {
  const texts = ownTexts[useLang().lang];
  const difference = counted - expected;
  const sign = difference < 0 ? "-" : "+";
  return (
    <View style={styles.rows}>
      <TotalRow size={16} label={texts.expected} amount={expected} />
      <TotalRow size={16} label={texts.counted} amount={counted} />
      <TotalRow
        strong
        size={16}
        label={texts.difference}
        amount={sign + numGrouping(Math.abs(difference))}
      />
    </View>
  );
}

const styles = StyleSheet.create({ rows: { gap: 10 } });
