/*
 * Asks for a terminal's PIN in a dialog and hands it to the caller. The typed PIN is held here in
 * local state, while `busy` and `error` come in as props, so the caller decides when the sheet is
 * locked and which failure it shows. A keystroke first updates the PIN and then calls `onType`,
 * which carries no text and only reports that something was typed.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { MIN_PIN_DIGITS } from "../../lib/terminal/bindDevice";
import type { InstallError } from "../../lib/terminal/installTerminal";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { PinInput } from "../../ui/PinInput";
import { TextLink } from "../../ui/TextLink";
import { useLang } from "../../ui/useLang";

type PinSheetProps = {
  terminalCode: string;
  error?: InstallError;
  busy: boolean;
  onType: () => void;
  onSubmit: (pin: string) => void;
  onClose: () => void;
};

export function PinSheet(props: PinSheetProps) {
  const { terminalCode, error, busy, onType, onSubmit, onClose } = props;
  const { t } = useLang();
  const [pin, setPin] = useState("");
  const title = `${t("inst_term_pin_title")}, ${terminalCode}`;
  // The button and the keyboard's submit key both depend on this, so a PIN that is too short, or a
  // second submit while `busy` is set, doesn't reach `onSubmit`.
  const canSubmit = !busy && pin.length >= MIN_PIN_DIGITS;
  return (
    <Dialog title={title} onClose={onClose}>
      <View style={styles.field}>
        <PinInput
          autoFocus
          accessibilityLabel={title}
          placeholder={t("inst_term_pin_ph")}
          value={pin}
          onChangeText={(typed) => {
            setPin(typed);
            onType();
          }}
          editable={!busy}
          returnKeyType="go"
          onSubmitEditing={() => canSubmit && onSubmit(pin)}
          error={error && t(error)}
          style={pin !== "" && styles.digits}
        />
      </View>
      <AppButton
        title={t(busy ? "inst_loading" : "inst_do_bind")}
        disabled={!canSubmit}
        onPress={() => onSubmit(pin)}
      />
      <TextLink title={t("c_cancel")} onPress={onClose} style={styles.cancel} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  field: { marginTop: 16 },
  digits: { fontSize: 24, letterSpacing: 6 },
  cancel: { alignSelf: "center", marginTop: 8, marginBottom: -8 },
});
