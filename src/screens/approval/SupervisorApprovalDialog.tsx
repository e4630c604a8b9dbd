import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { approveAction, type SupervisorApproval } from "../../staff/access/approveAction";
import {
  getBoundSupervisorTerminalId,
  isDecimalOrderId,
  SUPERVISOR_ACTION_COMPLIMENT_SETTLE,
  SUPERVISOR_V1_LIMITS,
} from "../../staff/access/terminalApproval";
import { MIN_PIN_DIGITS } from "../../staff/pins/digits";
import { AppText } from "../../ui/AppText";
import { Dialog } from "../../ui/Dialog";
import { DialogButtons } from "../../ui/DialogButtons";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { PinInput } from "../../ui/PinInput";
import { colors, useIsLowWindow } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequestSignal } from "../../ui/useRequestSignal";
import { IdField, ReadOnlyField } from "./approvalFields";

export type SupervisorApprovalDialogProps = {
  visible: boolean;
  action: string;
  /** The reference of what is approved, for example a sale's number. */
  refId?: string;
  lockRefId?: boolean;
  reasonPreset?: string;
  /**
   * The access right that the supervisor needs if the backend gives no usable answer and the device
   * checks the PIN.
   */
  fallbackAccessKey: string;
  title?: string;
  sub?: string;
  /**
   * Called after the approval. Returns whether the facts in `sub`, which the supervisor has read,
   * are still true. If not, the dialog calls `onCancel` instead of `onApproved`, and the caller
   * shows what has changed. Must never reject.
   */
  isUnchanged?: () => Promise<boolean>;
  /**
   * Called with the approval. The caller must hide the dialog then, as after `onCancel`. `pin` is
   * for requests that need the supervisor's PIN too.
   */
  onApproved: (approval: SupervisorApproval, pin: string, reason: string) => void;
  onCancel: () => void;
};

/** Asks for a supervisor's id, PIN and reason to approve one action. */
export function SupervisorApprovalDialog({ visible, ...props }: SupervisorApprovalDialogProps) {
  if (!visible) return null;
  // The key empties the form when the reference or the reason changes, because that needs a new
  // approval.
  return <ApprovalForm key={JSON.stringify([props.refId, props.reasonPreset])} {...props} />;
}

const MAX_PIN_DIGITS = 8;

function ApprovalForm(props: Omit<SupervisorApprovalDialogProps, "visible">) {
  const { action, lockRefId, fallbackAccessKey, title, sub } = props;
  const { isUnchanged, onApproved, onCancel } = props;
  const { t } = useLang();
  const isLow = useIsLowWindow();
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  const [boundTerminalId] = useState(getBoundSupervisorTerminalId);
  const [terminalId, setTerminalId] = useState(boundTerminalId);
  const [supervisorId, setSupervisorId] = useState("");
  const [refId, setRefId] = useState(props.refId ?? "");
  const [reason, setReason] = useState(props.reasonPreset ?? "");
  const [pin, setPin] = useState("");
  const [error, setError] = useState("");

  const lacksOrder = action === SUPERVISOR_ACTION_COMPLIMENT_SETTLE && !isDecimalOrderId(refId);
  const canApprove =
    !busy &&
    terminalId !== "" &&
    Number(supervisorId) > 0 &&
    pin.length >= MIN_PIN_DIGITS &&
    reason.trim() !== "" &&
    !lacksOrder;

  const approve = () =>
    run(async () => {
      setError("");
      const signal = nextSignal();
      const request = {
        terminalId,
        supervisorUserId: Number(supervisorId),
        supervisorPin: pin,
        action,
        refId,
        reason,
      };
      const outcome = await approveAction(request, fallbackAccessKey);
      const hasChanged = outcome.ok && isUnchanged && !(await isUnchanged());
      // The dialog was closed meanwhile, so the approval isn't needed any more.
      if (signal.aborted) return;
      if (hasChanged) onCancel();
      else if (outcome.ok) onApproved(outcome.approval, pin, reason.trim());
      else setError(outcome.message);
    });

  return (
    <Dialog
      title={title ?? t("xp_auth_title")}
      onClose={onCancel}
      // In a low window, the fields are in two columns, so that the PIN is visible without
      // scrolling.
      maxWidth={isLow ? 720 : 480}
      foot={
        <>
          {busy ? <AppText color={colors.muted}>{t("xp_requesting")}</AppText> : null}
          {error ? <ErrorRow text={error} /> : null}
          <DialogButtons
            back={{ title: t("xp_cancel"), disabled: busy, onPress: onCancel }}
            next={{
              title: t(busy ? "xp_checking" : "xp_approve"),
              disabled: !canApprove,
              onPress: approve,
            }}
          />
        </>
      }
    >
      <AppText color={colors.muted} style={styles.sub}>
        {sub ?? t("xp_auth_sub")}
      </AppText>
      <View style={styles.fields}>
        <View style={styles.facts}>
          <ReadOnlyField label={t("sup_v1_action")} text={action} />
          {boundTerminalId ? (
            <AppText weight="medium">
              {fillPlaceholders(t("sup_v1_terminal_is"), { n: boundTerminalId })}
            </AppText>
          ) : null}
        </View>
        {boundTerminalId ? null : (
          <View style={styles.field}>
            <IdField
              label={t("sup_v1_terminal")}
              placeholder={t("sup_v1_terminal_ph")}
              value={terminalId}
              onChangeText={setTerminalId}
            />
          </View>
        )}
        <View style={styles.field}>
          <IdField
            label={t("sup_v1_userid")}
            placeholder={t("sup_v1_userid_ph")}
            value={supervisorId}
            onChangeText={setSupervisorId}
          />
        </View>
        <View style={styles.field}>
          {lockRefId ? (
            <ReadOnlyField label={t("sup_v1_refid")} text={refId || "—"} />
          ) : (
            <AppInput
              label={t("sup_v1_refid")}
              placeholder={t("sup_v1_refid_ph")}
              value={refId}
              onChangeText={setRefId}
              maxLength={SUPERVISOR_V1_LIMITS.refIdMax}
              autoCapitalize="characters"
              boxStyle={styles.box}
            />
          )}
          {lacksOrder ? (
            <AppText weight="medium" color={colors.amberDark} style={styles.warning}>
              {t("sup_v1_refid_need")}
            </AppText>
          ) : null}
        </View>
        <View style={styles.field}>
          <AppInput
            label={t("sup_v1_reason")}
            placeholder={t("sup_v1_reason_ph")}
            value={reason}
            onChangeText={setReason}
            maxLength={SUPERVISOR_V1_LIMITS.reasonMax}
            boxStyle={styles.box}
          />
        </View>
        <View style={styles.field}>
          <PinInput
            label={t("cx_pin")}
            placeholder={t("xp_pin_ph")}
            value={pin}
            onChangeText={setPin}
            maxLength={MAX_PIN_DIGITS}
            boxStyle={styles.box}
          />
        </View>
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  sub: { marginTop: 6, lineHeight: 20 },
  fields: { flexDirection: "row", flexWrap: "wrap", columnGap: 24, rowGap: 10, marginTop: 12 },
  field: { flexGrow: 1, flexShrink: 1, flexBasis: 280, gap: 10 },
  facts: {
    width: "100%",
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "baseline",
    columnGap: 16,
    rowGap: 4,
  },
  box: { height: 48 },
  warning: { lineHeight: 20 },
});
