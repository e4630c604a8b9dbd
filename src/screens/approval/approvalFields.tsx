import { StyleSheet } from "react-native";
import { digitsOf } from "../../staff/pins/digits";
import { AppText } from "../../ui/AppText";
import { AppInput, type InputProps } from "../../ui/Input";
import { colors } from "../../ui/theme";

const MAX_ID_DIGITS = 10;

/** Shows a value that can't be changed, with its label. */
export function ReadOnlyField({ label, text }: { label: string; text: string }) {
  return (
    <AppText color={colors.muted} style={styles.fact}>
      {`${label}: `}
      <AppText weight="semibold">{text}</AppText>
    </AppText>
  );
}

/** A field for the number of a terminal or a supervisor. It accepts only digits. */
export function IdField({ onChangeText, ...field }: InputProps) {
  return (
    <AppInput
      inputMode="numeric"
      maxLength={MAX_ID_DIGITS}
      onChangeText={(text) => onChangeText?.(digitsOf(text))}
      boxStyle={styles.box}
      {...field}
    />
  );
}

const styles = StyleSheet.create({
  fact: { lineHeight: 20 },
  box: { height: 48 },
});
