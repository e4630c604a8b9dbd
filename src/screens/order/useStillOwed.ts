import { useEffect } from "react";
import { fill } from "../../base/i18n/fill";
import type { Bill } from "../../shop/orders/bill";
import { isAsSold, stillOwed } from "../../shop/orders/billTotals";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useOpenSale } from "./useOpenSale";

/** What guests have to pay of a bill that comes to `total`: the rest, once some of them have paid. */
export function useStillOwed(order: Pick<Bill, "salesNum" | "lines" | "voucher">, total: number) {
  const { salesNum } = order;
  const { t } = useLang();
  const { sale, readAgain } = useOpenSale(salesNum);
  // A void changes the sale, and the lines after it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the lines counts
  useEffect(() => {
    if (sale) readAgain();
  }, [order.lines]);
  const owed = stillOwed(sale, order, total);
  const paid = sale?.paid ?? 0;
  // Its payment would be refused, with the guests standing there.
  const hasChanged = sale !== undefined && !isAsSold(sale, order);
  const collected = hasChanged
    ? `${t("pay_changed")}. ${t("pay_changed_sub")}`
    : fill(t("pay_group_collected"), { p: rp(paid), g: rp(paid + owed) });
  return {
    owed,
    label: t(paid > 0 ? "pay_remaining" : "total"),
    /** The payment would be refused. */
    isRefused: paid > 0 && hasChanged,
    /** How much was collected before, or why no more can be; empty before the first payment. */
    collected: paid > 0 ? collected : "",
  };
}
