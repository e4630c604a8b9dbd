import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { TextKey } from "../../base/i18n/lookup";
import { changePin, findPinChangeProblem, type PinChangeForm } from "../../staff/pins/changePin";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { ErrorRow } from "../../ui/ErrorRow";
import { MAX_STAFF_PIN_DIGITS } from "../../ui/PinField";
import { PinInput } from "../../ui/PinInput";
import { TextLink } from "../../ui/TextLink";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";

type ChangePinDialogProps = {
  onClose: () => void;
  /** Called when the PIN is changed. The caller closes the dialog and shows `text`. */
  onChanged: (text: string) => void;
};

const FIELDS = [
  ["old", "att_old_label", "att_old_ph"],
  ["next", "att_new_label", "att_new_ph"],
  ["repeated", "att_confirm_label", "att_confirm_ph"],
] as const satisfies readonly [keyof PinChangeForm, TextKey, TextKey][];

export function ChangePinDialog({ onClose, onChanged }: ChangePinDialogProps) {
  const { t } = useLang();
  const [typed, setTyped] = useState<PinChangeForm>({ old: "", next: "", repeated: "" });
  const [error, setError] = useState<TextKey | null>(null);
  const [busy, run] = useBusy();

  const save = () => {
    const problem = findPinChangeProblem(typed);
    setError(problem);
    if (problem) return;
    void run(async () => {
      const { ok, message } = await changePin(typed);
      if (ok) onChanged(t(message));
      else setError(message);
    });
  };

  return (
    <Dialog title={t("att_change_pin")} maxWidth={400} onClose={onClose}>
      <View style={styles.fields}>
        {FIELDS.map(([name, label, placeholder]) => (
          <PinInput
            key={name}
            autoFocus={name === "old"}
            label={t(label)}
            placeholder={t(placeholder)}
            maxLength={MAX_STAFF_PIN_DIGITS}
            value={typed[name]}
            onChangeText={(digits) => {
              setTyped((before) => ({ ...before, [name]: digits }));
              setError(null);
            }}
            boxStyle={styles.box}
          />
        ))}
        {error ? <ErrorRow text={t(error)} /> : null}
        <AppButton title={t("att_save_pin")} disabled={busy} onPress={save} />
      </View>
      <TextLink title={t("cm_cancel")} onPress={onClose} style={styles.cancel} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  fields: { gap: 12, marginTop: 12 },
  box: { height: 48 },
  cancel: { alignSelf: "center", marginTop: 8, marginBottom: -8 },
});
