import { StyleSheet } from "react-native";
import { digitsOf } from "../staff/pins/digits";
import { AppInput, type InputProps } from "./Input";

type PinInputProps = InputProps & {
  /** For the one thing that is asked. */
  large?: boolean;
};

/** A field for a PIN: hidden, digits only, and nothing that the device would remember or fill in. */
export function PinInput({ large, onChangeText, style, ...field }: PinInputProps) {
  const { error, value = "" } = field;
  return (
    <AppInput
      secureTextEntry
      inputMode="numeric"
      autoCorrect={false}
      // Browsers fill in passwords where it says "off", but not here.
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
