import { useState } from "react";
import { StyleSheet } from "react-native";
import { appAlert } from "../../lib/alerts";
import { MIN_PIN_DIGITS } from "../../lib/terminal/bindDevice";
import { askToLeave, leaveBranch } from "../../lib/terminal/leaveBranch";
import { getBinding } from "../../session/binding";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { PinInput } from "../../ui/PinInput";
import { TextLink } from "../../ui/TextLink";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";

const MAX_PIN_DIGITS = 6;

/** A supervisor lets the device go, and is asked once more before it is cleared. */
export function LeaveBranchDialog({ onClose }: { onClose: () => void }) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  const [pin, setPin] = useState("");
  const [error, setError] = useState("");
  const canSubmit = !busy && pin.length >= MIN_PIN_DIGITS;

  const confirm = (approvedBy: string) => {
    const binding = getBinding();
    if (!binding) return;
    const { branchName, branchId, terminalCode } = binding;
    appAlert(t("exit_branch"), `${branchName || branchId} · ${terminalCode}`, [
      { text: t("c_cancel"), style: "cancel" },
      {
        text: t("exit_branch"),
        style: "destructive",
        onPress: () => leaveBranch(binding, approvedBy),
      },
    ]);
  };
  const submit = () =>
    run(async () => {
      setError("");
      const signal = nextSignal();
      const consent = await askToLeave(pin);
      if (signal.aborted) return;
      if (!consent.ok) return setError(consent.message);
      onClose();
      confirm(consent.approvedBy);
    });

  return (
    <Dialog title={t("exit_pin_title")} onClose={onClose}>
      <AppText size={15} color={colors.muted} style={styles.hint}>
        {t("exit_pin_hint")}
      </AppText>
      <PinInput
        autoFocus
        accessibilityLabel={t("exit_pin_title")}
        placeholder={t("cx_pin_ph")}
        value={pin}
        onChangeText={(typed) => {
          setPin(typed);
          setError("");
        }}
        maxLength={MAX_PIN_DIGITS}
        editable={!busy}
        returnKeyType="go"
        onSubmitEditing={() => canSubmit && submit()}
        error={error}
        style={pin !== "" && styles.digits}
      />
      <AppButton
        size="md"
        variant="danger"
        title={t("exit_branch")}
        disabled={!canSubmit}
        onPress={submit}
      />
      <TextLink title={t("c_cancel")} onPress={onClose} style={styles.cancel} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  hint: { marginTop: 8, marginBottom: 16, lineHeight: 22 },
  digits: { fontSize: 24, letterSpacing: 6 },
  cancel: { alignSelf: "center", marginTop: 8, marginBottom: -8 },
});
