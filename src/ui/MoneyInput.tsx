import { StyleSheet } from "react-native";
import { formatTypedAmount, limitTo12Digits } from "../base/money/typedAmount";
import { AppInput } from "./Input";
import { colors, fonts } from "./theme";

type MoneyInputProps = { label: string; typed: string; onType: (typed: string) => void };

/**
 * A field for an amount in a form. `typed` holds the text as it was typed: `readTypedAmount` turns
 * it into the amount.
 */
export function MoneyInput({ label, typed, onType }: MoneyInputProps) {
  const shown = formatTypedAmount(typed);
  return (
    <AppInput
      label={label}
      placeholder="0"
      inputMode="decimal"
      autoComplete="off"
      value={shown === "0" ? "" : shown}
      onChangeText={(text) => onType(limitTo12Digits(text))}
      boxStyle={styles.box}
      style={styles.amount}
    />
  );
}

const styles = StyleSheet.create({
  box: { height: 60, paddingHorizontal: 14 },
  amount: { textAlign: "right", fontFamily: fonts.bold, fontSize: 24, color: colors.navy },
});
