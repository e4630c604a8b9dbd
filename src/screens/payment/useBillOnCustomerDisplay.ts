import { useEffect } from "react";
import { showBillBeingPaidOnDisplay } from "../../shop/orders/publishedBill";
import type { OngoingPayment } from "./useOngoingPayment";

/** Shows the bill with the amount due on the customer display, as long as it is being paid. */
export function useBillOnCustomerDisplay({
  bill,
  amounts,
}: Pick<OngoingPayment, "bill" | "amounts">): void {
  const { salesNum, items, isShare, orderTotal } = bill;
  const { due, remaining, delivery } = amounts;
  const discount = amounts.discount + delivery.ongkirCut;
  const total = isShare ? orderTotal : due;
  useEffect(
    () => showBillBeingPaidOnDisplay({ salesNum, lines: items, total, discount, due: remaining }),
    [salesNum, items, total, discount, remaining],
  );
}
