import type { CartLine } from "./cartLine";

/** A settled bill, as the payment screens hand it over to be saved and sent. */
export type SaleInput = {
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
  /** Contained in the prices. */
  vatTotal?: number;
  serviceTotal?: number;
  tipTotal?: number;
  /** The fee of a platform order. */
  feeQEL?: number;
  packagingFee?: number;
  /** Negative when the bill was rounded down. */
  rounding?: number;
  /** The bill's own voucher or promotion. */
  voucherCode?: string;
  voucherAmount?: number;
  /** All that was handed over, across all tenders. */
  cash?: number;
  change?: number;
  items?: readonly CartLine[];
  /** The closing tender is the last. Without any, `method` has paid it all. */
  payments?: SalePaymentEntry[];
  approvalCode?: string;
  approvedBy?: string;
  /** The picture that proves the payment. */
  proofUrl?: string;
  /** Counts only where there is no `customerId`. */
  memberId?: string;
  /** The backend's number of the member. */
  customerId?: number | string;
  tableId?: string;
  mode?: string;
  customer?: string;
  /** Without one, it comes from the sales number. */
  queueNumber?: string;
  /** The delivery fee before its voucher, and what that has taken off. */
  ongkir?: number;
  ongkirCut?: number;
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
