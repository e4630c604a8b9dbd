/** How the money of a void goes back: out of the drawer, to somebody's deposit, or as it was paid. */

import { fill } from "../../base/i18n/fill";
import type { TextKey } from "../../base/i18n/lookup";
import type { MoneyWay } from "../orders/params";
import type { PaidWith } from "../sales/backendMethod";
import type { DepositShare } from "../sales/depositRefunds";
import { isDeposit } from "../sales/deposits";
import { methodLabel } from "../sales/methodLabel";
import { sumByMethod } from "../sales/paidWith";
import { depositsBack, type SaleToVoid, type VoidPlan } from "./voidPlan";

export type WayBack = MoneyWay;

type Paid = Pick<SaleToVoid, "tenders" | "deposits">;

/** What a void will give back of the payments. */
export function planBack(sale: Paid, plan: VoidPlan): WayBack[] {
  const refund = { method: "Refund", amount: -plan.refund };
  return between(sale, sale.tenders, [...sale.tenders, refund], plan.isFull);
}

/** The same, with what a voucher had taken off the dishes that go. */
export function explainBack(
  sale: Paid & Pick<SaleToVoid, "lines" | "voucherCode">,
  plan: VoidPlan,
): WayBack[] {
  const back = planBack(sale, plan);
  const sumOf = (lines: readonly { subtotal: number }[]) =>
    lines.reduce((sum, { subtotal }) => sum + subtotal, 0);
  const kept = sumOf(sale.lines) - sumOf(plan.lines) - plan.removed;
  // As long as something is left to pay for, it has taken nothing off them.
  if (plan.newTotal > 0 || plan.isFull || kept <= 0 || !sale.voucherCode) return back;
  return [...back, { method: `Voucher ${sale.voucherCode}`, amount: kept, isKept: true }];
}

/** What has been given back of a sale so far. */
export function listBack(sale: Paid & Pick<SaleToVoid, "status">): WayBack[] {
  const isFixed = ({ method, amount }: PaidWith) => amount < 0 && method !== "Refund";
  const paid = sale.tenders.filter(({ amount }) => amount > 0);
  const others = sale.tenders.filter((tender) => !isFixed(tender));
  const fixed = sale.tenders
    .filter(isFixed)
    .map(({ method, amount }) => ({ method, amount: -amount }));
  return [...sumByMethod(fixed), ...between(sale, paid, others, sale.status === "void")];
}

function between(
  { deposits }: Pick<SaleToVoid, "deposits">,
  before: readonly PaidWith[],
  after: readonly PaidWith[],
  isVoid: boolean,
): WayBack[] {
  const left = new Map(sumByMethod(after).map(({ method, amount }) => [method, amount]));
  const sumOf = (payments: readonly PaidWith[]) =>
    payments.reduce((sum, { amount }) => sum + amount, 0);
  return sumByMethod(before).flatMap(({ method, amount: had }): WayBack[] => {
    const amount = had - (left.get(method) ?? 0);
    if (amount <= 0) return [];
    if (!isDeposit({ method })) {
      return [{ method, amount, ...(!isVoid && isVoucher(method) && { isKept: true }) }];
    }
    const shares: readonly DepositShare[] = depositsBack(
      { deposits, paid: sumOf(before) },
      sumOf(after),
    );
    return shares.map(({ name, amount }) => ({ method, amount, ...(name && { member: name }) }));
  });
}

/** Cards and codes that are worth money, as guests hand them over. */
const isVoucher = (method: string) => /pluxee|ultra|lainnya|voucher/i.test(method);

/** "Deposit Member · Ayu", or "Pluxee stays used". */
export function wayBackLabel(
  { method, member, isKept }: Omit<WayBack, "amount">,
  t: (key: TextKey) => string,
): string {
  const label = methodLabel(method, t);
  if (isKept) return fill(t("cx_voucher_kept"), { v: label });
  return member ? `${label} · ${member}` : label;
}

/** The same on the receipt of the sale, below what was paid. */
export function refundLabel(way: Omit<WayBack, "amount">, t: (key: TextKey) => string): string {
  const label = wayBackLabel(way, t);
  return way.isKept ? label : `${t("rc_refund")} · ${label}`;
}

/** What the guest gets. */
export const sumOfBack = (ways: readonly WayBack[]) =>
  ways.reduce((sum, { amount, isKept }) => sum + (isKept ? 0 : amount), 0);
