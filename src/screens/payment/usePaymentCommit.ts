import { useCallback, useEffect, useRef } from "react";
import { appAlert } from "../../base/alerts";
import { commitPayment } from "../../shop/payment/commitPayment";
import type { Payment } from "../../shop/payment/payment";
import { useLang } from "../../ui/useLang";
import { openRoute, showPaid } from "../navigation";

/** Books a payment and leads to the success screen; says why when it can't. False: nothing was booked. */
export function usePaymentCommit(): (payment: Payment) => Promise<boolean> {
  const { t } = useLang();
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return useCallback(
    async (payment) => {
      const outcome = await commitPayment(payment);
      if (outcome.ok) {
        // The user may have been signed out meanwhile: the sale is booked, and nobody asked for a screen.
        if (isShown.current) showPaid(outcome.success, outcome.isWhole);
        return true;
      }
      if (outcome.reason === "failed") appAlert(t("pay_issue_fail"));
      else {
        appAlert(t("terminal_unbound_title"), t("terminal_unbound_hint"), [
          { text: t("c_cancel"), style: "cancel" },
          { text: t("inst_claim_btn"), onPress: () => openRoute("Install") },
        ]);
      }
      return false;
    },
    [t],
  );
}
