import { StyleSheet, View } from "react-native";
import { AppText, type AppTextProps } from "../../ui/AppText";
import { MoneyText } from "../../ui/Money";
import { colors } from "../../ui/theme";

type ReceiptRowProps = {
  label: string;
  amount: string;
  weight?: AppTextProps["weight"];
  size?: number;
  isStruck?: boolean;
  isMuted?: boolean;
};

/** A row of a receipt: a label, and its amount at the right. */
export function ReceiptRow({
  label,
  amount,
  weight,
  size = 15,
  isStruck,
  isMuted,
}: ReceiptRowProps) {
  return (
    <View style={styles.row}>
      <AppText
        weight={weight}
        size={size}
        color={isMuted ? colors.muted : undefined}
        style={[styles.label, isStruck && styles.struck]}
      >
        {label}
      </AppText>
      <MoneyText text={amount} weight={weight} size={size} />
    </View>
  );
}

export function ReceiptDivider() {
  return <View style={styles.rule} />;
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "baseline", gap: 16, minHeight: 22 },
  label: { flex: 1, lineHeight: 22 },
  struck: { textDecorationLine: "line-through" },
  rule: {
    marginVertical: 8,
    borderTopWidth: 1,
    borderStyle: "dashed",
    borderColor: colors.stroke,
  },
});
