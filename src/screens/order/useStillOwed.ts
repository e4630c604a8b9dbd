import { useEffect } from "react";
import { fill } from "../../base/i18n/fill";
import type { Bill } from "../../shop/orders/bill";
import { isAsSold, stillOwed } from "../../shop/orders/billTotals";
import { countCharged } from "../../shop/orders/lines";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useOpenSale } from "./useOpenSale";

/** What guests have to pay of a bill that comes to `total`: the rest, once some of them have paid. */
export function useStillOwed(
  order: Pick<Bill, "salesNum" | "lines" | "voucher" | "table">,
  total: number,
) {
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
  const isRefused = paid > 0 && sale !== undefined && !isAsSold(sale, order);
  // What was ordered since becomes an order of its own, and no guest must leave without paying that.
  const hasAdded = paid > 0 && sale !== undefined && countCharged(order.lines) > sale.pieces;
  const note = () => {
    if (isRefused) return `${t("pay_changed")}. ${t("pay_changed_sub")}`;
    if (hasAdded && order.table) return t("tbl_older_first");
    return fill(t("pay_group_collected"), { p: rp(paid), g: rp(paid + owed) });
  };
  return {
    owed,
    label: t(paid > 0 ? "pay_remaining" : "total"),
    isRefused,
    hasAdded,
    /** How much was collected before, or what has changed since; empty before the first payment. */
    collected: paid > 0 ? note() : "",
  };
}
