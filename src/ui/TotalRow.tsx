import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import { MoneyText } from "./Money";
import { colors, rp } from "./theme";

type TotalRowProps = {
  label: string;
  /** A text stands as it is. */
  amount: number | string;
  strong?: boolean;
  /** Money that is taken away. */
  isLess?: boolean;
  size?: number;
};

/** A name at the left and its figure at the right. */
export function TotalRow({ label, amount, strong, isLess, size = 15 }: TotalRowProps) {
  return (
    <View style={styles.row}>
      <AppText
        weight={strong ? "bold" : "regular"}
        size={size}
        color={strong ? colors.text : colors.muted}
        style={styles.label}
      >
        {label}
      </AppText>
      <MoneyText
        text={typeof amount === "number" ? rp(amount) : amount}
        weight={strong ? "bold" : "semibold"}
        size={size}
        color={isLess ? colors.red : colors.text}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    justifyContent: "space-between",
    alignItems: "baseline",
    gap: 16,
    minHeight: 20,
  },
  label: { flexShrink: 1 },
});
