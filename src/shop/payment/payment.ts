import type { SuccessParams } from "../orders/params";
import type { Delivery, Guests } from "../sales/guestsAndCharges";
import type { SalePaymentEntry } from "../sales/saleInput";
import type { PayBill } from "./payBill";

/**
 * The payment of a bill, or of one guest's share. It can consist of several amounts, such as 50,000
 * in cash and the rest by card. Each payment screen passes it to `commitPayment`.
 */
export type Payment = {
  bill: PayBill;
  /**
   * The single amounts. The last one completes the amount that was due. Empty if nothing was due.
   * Each deposit payment names its own member.
   */
  payments: readonly SalePaymentEntry[];
  /** The method of the last payment, as the payment screen names it. */
  method: string;
  /** The amount that was due for the bill or the share. */
  grandTotal: number;
  /**
   * The client id of the sale. It is the same for repeated attempts, so that the sale is booked
   * once, and for all shares of the sale.
   */
  clientId: string;
  /**
   * The sum of what was handed over, in cash or otherwise. `change`: the cash that was given back.
   */
  cash?: number;
  change?: number;
  approvalCode?: string;
  approvedBy?: string;
  /** The guests, including the member to whom the sale belongs. */
  guests: Guests;
  delivery: Delivery;
  discount: number;
  voucherCode?: string;
  tip?: number;
  /** The address of the picture that proves the payment. */
  proofUrl?: string;
  /**
   * Whether the backend already has the payment, because it got it together with a supervisor's
   * PIN.
   */
  isSettled?: boolean;
  /** Facts that the success screen and the receipt show. They aren't stored with the sale. */
  shown?: Pick<SuccessParams, "cardLast4" | "bank" | "terminal" | "approvalCode">;
};

export type PaymentOutcome =
  /** `isWhole`: the sale is fully paid. */
  | { ok: true; success: SuccessParams; isWhole: boolean }
  | { ok: false; reason: "terminal-unbound" | "failed" };
