/**
 * Parameters that the screens for a bill pass to each other. Empty texts and zero amounts are
 * usually left out.
 */

import type { CartLine } from "../sales/cartLine";
import type { ChargeFields, Charges, GuestFields } from "../sales/guestsAndCharges";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import type { OrderFieldChanges, OrderFields, PricedOrder } from "./order";

/**
 * Fields that the parameters for bills, payments and receipts share. The voucher isn't one of them,
 * because not all of these have it in the same form.
 */
type SharedBillFields = Omit<OrderFields, "voucher"> & ChargeFields;

export type CashierParams = OrderFieldChanges & {
  /**
   * The code of a voucher that the cashier screen looks up and adds. It is ignored if `voucher` or
   * `loadItems` is set.
   */
  voucherCode?: string;
  /**
   * The lines of a bill that replaces the one on the cashier screen. An empty list begins a new
   * order. If `loadItems` is missing, the other fields only change the bill on the screen.
   */
  loadItems?: readonly CartLine[];
  /** A note for one line; `id` is the line's key (`lineKeys`). */
  itemNote?: { id: string; note: string };
  customItem?: { name: string; price: number; qty: number; note?: string; station?: string };
};

export type CartDetailParams = DineInParams & {
  /** The total that the previous screen showed. */
  total?: number;
};

/** A bill that is to be saved. */
export type NewOrder = OrderFields & {
  title: string;
  mode: string;
  items: readonly CartLine[];
  /** The amount by which the voucher reduces the delivery fee. */
  ongkirCut?: number;
  /** True if the till has saved the bill by itself, without being asked by the cashier. */
  isKeptByTill?: boolean;
};

export type LoadOrderParams = { newOrder?: NewOrder };

export type DineInParams = OrderFields & {
  /** All lines, voided ones too. */
  items?: readonly CartLine[];
  packaging?: PricedOrder["packaging"];
};

/**
 * The dish whose note is edited. If neither `itemId` nor `id` is set, the screen adds a dish that
 * isn't on the menu.
 */
export type CustomMenuParams = { itemId?: string; id?: string; itemName?: string; name?: string };

/** A bill's line that may lack its id, and may have a `price` in place of `basePrice`. */
export type PreviewLine = Omit<CartLine, "id" | "basePrice"> & {
  id?: string;
  basePrice?: number;
  price?: number;
};

export type BillPreviewParams = SharedBillFields & {
  items?: readonly PreviewLine[];
  subtotal?: number;
  total?: number;
  discount?: number;
  /** The voucher's code, or the whole voucher. */
  voucher?: AppliedVoucher | string | null;
  voucherCode?: string;
  serviceTotal?: number;
  vatTotal?: number;
  memberPoin?: number;
  shopName?: string;
  shopAddr?: string;
  cashier?: string;
  no?: string;
};

/** The bill that is to be paid, or one guest's share of it. */
export type PayParams = SharedBillFields & {
  /**
   * The amount to collect, after discounts, charges and rounding. Unless this payment is a share
   * (`splitGroup`), the payment screen subtracts what is already paid.
   */
  total?: number;
  items?: readonly CartLine[];
  clientId?: string;
  /**
   * The sum of the discounts on the dishes: those of the lines and that of the voucher. What a
   * voucher takes off the delivery fee isn't included. `total` is the amount after all of these.
   */
  discount?: number;
  /** The voucher, or only its code or its amount. */
  voucher?: AppliedVoucher | string | number;
  voucherCode?: string;
  memberPoin?: number;
  tip?: number;
  /** The payment method that is selected at first. */
  method?: string;
  /** True if this payment is a share of a sale, for example because several guests pay it. */
  splitGroup?: boolean;
  /**
   * The total of the whole sale, if this payment is a share of it. `orderCharges`: the charges of
   * the whole sale.
   */
  orderTotal?: number;
  orderCharges?: Partial<Charges>;
};

/**
 * An amount that was already entered on the payment screen, such as 50,000 in cash before the guest
 * pays the rest by card.
 */
export type EarlierTender = {
  method: string;
  amount: number;
  approvalCode?: string;
  voucherCode?: string;
  memberId?: string;
  customerId?: GuestFields["customerId"];
};

/**
 * Parameters for the screen of one payment method, such as QRIS. `total`: the amount that is still
 * to be paid. `splits`: the amounts that were already entered. They aren't part of `total`.
 */
export type TenderParams = PayParams & { splits?: readonly EarlierTender[] };

