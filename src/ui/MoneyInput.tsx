import { StyleSheet } from "react-native";
import { readTypedAmount, showTypedAmount } from "../base/money/typedAmount";
import { AppInput } from "./Input";
import { colors, fonts } from "./theme";

const FIRST_12_DIGITS = /^\D*(?:\d\D*){0,12}/;

type MoneyInputProps = { label: string; typed: string; onType: (typed: string) => void };

/** An amount that is typed among other fields. `readTypedAmount` says what is meant. */
export function MoneyInput({ label, typed, onType }: MoneyInputProps) {
  return (
    <AppInput
      label={label}
      placeholder="0"
      inputMode="decimal"
      autoComplete="off"
      value={readTypedAmount(typed) === 0 ? "" : showTypedAmount(typed)}
      onChangeText={(text) => onType(FIRST_12_DIGITS.exec(text)?.[0] ?? "")}
      boxStyle={styles.box}
      style={styles.amount}
    />
  );
}

const styles = StyleSheet.create({
  box: { height: 60, paddingHorizontal: 14 },
  amount: { textAlign: "right", fontFamily: fonts.bold, fontSize: 24, color: colors.navy },
});
