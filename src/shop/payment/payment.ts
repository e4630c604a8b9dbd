import type { SuccessParams } from "../orders/params";
import type { Delivery, Guests } from "../sales/guestsAndCharges";
import type { SalePaymentEntry } from "../sales/saleInput";
import type { PayBill } from "./payBill";

/**
 * A payment that was collected for a bill during one visit to the pay screen. Each payment screen
 * passes it to `commitPayment`.
 */
export type Payment = {
  bill: PayBill;
  /**
   * All payments of this visit. The last one completes the amount that was due. Each deposit
   * payment names its own member.
   */
  payments: readonly SalePaymentEntry[];
  /** The method of the last payment, as the payment screen names it. */
  method: string;
  /** The amount that was due in this visit. */
  grandTotal: number;
  /**
   * The client id of the sale. It is the same for repeated attempts, so that the sale is booked
   * once, and for all shares of the sale.
   */
  clientId: string;
  /** All that was handed over in this visit. `change`: what was given back. */
  cash?: number;
  change?: number;
  approvalCode?: string;
  approvedBy?: string;
  /** The guests as they are stored with the sale, including the member to whom the sale belongs. */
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
  /** Facts that only the success screen shows. */
  shown?: Pick<SuccessParams, "cardLast4" | "bank" | "terminal" | "approvalCode">;
};

export type PaymentOutcome =
  /** `isWhole`: the sale is fully paid. */
  | { ok: true; success: SuccessParams; isWhole: boolean }
  | { ok: false; reason: "terminal-unbound" | "failed" };
