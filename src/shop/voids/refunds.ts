/**
 * Lists how guests get their money back after a void: in cash, on a member's deposit, or by the
 * method of the payment.
 */

import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TextKey } from "../../base/i18n/lookup";
import type { PaymentPart } from "../orders/params";
import type { MethodAmount } from "../sales/backendMethod";
import type { DepositPayment } from "../sales/depositRefunds";
import { isDeposit } from "../sales/deposits";
import { isFree } from "../sales/isFree";
import { methodLabel } from "../sales/methodLabel";
import { sumByMethod } from "../sales/paidWith";
import { listDepositRefunds, type SaleToVoid, type VoidPlan } from "./voidPlan";

export type RefundPart = PaymentPart;

type SalePayments = Pick<SaleToVoid, "tenders" | "deposits">;

/**
 * Lists the refunds of a planned void, by payment method. Also lists payments by voucher that
 * aren't refunded (`isKept`).
 */
export function planRefunds(sale: SalePayments, plan: VoidPlan): RefundPart[] {
  const refund = { method: "Refund", amount: -plan.refund };
  return listRefundsBetween(sale, sale.tenders, [...sale.tenders, refund], plan.isFull);
}

/**
 * Lists the refunds of a planned void, as `planRefunds` does. Also lists the part of a discount
 * voucher that is lost by the void (`isKept`). Example: guests have paid 25,000 for dishes of
 * 30,000 and 20,000, with a voucher of 25,000. If the first dish is voided, they get back 25,000,
 * and 5,000 of the voucher is lost.
 */
export function planRefundsWithVoucher(
  sale: SalePayments & Pick<SaleToVoid, "lines" | "voucherCode">,
  plan: VoidPlan,
): RefundPart[] {
  const refunds = planRefunds(sale, plan);
  const sumOf = (lines: readonly { subtotal: number }[]) =>
    lines.reduce((sum, { subtotal }) => sum + subtotal, 0);
  const lostAmount = sumOf(sale.lines) - sumOf(plan.lines) - plan.removed;
  // While the new total is above 0, the whole voucher reduces the remaining dishes.
  if (plan.newTotal > 0 || plan.isFull || lostAmount <= 0 || !sale.voucherCode) return refunds;
  return [...refunds, { method: `Voucher ${sale.voucherCode}`, amount: lostAmount, isKept: true }];
}

/**
 * Lists all refunds of a sale so far, by payment method. Also lists payments by voucher that
 * weren't refunded (`isKept`).
 */
export function listRefunds(sale: SalePayments & Pick<SaleToVoid, "status">): RefundPart[] {
  const hasRefundMethod = ({ method, amount }: MethodAmount) => amount < 0 && method !== "Refund";
  const paid = sale.tenders.filter(({ amount }) => amount > 0);
  const otherTenders = sale.tenders.filter((tender) => !hasRefundMethod(tender));
  const refundsWithMethod = sale.tenders
    .filter(hasRefundMethod)
    .map(({ method, amount }) => ({ method, amount: -amount }));
  return [
    ...sumByMethod(refundsWithMethod),
    ...listRefundsBetween(sale, paid, otherTenders, sale.status === "void"),
  ];
}

function listRefundsBetween(
  { deposits }: Pick<SaleToVoid, "deposits">,
  before: readonly MethodAmount[],
  after: readonly MethodAmount[],
  isVoid: boolean,
): RefundPart[] {
  const amountsAfter = new Map(sumByMethod(after).map(({ method, amount }) => [method, amount]));
  const sumOf = (payments: readonly MethodAmount[]) =>
    payments.reduce((sum, { amount }) => sum + amount, 0);
  return sumByMethod(before).flatMap(({ method, amount: amountBefore }): RefundPart[] => {
    const amount = amountBefore - (amountsAfter.get(method) ?? 0);
    if (amount <= 0) return [];
    if (!isDeposit({ method })) {
      return [{ method, amount, ...(!isVoid && isVoucher(method) && { isKept: true }) }];
    }
    const shares: readonly DepositPayment[] = listDepositRefunds(
      { deposits, paid: sumOf(before) },
      sumOf(after),
    );
    return shares.map(({ name, amount }) => ({ method, amount, ...(name && { member: name }) }));
  });
}

/**
 * Whether the payment method is a voucher. A voucher isn't refunded while the sale still has a
 * dish.
 */
const isVoucher = (method: string) => /pluxee|ultra|lainnya|voucher/i.test(method);

/**
 * The name of a payment or refund: "Deposit Member · Ayu". For a voucher that isn't refunded:
 * "Pluxee stays used".
 */
export function paymentPartLabel(
  { method, member, isKept }: Omit<RefundPart, "amount">,
  t: (key: TextKey) => string,
): string {
  const label = methodLabel(method, t);
  if (isKept) return fillPlaceholders(t("cx_voucher_kept"), { v: label });
  return member ? `${label} · ${member}` : label;
}

/** The name of a refund where it is listed below the payments, as on the receipt. */
export function refundLabelBelowPayments(
  part: Omit<RefundPart, "amount">,
  t: (key: TextKey) => string,
): string {
  const label = paymentPartLabel(part, t);
  return part.isKept ? label : `${t("rc_refund")} · ${label}`;
}

/**
 * The amount that the guests get back, without vouchers that aren't refunded, and without payments
 * that have cost the guests nothing.
 */
export const sumOfRefunds = (parts: readonly RefundPart[]) =>
  parts.reduce(
    (sum, { method, amount, isKept }) => sum + (isKept || isFree(method) ? 0 : amount),
    0,
  );
