import { StyleSheet, TextInput } from "react-native";
import { closeKeyboardOnFocus } from "./AboveKeyboard";
import { colors, fonts, radius, useIsWide } from "./theme";

type AmountFieldProps = {
  /** For screen readers. Sighted users see the title above the field. */
  label: string;
  /** The amount as shown, with separators between groups of digits. */
  value: string;
  onChangeText: (text: string) => void;
  /** Whether the screen has its own keypad. Then the system keyboard stays closed. */
  hasKeypad?: boolean;
};

const MAX_FULL_SIZE_LENGTH = 16;

/** A large field for one amount. */
export function AmountField({ label, value, onChangeText, hasKeypad }: AmountFieldProps) {
  const wide = useIsWide();
  const height = wide ? 88 : hasKeypad ? 56 : 64;
  const size = wide ? 56 : hasKeypad ? 32 : 34;
  // An amount must never be cut off. So a long one is shown smaller, and the system's text size is
  // ignored.
  const fontSize = Math.round(size * Math.min(1, MAX_FULL_SIZE_LENGTH / value.length));
  return (
    <TextInput
      accessibilityLabel={label}
      placeholder="0"
      placeholderTextColor={colors.muted}
      value={value}
      onChangeText={onChangeText}
      allowFontScaling={false}
      inputMode={hasKeypad ? "none" : "decimal"}
      showSoftInputOnFocus={!hasKeypad}
      onFocus={hasKeypad ? closeKeyboardOnFocus : undefined}
      autoComplete="off"
      selectionColor={colors.blue}
      style={[styles.field, { height, fontSize }]}
    />
  );
}

const styles = StyleSheet.create({
  field: {
    width: "100%",
    minWidth: 0,
    paddingVertical: 0,
    paddingHorizontal: 16,
    borderWidth: 2,
    borderColor: colors.blue,
    borderRadius: radius.lg,
    outlineWidth: 0,
    outlineStyle: "solid",
    backgroundColor: colors.card,
    fontFamily: fonts.bold,
    color: colors.navy,
    textAlign: "right",
  },
});
