import { readTypedAmount } from "../../base/money/typedAmount";
import { roundHalfUp } from "../../base/rounding";
import type { Delivery } from "../sales/billRecords";
import { type AppliedVoucher, isOngkirVoucher } from "../vouchers/appliedVoucher";
import { canBeCovered, itemSubtotal, orderOngkirCut, type PayBill } from "./payBill";
import { cashOfSplits, paidBySplits, type SplitTender, sumOfSplits } from "./splitTenders";

export const TIP_CHOICES = ["none", "p5", "p10", "p15", "custom"] as const;
export type TipChoice = (typeof TIP_CHOICES)[number];

/** What the guests add and take off at the payment itself. */
export type PayState = {
  voucher: AppliedVoucher | null;
  /** What the bill came to when that was checked. */
  voucherFor?: number;
  tipChoice: TipChoice;
  /** The tip as it was typed. */
  tipText: string;
  tenders: readonly SplitTender[];
};

export type PayAmounts = {
  /** All that was taken off the dishes. */
  discount: number;
  /** With all that was taken off it. */
  delivery: Delivery;
  /** Of the voucher that counts for the sale; empty without one. */
  voucherCode: string;
  tip: number;
  /** What the guests owe in this visit, and what of it is still to come. */
  due: number;
  collected: number;
  remaining: number;
  /** The tenders that have collected it, each with its part. */
  parts: readonly SplitTender[];
  /** Of the cash that was taken, what goes back: the bill may have become smaller since. */
  change: number;
  /** Vouchers and discounts pay all of it: the bill is closed without a tender. */
  isCovered: boolean;
};

/** `takesTips`: the merchant does. Nobody adds a tip to the share of a bill. */
export function payAmounts(bill: PayBill, state: PayState, takesTips: boolean): PayAmounts {
  const { voucher, tenders } = state;
  const isForDelivery = voucher !== null && isOngkirVoucher(voucher);
  // It was checked for a bill that may have been larger.
  const off = Math.min(voucher?.amount ?? 0, bill.total);
  const ongkirCut = orderOngkirCut(bill) + (isForDelivery ? off : 0);
  const tip = takesTips && !bill.isShare ? tipOf(state, itemSubtotal(bill, ongkirCut)) : 0;
  const due = Math.max(0, bill.total - off + tip);
  const parts = paidBySplits(tenders, due);
  const collected = sumOfSplits(parts);
  return {
    discount: bill.discount + (isForDelivery ? 0 : off),
    delivery: bill.isShare ? bill.delivery : { ...bill.delivery, ongkirCut },
    voucherCode: voucher?.code || bill.voucher?.code || "",
    tip,
    due,
    collected,
    remaining: due - collected,
    parts,
    change: cashOfSplits(tenders) - cashOfSplits(parts),
    isCovered: due === 0 && canBeCovered(bill, voucher ?? bill.voucher),
  };
}

const PERCENT: Readonly<Partial<Record<TipChoice, number>>> = { p5: 5, p10: 10, p15: 15 };

/** No tip is larger than what was ordered. */
function tipOf({ tipChoice, tipText }: PayState, subtotal: number): number {
  const percent = PERCENT[tipChoice] ?? 0;
  const tip =
    tipChoice === "custom" ? readTypedAmount(tipText) : roundHalfUp((subtotal * percent) / 100);
  return Math.min(tip, subtotal);
}
