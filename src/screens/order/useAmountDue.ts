import { useEffect, useMemo } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { Bill } from "../../shop/orders/bill";
import {
  amountDueFor,
  isSaleTotalValid,
  orderTotals,
  unpaidAmountOf,
} from "../../shop/orders/billTotals";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useTillSettings } from "./useOpenBillPart";
import { useOpenSale } from "./useOpenSale";

/** The totals of an order, and the amount that its guests still have to pay. */
export function useAmountDue(order: Bill) {
  const { salesNum } = order;
  const { t } = useLang();
  const settings = useTillSettings();
  const { sale, readAgain } = useOpenSale(salesNum);
  // Reads the sale again when the lines change, because a void changes the sale, too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the lines counts
  useEffect(() => {
    if (sale) readAgain();
  }, [order.lines]);
  const totals = useMemo(() => orderTotals(order, sale, settings), [order, sale, settings]);
  const owed = amountDueFor(sale, order, totals.total);
  const paid = sale?.paid ?? 0;
  const dueFirst = sale?.sold ? unpaidAmountOf(sale) : owed;
  const amounts = owed > dueFirst ? [dueFirst, owed - dueFirst] : [dueFirst];
  // True if the price or discount of a sold dish has changed since the order's first payment. The
  // payment screen would refuse such an order.
  const isRefused = sale?.sold !== undefined && !isSaleTotalValid(sale, order);
  const describePayments = () => {
    if (isRefused) return `${t("pay_changed")}. ${t("pay_changed_sub")}`;
    return fillPlaceholders(t("pay_group_collected"), { p: rp(paid), g: rp(paid + owed) });
  };
  return {
    totals,
    owed,
    /**
     * The title of the button that opens the payment. It has two amounts if dishes were ordered
     * after the first payment, because these are paid separately, after the others.
     */
    payTitle: `${t("pay")} | ${amounts.map(rp).join(" + ")} ›`,
    label: t(paid > 0 ? "pay_remaining" : "total"),
    isRefused,
    /**
     * Says how much was paid so far, or that the order can't be paid because a price has changed.
     * Empty before the first payment.
     */
    collected: paid > 0 ? describePayments() : "",
  };
}
