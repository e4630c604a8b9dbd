import { useEffect, useState } from "react";
import { appAlert } from "../../base/alerts";
import type { PayBill } from "../../shop/payment/payBill";
import { getOrCreatePayChainId } from "../../shop/sales/payChain";
import { useLang } from "../../ui/useLang";

/**
 * The client id of this payment, by which the backend recognises a repeated attempt. It comes from
 * the route or from earlier payments of the bill; if there is none, a new one is created. Empty
 * until it is known.
 */
export function usePaymentClientId({ clientId, salesNum }: PayBill): string {
  const { t } = useLang();
  const [id, setId] = useState(clientId);
  useEffect(() => {
    if (id) return;
    getOrCreatePayChainId(salesNum).then(setId, () => appAlert(t("pay_issue_fail")));
  }, [id, salesNum, t]);
  return id;
}
