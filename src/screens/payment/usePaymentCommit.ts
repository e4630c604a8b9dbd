import { useCallback, useEffect, useRef } from "react";
import { appAlert } from "../../base/alerts";
import { commitPayment } from "../../shop/payment/commitPayment";
import type { Payment } from "../../shop/payment/payment";
import { useLang } from "../../ui/useLang";
import { openRoute, showPaymentSuccess } from "../navigation";

/**
 * Returns a function that saves a payment and opens the success screen. If the payment can't be
 * saved, it shows an alert and returns false.
 */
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
        // If this screen has closed meanwhile, for example because the user was signed out, the
        // sale is saved but no screen opens.
        if (isShown.current) showPaymentSuccess(outcome.success, outcome.isWhole);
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