/** A successful payment, for the screen that confirms it. */
export type SuccessParams = SharedBillFields & {
  /** The total of the whole sale, even if only a share was paid. */
  total?: number;
  /** The name of the payment method, such as "cash" or "EDC BCA". */
  method?: string;
  cash?: number;
  change?: number;
  /** The sales number. */
  orderNo?: string;
  items?: readonly CartLine[];
  discount?: number;
  clientId?: string;
  voucherCode?: string;
  tip?: number;
  approvalCode?: string;
  approvedBy?: string;
  cardLast4?: string;
  bank?: string;
  terminal?: string;
  /** The part of the sale that was paid just now. Missing if one payment covered the whole sale. */
  splitPaid?: PaidShare;
  /**
   * All payments for the sale, by payment method, but without `splitPaid`. Missing if one payment
   * with one method covered the whole sale.
   */
  paidWith?: PaymentParts;
  /**
   * The sales number of the guests' next order. It has the dishes that they ordered after their
   * first payment.
   */
  nextNum?: string;
};

/**
 * One payment that covers a part of a sale. `ways`: the amount for each payment method, if there
 * were several.
 */
type PaidShare = { amount: number; method?: string; ways?: PaymentParts };

/** Payments or refunds of a sale, by method. */
export type PaymentParts = readonly PaymentPart[];

/** An amount and its payment method. `method` is the stored name, not the one that is shown. */
export type PaymentPart = {
  method: string;
  amount: number;
  /** The member whose deposit gets the refund. */
  member?: string;
  /**
   * True for a voucher whose amount isn't refunded. The sale still has a dish, so the voucher stays
   * used.
   */
  isKept?: true;
};

export type ReceiptParams = SharedBillFields & {
  no?: string;
  /**
   * The backend's id of the order. It is only passed if several orders have the same sales number.
   */
  orderId?: number;
  total?: number;
  items?: readonly CartLine[];
  discount?: number;
  method?: string;
  cashier?: string;
  cash?: number;
  change?: number;
  tip?: number;
  /**
   * What was refunded after the payment, and vouchers that weren't refunded (`isKept`). These
   * amounts aren't subtracted from `paidWith`.
   */
  refunds?: PaymentParts;
  /** The part of the total that no known dish or charge explains. */
  other?: number;
  /** The price of the dishes, if the whole sale was voided. The receipt subtracts it. */
  takenBack?: number;
  /**
   * The time of the sale, in milliseconds since 1970. It is set if the receipt of an earlier sale
   * is shown again.
   */
  soldAt?: number;
  voucherCode?: string;
  approvalCode?: string;
  cardLast4?: string;
  bank?: string;
  terminal?: string;
  memberLine?: string;
  clientId?: string;
  splitPaid?: PaidShare;
  paidWith?: PaymentParts;
  unpaid?: boolean;
  voided?: boolean;
  voidLines?: readonly { name: string; qty: number; price: number }[];
  reason?: string;
  shopName?: string;
  shopAddr?: string;
  footer?: string;
  /** True if the screen prints the receipt once as soon as it opens. */
  autoPrint?: boolean;
  /**
   * The payment for which the receipt is shown. If it is set, the screen also offers to collect the
   * amount that the guests still have to pay.
   */
  success?: SuccessParams;
};

export type SplitBillParams = OrderFields & {
  items: readonly CartLine[];
  packaging?: PricedOrder["packaging"];
  ongkirCut?: number;
  /**
   * The sum of the discounts on the dishes: those of the lines and that of the voucher. The screen
   * that splits the bill only passes it on to the payment screen.
   */
  discount?: number;
};

export type PromotionListParams = OrderFields & {
  /**
   * The screen that opens once a voucher is chosen, by default "CartDetail". It gets the voucher
   * and the other order fields.
   */
  returnTo?: "Cashier" | "CartDetail";
  subtotal?: number;
  items?: readonly CartLine[];
};

/**
 * The bill for which the cashier looks up a member. The next screen gets the same bill with the
 * member.
 */
export type MemberParams = PayParams & {
  /**
   * The screen that opens once a member is chosen. If it is missing, `from` opens. If both are
   * missing, the bill's preview opens, or the cashier screen if no bill was passed.
   */
  returnTo?: "Pay" | "BillPreview" | "Cashier";
  from?: "Pay" | "BillPreview";
  /**
   * The member's balance after a top-up. `topupNominal`: the amount that the member has paid in.
   */
  saldoBaru?: number;
  topupNominal?: number;
};

/** The details of a member that are added to a bill. */
export type MemberSnapshot = {
  memberId: string;
  nama: string;
  saldo: number;
  customerId: number;
  memberPoin: number;
};

/**
 * The member who pays money into their deposit. If the cashier looked the member up for a bill,
 * also that bill.
 */
export type TopupDepositParams = MemberParams & { nama?: string; saldo?: number };

/**
 * The sale whose dishes are to be voided. `orderId`: the sales number. `soldAt`: the time of the
 * sale, because another one may get its number.
 */
export type CancelParams = {
  orderId: string;
  table: string;
  cashier: string;
  total: number;
  soldAt?: number;
};

/** `from`: the table from which guests or dishes are moved. */
export type MoveParams = { from?: string };
