import { type ReactNode, useState } from "react";
import { StyleSheet } from "react-native";
import { MIN_PIN_DIGITS } from "../staff/pins/digits";
import { AppButton, type AppButtonProps } from "./Button";
import { Dialog } from "./Dialog";
import type { InputProps } from "./Input";
import { PinInput } from "./PinInput";
import { TextLink } from "./TextLink";

type PinDialogProps = Pick<InputProps, "placeholder" | "maxLength"> & {
  title: string;
  /** `intro` is shown above the field, `note` below it. */
  intro?: ReactNode;
  note?: ReactNode;
  error?: string;
  busy: boolean;
  button: Pick<AppButtonProps, "title" | "size" | "variant">;
  cancelTitle: string;
  /** Called when the user changes the PIN. Remove the error of the last PIN then. */
  onType: () => void;
  onSubmit: (pin: string) => void;
  onClose: () => void;
  /**
   * A second dialog above this one. It asks a question that the check of the PIN has raised, for
   * example whether to sign out another user.
   */
  children?: ReactNode;
};

/** Asks for a PIN with a text field. */
export function PinDialog(props: PinDialogProps) {
  const { title, intro, note, error, busy, button, cancelTitle, children } = props;
  const { placeholder, maxLength, onType, onSubmit, onClose } = props;
  const [pin, setPin] = useState("");
  const canSubmit = !busy && pin.length >= MIN_PIN_DIGITS;
  return (
    <Dialog title={title} onClose={onClose}>
      {intro}
      <PinInput
        large
        autoFocus
        accessibilityLabel={title}
        placeholder={placeholder}
        maxLength={maxLength}
        value={pin}
        // Typing is ignored while the PIN is checked. Disabling the field instead would take its
        // focus away.
        onChangeText={(typed) => {
          if (busy) return;
          setPin(typed);
          onType();
        }}
        returnKeyType="go"
        onSubmitEditing={() => canSubmit && onSubmit(pin)}
        error={error}
        boxStyle={styles.box}
      />
      {note}
      <AppButton
        {...button}
        disabled={!canSubmit}
        onPress={() => onSubmit(pin)}
        style={styles.button}
      />
      <TextLink title={cancelTitle} onPress={onClose} style={styles.cancel} />
      {children}
    </Dialog>
  );
}

const styles = StyleSheet.create({
  box: { marginTop: 16 },
  button: { marginTop: 16 },
  cancel: { alignSelf: "center", marginTop: 8, marginBottom: -8 },
});
