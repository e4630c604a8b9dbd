import { useEffect, useMemo } from "react";
import { fill } from "../../base/i18n/fill";
import type { Bill } from "../../shop/orders/bill";
import { isAsSold, orderTotals, restOf, stillOwed } from "../../shop/orders/billTotals";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useTillSettings } from "./useBill";
import { useOpenSale } from "./useOpenSale";

/** What an order comes to, and what its guests have still to pay of it: the rest, once some of them have paid. */
export function useStillOwed(order: Bill, packaging?: number) {
  const { salesNum } = order;
  const { t } = useLang();
  const settings = useTillSettings();
  const { sale, readAgain } = useOpenSale(salesNum);
  // A void changes the sale, and the lines after it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the lines counts
  useEffect(() => {
    if (sale) readAgain();
  }, [order.lines]);
  const totals = useMemo(
    () => orderTotals(order, sale, settings, packaging),
    [order, sale, settings, packaging],
  );
  const owed = stillOwed(sale, order, totals.total);
  const paid = sale?.paid ?? 0;
  // Its payment would be refused, with the guests standing there.
  const isRefused = sale?.sold !== undefined && !isAsSold(sale, order);
  const note = () => {
    if (isRefused) return `${t("pay_changed")}. ${t("pay_changed_sub")}`;
    return fill(t("pay_group_collected"), { p: rp(paid), g: rp(paid + owed) });
  };
  return {
    totals,
    owed,
    /** What the next payment asks for: what was sold is paid before what was ordered since. */
    toPay: sale?.sold ? restOf(sale) : owed,
    label: t(paid > 0 ? "pay_remaining" : "total"),
    isRefused,
    /** How much was collected before, or what has changed since; empty before the first payment. */
    collected: paid > 0 ? note() : "",
  };
}
