import type { SuccessParams } from "../orders/params";
import type { Delivery, Guests } from "../sales/billRecords";
import type { SalePaymentEntry } from "../sales/saleInput";
import type { PayBill } from "./payBill";

/** What was collected for a bill, as each payment screen hands it to the one commit. */
export type Payment = {
  bill: PayBill;
  /** All tenders of this visit, the closing one last. Each deposit names its own payer. */
  payments: readonly SalePaymentEntry[];
  /** How the closing tender was paid, in the words of the screen. */
  method: string;
  /** What this visit had to collect. */
  grandTotal: number;
  /** One for each visit of the pay screen, also over failed attempts. */
  clientId: string;
  /** All that was handed over in this visit, and what was given back. */
  cash?: number;
  change?: number;
  approvalCode?: string;
  approvedBy?: string;
  /** As the sale has them, with the member whose it is and what a voucher has taken off at the payment. */
  guests: Guests;
  delivery: Delivery;
  discount: number;
  voucherCode?: string;
  tip?: number;
  /** The picture that proves the payment. */
  proofUrl?: string;
  /** The backend has the payment already, with its manager's PIN. */
  isSettled?: boolean;
  /** What only the success screen is told. */
  shown?: Pick<SuccessParams, "cardLast4" | "bank" | "terminal" | "approvalCode">;
};

export type PaymentOutcome =
  /** `isWhole`: nothing of the sale is owed any more. */
  | { ok: true; success: SuccessParams; isWhole: boolean }
  | { ok: false; reason: "terminal-unbound" | "failed" };
