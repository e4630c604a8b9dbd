import type { SaleFields } from "./billRecords";
import type { CartLine } from "./cartLine";

/** A settled bill, as the payment screens hand it over to be saved and sent. */
export type SaleInput = SaleFields & {
  /** How the closing tender was paid, in the words of the screen. */
  method: string;
  /** Without one, the next number is issued. */
  salesNum?: string;
  clientId?: string;
  grandTotal: number;
  /** Without one, the lines are added up. */
  subtotal?: number;
  /** All discounts of the bill, those of the lines and the voucher's. */
  discountTotal?: number;
  tipTotal?: number;
  /** The bill's own voucher or promotion. */
  voucherCode?: string;
  voucherAmount?: number;
  /** All that was handed over, across all tenders. */
  cash?: number;
  change?: number;
  items?: readonly CartLine[];
  /** The closing tender is the last. Without any, `method` has paid it all. */
  payments?: readonly SalePaymentEntry[];
  approvalCode?: string;
  approvedBy?: string;
  /** The picture that proves the payment. */
  proofUrl?: string;
  tableId?: string;
  mode?: string;
  /** Without one, it comes from the sales number. */
  queueNumber?: string;
};

/** One tender. */
export type SalePaymentEntry = {
  method: string;
  amount: number;
  approvalCode?: string;
  /** A voucher that was paid with. */
  voucherCode?: string;
  /** Whose deposit pays it. */
  memberId?: string;
  customerId?: number | string;
};
