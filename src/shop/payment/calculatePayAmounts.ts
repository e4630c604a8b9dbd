import { readTypedAmount } from "../../base/money/typedAmount";
import { roundHalfUp } from "../../base/rounding";
import type { Delivery } from "../sales/guestsAndCharges";
import { type AppliedVoucher, isOngkirVoucher } from "../vouchers/appliedVoucher";
import { canCloseWithoutPayment, orderOngkirCut, type PayBill, subtotalForTip } from "./payBill";
import { cashOfSplits, type SplitTender, sumOfSplits, tendersNeededFor } from "./splitTenders";

export const TIP_CHOICES = ["none", "p5", "p10", "p15", "custom"] as const;
export type TipChoice = (typeof TIP_CHOICES)[number];

/** What is entered on the pay screen: a voucher, a tip, and the amounts that were taken so far. */
export type PayEntries = {
  voucher: AppliedVoucher | null;
  /** The total of the bill when the voucher was checked. */
  voucherFor?: number;
  tipChoice: TipChoice;
  /** The typed tip. It only counts if `tipChoice` is "custom". */
  tipText: string;
  tenders: readonly SplitTender[];
};

export type PayAmounts = {
  /** All discounts on the dishes. */
  discount: number;
  /** The delivery fee, and what vouchers take off it. */
  delivery: Delivery;
  /** The code of the voucher that is stored with the sale; empty if there is none. */
  voucherCode: string;
  tip: number;
  /**
   * What the guests have to pay on this pay screen. `remaining`: the part of it that isn't
   * collected yet.
   */
  due: number;
  collected: number;
  remaining: number;
  /** The tenders that pay `collected`, each with the part of its amount that is needed. */
  parts: readonly SplitTender[];
  /**
   * The cash to give back because less is due than was already taken, for example after a voucher
   * was added. The change from the last payment isn't included.
   */
  change: number;
  /**
   * Whether nothing is due, for example because of a voucher, so that the bill is closed without a
   * payment. Always false for a share.
   */
  isCovered: boolean;
};

/**
 * Calculates what is due, collected and left to pay. `takesTips`: whether the merchant accepts
 * tips. A share of a bill has no tip.
 */
export function calculatePayAmounts(
  bill: PayBill,
  state: PayEntries,
  takesTips: boolean,
): PayAmounts {
  const { voucher, tenders } = state;
  const isForDelivery = voucher !== null && isOngkirVoucher(voucher);
  // The voucher may have been checked when the bill was larger.
  const voucherAmount = Math.min(voucher?.amount ?? 0, bill.total);
  const ongkirCut = orderOngkirCut(bill) + (isForDelivery ? voucherAmount : 0);
  const tip = takesTips && !bill.isShare ? calculateTip(state, subtotalForTip(bill, ongkirCut)) : 0;
  const due = Math.max(0, bill.total - voucherAmount + tip);
  const parts = tendersNeededFor(tenders, due);
  const collected = sumOfSplits(parts);
  return {
    discount: bill.discount + (isForDelivery ? 0 : voucherAmount),
    delivery: bill.isShare ? bill.delivery : { ...bill.delivery, ongkirCut },
    voucherCode: voucher?.code || bill.voucher?.code || "",
    tip,
    due,
    collected,
    remaining: due - collected,
    parts,
    change: cashOfSplits(tenders) - cashOfSplits(parts),
    isCovered: due === 0 && canCloseWithoutPayment(bill, voucher ?? bill.voucher),
  };
}

const TIP_PERCENT: Readonly<Partial<Record<TipChoice, number>>> = { p5: 5, p10: 10, p15: 15 };

/** The tip in money. It can't be more than the price of the dishes. */
function calculateTip({ tipChoice, tipText }: PayEntries, subtotal: number): number {
  const percent = TIP_PERCENT[tipChoice] ?? 0;
  const tip =
    tipChoice === "custom" ? readTypedAmount(tipText) : roundHalfUp((subtotal * percent) / 100);
  return Math.min(tip, subtotal);
}
