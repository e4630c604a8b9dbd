import type { Ref } from "react";
import { StyleSheet, TextInput, View } from "react-native";
import { digitsOf } from "../staff/pins/digits";
import { closeKeyboardOnFocus } from "./AboveKeyboard";
import { PinBoxes, PinDots } from "./PinMarks";

/** The highest number of digits of a staff PIN that is set in this app. */
export const MAX_STAFF_PIN_DIGITS = 6;

type PinFieldProps = {
  label: string;
  value: string;
  onChange: (digits: string) => void;
  onSubmit: () => void;
  look: "boxes" | "dots";
  ref?: Ref<TextInput>;
};

/**
 * Shows a PIN that is typed on the screen's own keypad. A connected hardware keyboard also works,
 * but the system keyboard stays closed.
 */
export function PinField({ label, value, onChange, onSubmit, look, ref }: PinFieldProps) {
  const Marks = look === "boxes" ? PinBoxes : PinDots;
  return (
    <View style={look === "dots" && styles.dots}>
      <Marks typed={value.length} length={MAX_STAFF_PIN_DIGITS} />
      <TextInput
        ref={ref}
        autoFocus
        accessibilityLabel={label}
        secureTextEntry
        autoComplete="one-time-code"
        inputMode="none"
        showSoftInputOnFocus={false}
        onFocus={closeKeyboardOnFocus}
        caretHidden
        value={value}
        onChangeText={(text) => onChange(digitsOf(text))}
        submitBehavior="submit"
        // React Native's web version only supports this older property.
        blurOnSubmit={false}
        onSubmitEditing={onSubmit}
        style={styles.field}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  dots: { justifyContent: "center", height: 64 },
  // The field itself is invisible. The boxes or dots above show what is typed.
  field: { ...StyleSheet.absoluteFill, opacity: 0 },
});
