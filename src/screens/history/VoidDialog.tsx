import { useCallback, useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { type HistoryTxn, storedTimeOf } from "../../shop/history/historyTxn";
import { voidReceiptParams } from "../../shop/history/voidReceipt";
import type { ReceiptParams } from "../../shop/orders/params";
import { isAllRefunded } from "../../shop/sales/backendStatus";
import { planRefunds, type RefundPart } from "../../shop/voids/refunds";
import { loadChosenSale } from "../../shop/voids/saleToVoid";
import { planVoid } from "../../shop/voids/voidPlan";
import { persistVoidDb } from "../../shop/voids/voidSale";
import type { SupervisorApproval } from "../../staff/access/approveAction";
import {
  SUPERVISOR_ACTION_ORDER_VOID,
  SUPERVISOR_V1_LIMITS,
} from "../../staff/access/terminalApproval";
import { onPulled } from "../../sync/pull/pullMaster";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Dialog } from "../../ui/Dialog";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { Money } from "../../ui/Money";
import { colors, radius, rp } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";
import { RefundRows, refundText } from "./RefundRows";
import { isRefundUnchanged, pullOrder, usePullBeforeRefund } from "./usePullBeforeRefund";

type VoidDialogProps = {
  sale: HistoryTxn;
  promptPin: () => Promise<string | null>;
  /**
   * Called once the void is stored on this device. `receiptParams`: the parameters of the void's
   * receipt, which the caller opens; null if the user didn't ask for it.
   */
  onVoided: (receiptParams: ReceiptParams | null) => void;
  onClose: () => void;
};

/**
 * Voids a whole sale. Asks for the reason first, and then for a supervisor's approval. `promptPin`
 * asks for the manager's PIN if the backend requires one.
 */
export function VoidDialog({ sale, promptPin, onVoided, onClose }: VoidDialogProps) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const [reason, setReason] = useState("");
  const [wantsPrint, setWantsPrint] = useState(false);
  const [isApproving, setIsApproving] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const salePull = usePullBeforeRefund(sale.no);
  const load = useCallback(() => salePull.then(() => loadRefund(sale)), [salePull, sale]);
  const [answer, readAgain] = useRequest(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  // The latest state of an order that isn't stored on this device.
  const [order, setOrder] = useState(sale);
  const { ways: refunds, isVoid = isAllRefunded(order.refund ?? "none") } = answer ?? {};
  const total = isVoid ? 0 : (answer?.total ?? order.total);
  const refundSummary = refundText(refunds ?? [], t);
  const canVoid = !busy && !isVoid && reason.trim() !== "";

  const startApproval = (print: boolean) => {
    setWantsPrint(print);
    setHasFailed(false);
    setIsApproving(true);
  };
  const isUnchanged = async () => {
    if (!sale.isForeign)
      return isRefundUnchanged(refunds, { salesNum: sale.no, soldAt: storedTimeOf(sale) });
    const latest = await pullOrder(order);
    setOrder(latest);
    return latest.refund === order.refund && latest.total === order.total;
  };
  const voidNow = ({ supervisorUserId, approvalId }: SupervisorApproval, pin: string) =>
    run(async () => {
      setIsApproving(false);
      const trimmedReason = reason.trim();
      const receiptParams = wantsPrint ? await voidReceiptParams(order, trimmedReason) : null;
      // If the backend has just approved the supervisor's PIN, that PIN is sent with the void. So
      // the user doesn't have to type it twice.
      const getManagerPin = approvalId ? async () => pin : promptPin;
      const approver = supervisorUserId || undefined;
      const { ok, wasVoid } = await persistVoidDb(
        sale.no,
        trimmedReason,
        approver,
        getManagerPin,
        sale.orderId,
        storedTimeOf(sale),
      );
      // Another till was faster, so the dialog stays open and shows that nothing is refunded.
      if (wasVoid) readAgain();
      else if (ok) onVoided(receiptParams);
      else setHasFailed(true);
    });

  // The approval replaces this dialog instead of opening above it. Otherwise the field for the
  // reason could keep the focus and receive the PIN.
  if (isApproving) {
    return (
      <SupervisorApprovalDialog
        visible
        action={SUPERVISOR_ACTION_ORDER_VOID}
        refId={sale.id}
        lockRefId
        sub={`${t("c_total")}: ${rp(total)}\n${refunds ? `${refundSummary}\n` : ""}${t("xp_auth_sub")}`}
        reasonPreset={reason.trim()}
        fallbackAccessKey="order.void"
        isUnchanged={isUnchanged}
        onApproved={voidNow}
        onCancel={() => {
          setIsApproving(false);
          readAgain();
        }}
      />
    );
  }
  const halfButton = { fullWidth: false, style: styles.half } as const;
  return (
    <Dialog title={t("hist_void_title")} maxWidth={480} onClose={busy ? undefined : onClose}>
      <View style={styles.content}>
        <View style={styles.sale}>
          <AppText size={13} color={colors.muted}>{`${t("hist_void_title")} ${sale.no}`}</AppText>
          <View style={styles.total}>
            <AppText weight="semibold" size={16}>
              {t("c_total")}
            </AppText>
            <Money amount={total} weight="bold" size={26} />
          </View>
          {refunds ? <RefundRows back={refunds} /> : null}
        </View>
        <AppInput
          autoFocus
          multiline
          label={t("hist_void_reason_ph")}
          placeholder={t("hist_void_reason_ph")}
          value={reason}
          onChangeText={setReason}
          maxLength={SUPERVISOR_V1_LIMITS.reasonMax}
          boxStyle={styles.box}
          style={styles.field}
        />
        {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
        <View style={styles.row}>
          <AppButton
            {...halfButton}
            variant="secondary"
            disabled={busy}
            title={t("c_cancel")}
            onPress={onClose}
          />
          <AppButton
            {...halfButton}
            variant="danger"
            disabled={!canVoid}
            title={t("hist_void_print")}
            onPress={() => startApproval(true)}
          />
        </View>
        <AppButton
          variant="end"
          disabled={!canVoid}
          title={busy ? "..." : t("hist_void_yes")}
          onPress={() => startApproval(false)}
          style={styles.yes}
        />
      </View>
    </Dialog>
  );
}

/**
 * Loads the sale's total, how it would be refunded, and whether it is already void. Returns an
 * empty object if the sale isn't stored on this device or can't be read.
 */
async function loadRefund(
  sale: HistoryTxn,
): Promise<{ ways?: readonly RefundPart[]; total?: number; isVoid?: boolean }> {
  const chosen = { salesNum: sale.no, soldAt: storedTimeOf(sale) };
  const stored = sale.isForeign ? null : await loadChosenSale(chosen).catch(() => null);
  if (!stored) return {};
  const ways = planRefunds(stored, planVoid(stored));
  return { ways, total: stored.total, isVoid: stored.status === "void" };
}

const styles = StyleSheet.create({
  content: { gap: 12, marginTop: 12 },
  sale: {
    gap: 2,
    padding: 16,
    paddingVertical: 10,
    borderRadius: radius.lg,
    backgroundColor: colors.bg,
  },
  total: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 12 },
  box: { height: 80 },
  field: { paddingVertical: 10, textAlignVertical: "top" },
  row: { flexDirection: "row", gap: 8 },
  half: { flex: 1, height: 56, borderRadius: radius.input },
  yes: { height: 56, marginTop: -4 },
});
