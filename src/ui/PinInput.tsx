import { digitsOf } from "../lib/pins/digits";
import { AppInput, type InputProps } from "./Input";

/** A field for a PIN: hidden, digits only, and nothing that the device would remember or fill in. */
export function PinInput({ onChangeText, ...field }: InputProps) {
  return (
    <AppInput
      secureTextEntry
      inputMode="numeric"
      autoCorrect={false}
      // Browsers fill in passwords where it says "off", but not here.
      autoComplete="one-time-code"
      importantForAutofill="no"
      selectTextOnFocus
      onChangeText={(text) => onChangeText?.(digitsOf(text))}
      {...field}
    />
  );
}
