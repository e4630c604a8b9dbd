import type { CartLine } from "./cartLine";
import type { SaleFields } from "./guestsAndCharges";

/**
 * A bill that guests pay as a whole or in part, in the form in which it is saved as a sale and
 * reported.
 */
export type SaleInput = SaleFields & {
  /** The method of the last payment, as the payment screen names it. */
  method: string;
  /** If this is missing, the next number is issued. */
  salesNum?: string;
  clientId?: string;
  grandTotal: number;
  /**
   * The price of the dishes after their own discounts, but before the voucher on the bill. If this
   * is missing, the prices of the lines are added up.
   */
  subtotal?: number;
  /** All discounts on the dishes: those of the lines and that of the voucher. */
  discountTotal?: number;
  tipTotal?: number;
  /**
   * The code of the voucher or promotion on the bill. Vouchers that were used as payment are in
   * `payments`.
   */
  voucherCode?: string;
  voucherAmount?: number;
  /** The amount that was handed over, for all payments together. */
  cash?: number;
  change?: number;
  items?: readonly CartLine[];
  /**
   * The payments that are saved together with the sale. The change is stored with the last one.
   * Without any payment in the list, the whole bill was paid by `method`.
   */
  payments?: readonly SalePaymentEntry[];
  approvalCode?: string;
  approvedBy?: string;
  /** The address of the picture that proves the payment. */
  proofUrl?: string;
  tableId?: string;
  mode?: string;
  /** If this is missing, it is taken from the sales number. */
  queueNumber?: string;
};

/** One payment of a sale. */
export type SalePaymentEntry = {
  method: string;
  amount: number;
  approvalCode?: string;
  /** The code of a voucher that was used as payment. */
  voucherCode?: string;
  /** The member whose deposit is used. */
  memberId?: string;
  customerId?: number | string;
};
