import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { appAlert } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { getSession } from "../../session/session";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { methodLabel } from "../../shop/payment/methodLabel";
import { persistPayChangeDb } from "../../shop/voids/changePayment";
import { requireAccess } from "../../staff/access/accessRules";
import { SUPERVISOR_ACTION_ORDER_REFUND } from "../../staff/access/terminalApproval";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ChoiceGrid } from "../../ui/ChoiceGrid";
import { Dialog } from "../../ui/Dialog";
import { ErrorRow } from "../../ui/ErrorRow";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";

const ACCESS_KEY = "sale.refund";
const METHODS = ["Tunai", "QRIS", "EDC", "Debit", "Kredit", "Transfer"];

/** The text table has no words for these. */
const ownTexts = {
  id: "Dibayar dalam beberapa pembayaran, jadi metodenya tidak bisa diubah di sini. Bila salah, void transaksi ini lalu catat ulang.",
  en: "Paid in several parts, whose methods can't be changed here. If one is wrong, void the sale and enter it again.",
};

type ChangePaymentDialogProps = { sale: HistoryTxn; onChanged: () => void; onClose: () => void };

/** Whoever may change a payment does so with one touch; for all others a supervisor consents. */
export function ChangePaymentDialog({ sale, onChanged, onClose }: ChangePaymentDialogProps) {
  const { t, lang } = useLang();
  const [busy, run] = useBusy();
  /** Waits for a supervisor. */
  const [pending, setPending] = useState("");
  const [isApproving, setIsApproving] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);

  const options = METHODS.map((method) => ({ value: method, label: methodLabel(method, t) }));
  const change = async (method: string) => {
    setHasFailed(false);
    const { ok } = await persistPayChangeDb(sale.no, method);
    if (ok) onChanged();
    else setHasFailed(true);
  };
  const choose = (method: string) =>
    run(async () => {
      if (pending) return setPending(method);
      const session = getSession();
      const user = session?.userId || session?.username || "";
      const access = await requireAccess(user, ACCESS_KEY);
      if (access.ok) return change(method);
      setPending(method);
      const message = fill(t("hist_deny_change_pay"), { r: access.reason });
      appAlert(t("hist_deny_title"), message);
    });

  return (
    <>
      <Dialog title={t("hist_change_pay")} maxWidth={480} onClose={busy ? undefined : onClose}>
        <AppText size={15} color={colors.muted}>
          {sale.no}
        </AppText>
        <View style={styles.content}>
          {sale.paidWith ? (
            <NoticeBand text={ownTexts[lang]} />
          ) : (
            <ChoiceGrid options={options} value={pending} perRow={3} onChange={choose} />
          )}
          {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
          <View style={styles.row}>
            <AppButton
              variant="secondary"
              fullWidth={false}
              disabled={busy}
              title={t("c_cancel")}
              onPress={onClose}
              style={styles.cancel}
            />
            {pending ? (
              <AppButton
                fullWidth={false}
                disabled={busy}
                title={`${t("xp_approve")} ${methodLabel(pending, t)} ›`}
                onPress={() => setIsApproving(true)}
                style={styles.approve}
              />
            ) : null}
          </View>
        </View>
      </Dialog>
      <SupervisorApprovalDialog
        visible={isApproving}
        action={SUPERVISOR_ACTION_ORDER_REFUND}
        refId={sale.id}
        lockRefId
        fallbackAccessKey={ACCESS_KEY}
        onApproved={() => {
          setIsApproving(false);
          void run(() => change(pending));
        }}
        onCancel={() => setIsApproving(false)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  content: { gap: 16, marginTop: 16 },
  row: { flexDirection: "row", gap: 8 },
  cancel: { flex: 2, height: 56 },
  approve: { flex: 5, height: 56 },
});
