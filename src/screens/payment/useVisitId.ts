import { useEffect, useState } from "react";
import { appAlert } from "../../base/alerts";
import type { PayBill } from "../../shop/payment/payBill";
import { getOrCreatePayChainId } from "../../shop/sales/payChain";
import { useLang } from "../../ui/useLang";

/** The client id that this visit pays under: the one that it came with, or the bill's own. */
export function useVisitId({ clientId, salesNum }: PayBill): string {
  const { t } = useLang();
  const [id, setId] = useState(clientId);
  useEffect(() => {
    if (id) return;
    getOrCreatePayChainId(salesNum).then(setId, () => appAlert(t("pay_issue_fail")));
  }, [id, salesNum, t]);
  return id;
}
