import { StyleSheet } from "react-native";
import { digitsOf } from "../staff/pins/digits";
import { AppInput, type InputProps } from "./Input";

type PinInputProps = InputProps & {
  /** Larger characters, if the PIN is the dialog's only field. */
  large?: boolean;
};

/**
 * A text field for a PIN. It hides the digits, accepts nothing else, and keeps the device from
 * storing the PIN or filling it in.
 */
export function PinInput({ large, onChangeText, style, ...field }: PinInputProps) {
  const { error, value = "" } = field;
  return (
    <AppInput
      secureTextEntry
      inputMode="numeric"
      autoCorrect={false}
      // Browsers ignore "off" for passwords and fill them in anyway. With this value they don't.
      autoComplete="one-time-code"
      importantForAutofill="no"
      selectTextOnFocus
      isRefused={Boolean(error) && value !== ""}
      onChangeText={(text) => onChangeText?.(digitsOf(text))}
      {...field}
      style={[large && value !== "" && styles.large, style]}
    />
  );
}

const styles = StyleSheet.create({ large: { fontSize: 24, letterSpacing: 6 } });
