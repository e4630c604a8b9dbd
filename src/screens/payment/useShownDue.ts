import { useEffect } from "react";
import { publishWhileAsked } from "../../shop/orders/publishedBill";
import type { Pay } from "./usePay";

/** Shows the bill with the amount due on the customer display, as long as it is being paid. */
export function useShownDue({ bill, amounts }: Pick<Pay, "bill" | "amounts">): void {
  const { salesNum, items, isShare, orderTotal } = bill;
  const { due, remaining, delivery } = amounts;
  const discount = amounts.discount + delivery.ongkirCut;
  const total = isShare ? orderTotal : due;
  useEffect(
    () => publishWhileAsked({ salesNum, lines: items, total, discount, due: remaining }),
    [salesNum, items, total, discount, remaining],
  );
}
