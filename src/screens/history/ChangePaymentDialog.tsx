/*
 * Lets the user correct the payment method of a stored sale. Choosing a method checks the user's
 * access first: with the right, the change is written at once, otherwise the method is kept as
 * pending and the supervisor dialog opens on top. Both ways end in the same write, which reports
 * success through onChanged or shows an error in the dialog. A sale paid in several ways shows a
 * notice instead of the choices.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { getSession } from "../../session/session";
import { type HistoryTxn, storedTimeOf } from "../../shop/history/historyTxn";
import { persistPayChangeDb } from "../../shop/voids/changePayment";
import { METHODS_FOR_CORRECTION } from "../../shop/voids/writePaymentMethod";
import { requireAccess } from "../../staff/access/accessRules";
import { SUPERVISOR_ACTION_ORDER_REFUND } from "../../staff/access/terminalApproval";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ChoiceGrid } from "../../ui/ChoiceGrid";
import { Dialog } from "../../ui/Dialog";
import { ErrorRow } from "../../ui/ErrorRow";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";

/**
 * Used for the user's own check and as the fallback of the supervisor dialog, so both ask for the
 * same right.
 */
const ACCESS_KEY = "sale.refund";
const OPTIONS = METHODS_FOR_CORRECTION.map((method) => ({ value: method, label: method }));

type ChangePaymentDialogProps = { sale: HistoryTxn; onChanged: () => void; onClose: () => void };

/**
 * Changes the payment method of a sale, unless guests have paid it in several ways. Users without
 * the right to do so need a supervisor's approval.
 */
export function ChangePaymentDialog({ sale, onChanged, onClose }: ChangePaymentDialogProps) {
  const { t } = useLang();
  const wide = useIsWide();
  // While work is running, the dialog can't be closed and its cancel button is disabled, so the
  // result or error still has a place to appear.
  const [busy, run] = useBusy();
  /** The chosen method while a supervisor must still approve it; empty if there is none. */
  const [pendingMethod, setPendingMethod] = useState("");
  const [hasFailed, setHasFailed] = useState(false);

  // An earlier error is removed before the new attempt. After a success this doesn't close the
  // dialog itself: that is left to the owner, through onChanged.
  const change = async (method: string) => {
    setHasFailed(false);
    const { ok } = await persistPayChangeDb(sale.no, method, sale.orderId, storedTimeOf(sale));
    if (ok) onChanged();
    else setHasFailed(true);
  };
  const choose = (method: string) =>
    run(async () => {
      const session = getSession();
      // `||` also skips an empty user id, so the username is used then. With no session, the check
      // runs with an empty user.
      const user = session?.userId || session?.username || "";
      const access = await requireAccess(user, ACCESS_KEY);
      // Returning the promise keeps the dialog busy until the write has finished, and not just the
      // access check.
      if (access.ok) return change(method);
      setHasFailed(false);
      // Any method that isn't empty opens the supervisor dialog. It also marks the choice in the
      // grid.
      setPendingMethod(method);
    });

  return (
    <>
      <Dialog title={t("hist_change_pay")} maxWidth={480} onClose={busy ? undefined : onClose}>
        <AppText size={15} color={colors.muted}>
          {sale.no}
        </AppText>
        <View style={styles.content}>
          {sale.isMixed ? (
            <NoticeBand text={t("hist_paid_in_parts")} />
          ) : (
            <ChoiceGrid
              options={OPTIONS}
              value={pendingMethod}
              perRow={wide ? 3 : 2}
              onChange={choose}
            />
          )}
          {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
          <AppButton
            variant="secondary"
            disabled={busy}
            title={t("c_cancel")}
            onPress={onClose}
            style={styles.cancel}
          />
        </View>
      </Dialog>
      <SupervisorApprovalDialog
        visible={pendingMethod !== ""}
        action={SUPERVISOR_ACTION_ORDER_REFUND}
        refId={sale.id}
        lockRefId
        sub={`${t("hist_change_pay")}: ${pendingMethod}\n${t("xp_auth_sub")}`}
        fallbackAccessKey={ACCESS_KEY}
        onApproved={() => {
          // This closes the supervisor dialog, but `pendingMethod` keeps its value within this
          // render, so the next line still passes on the approved method and not an empty text.
          setPendingMethod("");
          void run(() => change(pendingMethod));
        }}
        onCancel={() => setPendingMethod("")}
      />
    </>
  );
}

const styles = StyleSheet.create({
  content: { gap: 16, marginTop: 16 },
  cancel: { height: 56 },
});
