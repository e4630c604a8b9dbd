import type { BillFields, Charges, GuestFields } from "../sales/billRecords";
import type { CartLine } from "../sales/cartLine";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import type { OrderFields, TakenFields } from "./order";

/**
 * What the screens that handle a bill hand each other. Optional fields are there when they count: no
 * empty text, and no amount of 0 unless its comment says so.
 */

/** All that goes along with a bill. A receipt names the voucher by its code. */
type WholeBill = Omit<OrderFields, "voucher"> & BillFields;

/** What other screens hand back to the open cashier. */
export type CashierParams = TakenFields & {
  /** Looked up on the device; counts only without a `voucher`. */
  voucherCode?: string;
  /** A saved bill: with it, the other fields replace the whole open bill. */
  loadItems?: readonly CartLine[];
  /** By the key of its line. */
  itemNote?: { id: string; note: string };
  customItem?: { name: string; price: number; qty: number; note?: string; station?: string };
};

export type CartDetailParams = OrderFields & {
  /** All lines, voided ones too. */
  items?: readonly CartLine[];
  /** As the sender has shown it. */
  total?: number;
  packaging?: number;
};

/** A bill that the list of saved bills is to store before it shows itself. */
export type NewOrder = OrderFields & {
  title: string;
  mode: string;
  items: readonly CartLine[];
  /** What the voucher takes off the delivery fee. */
  ongkirCut?: number;
  /** Nobody has saved it, but the till itself, before something else is done with it. */
  isKeptByTill?: boolean;
};

export type LoadOrderParams = { newOrder?: NewOrder };

export type DineInParams = OrderFields & {
  items?: readonly CartLine[];
  /** 0 counts: this bill has no packaging, whatever its mode. */
  packaging?: number;
};

/** The line whose note is written. */
export type CustomMenuParams = { itemId?: string; id?: string; itemName?: string; name?: string };

/** A line as older senders write it. */
export type PreviewLine = Omit<CartLine, "id" | "basePrice"> & {
  id?: string;
  basePrice?: number;
  price?: number;
};

export type BillPreviewParams = WholeBill & {
  items?: readonly PreviewLine[];
  subtotal?: number;
  total?: number;
  discount?: number;
  /** The code alone, or the whole voucher. */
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

/** The bill that is to be paid, or a share of it. */
export type PayParams = WholeBill & {
  /** What is collected now, with discounts, charges and rounding in it. */
  total?: number;
  items?: readonly CartLine[];
  clientId?: string;
  /** Taken off `total` already: the discounts of the lines and the voucher's. */
  discount?: number;
  voucher?: AppliedVoucher | string | number;
  voucherCode?: string;
  memberPoin?: number;
  tip?: number;
  /** The tender to begin with. */
  method?: string;
  /** One payment of a sale that several guests pay. */
  splitGroup?: boolean;
  /** The whole sale's total and charges, when this is a share. */
  orderTotal?: number;
  orderCharges?: Partial<Charges>;
};

/** What was taken before on the pay screen. */
export type EarlierTender = {
  method: string;
  amount: number;
  approvalCode?: string;
  voucherCode?: string;
  memberId?: string;
  customerId?: GuestFields["customerId"];
};

/** The rest of a bill that is paid on a screen of its own. `total` is that rest. */
export type TenderParams = PayParams & { splits?: readonly EarlierTender[] };

/** A payment that has been booked. */
export type SuccessParams = WholeBill & {
  /** Of the whole sale, also when this was a share of it. */
  total?: number;
  /** As the payment screen calls it. */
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
  /** What was paid now, when that wasn't the whole. */
  splitPaid?: PaidShare;
  paidWith?: PaidInParts;
  /** The number of what the same guests have ordered since they began to pay. */
  nextNum?: string;
};

/** `ways`: what each method has paid of it, when there were several. */
type PaidShare = { amount: number; method?: string; ways?: PaidInParts };

/** What each method has paid of a sale, `splitPaid` aside; only there when it wasn't one for all of it. */
export type PaidInParts = readonly MoneyWay[];

/** By its stored name, since screens and paper have words of their own for it. */
export type MoneyWay = {
  method: string;
  amount: number;
  /** Whose deposit it goes back to. */
  member?: string;
  /** A voucher that stays used, since a dish is left: nobody gets money for it. */
  isKept?: true;
};

export type ReceiptParams = WholeBill & {
  no?: string;
  /** Where several of the merchant's orders have its number, the one that is meant. */
  orderId?: number;
  total?: number;
  items?: readonly CartLine[];
  discount?: number;
  method?: string;
  cashier?: string;
  cash?: number;
  change?: number;
  tip?: number;
  /** What was given back after the payment. With it, `paidWith` names what was paid at first. */
  refunds?: PaidInParts;
  /** What the total holds beside all that is known of it. */
  other?: number;
  /** The dishes of a sale that is void as a whole. */
  takenBack?: number;
  /** The instant of a sale that is printed again, in ms. */
  soldAt?: number;
  voucherCode?: string;
  approvalCode?: string;
  cardLast4?: string;
  bank?: string;
  terminal?: string;
  memberLine?: string;
  clientId?: string;
  splitPaid?: PaidShare;
  paidWith?: PaidInParts;
  unpaid?: boolean;
  voided?: boolean;
  voidLines?: readonly { name: string; qty: number; price: number }[];
  reason?: string;
  shopName?: string;
  shopAddr?: string;
  footer?: string;
  /** Prints once as soon as it opens. */
  autoPrint?: boolean;
  /** The payment that it follows. What the same guests have still to pay is offered here too. */
  success?: SuccessParams;
};

export type SplitBillParams = OrderFields & {
  items: readonly CartLine[];
  ongkirCut?: number;
  /** 0 counts: this bill has no packaging, whatever its mode. */
  packaging?: number;
  /** The discounts of the lines and the voucher's, for the payment. */
  discount?: number;
};

export type PromotionListParams = OrderFields & {
  /** Gets the chosen voucher, and back what it has handed over. */
  returnTo?: "Cashier" | "CartDetail";
  subtotal?: number;
  items?: readonly CartLine[];
};

/** A bill whose guest is looked up; all of it comes back with the member. */
export type MemberParams = PayParams & {
  /** Gets the member. Without it, a bill goes to its preview and a member alone to the cashier. */
  returnTo?: "Pay" | "BillPreview" | "Cashier";
  from?: "Pay" | "BillPreview";
  /** What the member has left after a top-up, and how much came in. */
  saldoBaru?: number;
  topupNominal?: number;
};

/** A member for a bill. */
export type MemberSnapshot = {
  memberId: string;
  nama: string;
  saldo: number;
  customerId: number;
  memberPoin: number;
};

/** Who pays in, beside the bill for which they were looked up. */
export type TopupDepositParams = MemberParams & { nama?: string; saldo?: number };

/** A sale of which dishes are voided. */
export type CancelParams = { orderId: string; table: string; cashier: string; total: number };

/** The table that guests or dishes leave. */
export type MoveParams = { from?: string };
