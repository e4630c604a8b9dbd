import { useState } from "react";
import { StyleSheet } from "react-native";
import { appAlert } from "../../base/alerts";
import { getBinding } from "../../session/binding";
import { approveLeavingBranch, leaveBranch } from "../../staff/terminal/leaveBranch";
import { AppText } from "../../ui/AppText";
import { PinDialog } from "../../ui/PinDialog";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";

const MAX_PIN_DIGITS = 6;

/**
 * Asks for a supervisor's PIN to unbind the device from its branch, and then for a confirmation.
 * Unbinding signs the user out and deletes staff data and printers from the device.
 */
export function LeaveBranchDialog({ onClose }: { onClose: () => void }) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  const [error, setError] = useState("");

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
  const submit = (pin: string) =>
    run(async () => {
      setError("");
      const signal = nextSignal();
      const approval = await approveLeavingBranch(pin);
      if (signal.aborted) return;
      if (!approval.ok) return setError(approval.message);
      onClose();
      confirm(approval.approvedBy);
    });

  return (
    <PinDialog
      title={t("exit_pin_title")}
      intro={
        <AppText size={15} color={colors.muted} style={styles.hint}>
          {t("exit_pin_hint")}
        </AppText>
      }
      placeholder={t("cx_pin_ph")}
      maxLength={MAX_PIN_DIGITS}
      error={error}
      busy={busy}
      button={{ size: "md", variant: "danger", title: t("exit_branch") }}
      cancelTitle={t("c_cancel")}
      onType={() => setError("")}
      onSubmit={submit}
      onClose={onClose}
    />
  );
}

const styles = StyleSheet.create({ hint: { marginTop: 8, lineHeight: 22 } });
