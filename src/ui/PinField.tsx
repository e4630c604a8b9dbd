import type { Ref } from "react";
import { StyleSheet, TextInput, View } from "react-native";
import { digitsOf } from "../staff/pins/digits";
import { closeKeyboard } from "./AboveKeyboard";
import { PinBoxes, PinDots } from "./PinMarks";

/** As many as a staff PIN has at most. */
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
 * A PIN that is typed on the keys below it. A keyboard that is connected types too; the system's own
 * stays away.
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
        onFocus={closeKeyboard}
        caretHidden
        value={value}
        onChangeText={(text) => onChange(digitsOf(text))}
        submitBehavior="submit"
        // The browser only knows the older name.
        blurOnSubmit={false}
        onSubmitEditing={onSubmit}
        style={styles.field}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  dots: { justifyContent: "center", height: 64 },
  // The marks are what one sees of it.
  field: { ...StyleSheet.absoluteFill, opacity: 0 },
});
