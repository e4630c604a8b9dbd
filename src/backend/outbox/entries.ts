/**
 * Defines the entries of the outbox: the changes that the device queues for the backend.
 *
 * For a new entry, add its payload here. The compiler then asks how it is sent (`SENDERS` in
 * `sync/push/pushItem.ts`), and for its route. It can't check these lists, so decide for each
 * whether the new entry belongs on it:
 * - `SALE_ENTRY_NAMES` in `sendOrder.ts`: entries of one sale that must arrive in sequence
 * - `listSetValues` in `sendOrder.ts`: entries that must arrive in sequence because they set the
 *   same value, such as the statuses of one order
 * - `isRefundOrVoid` and `movesCash` in `cashSendOrder.ts`: entries that change the cash in a
 *   drawer
 * - `isForOtherStaff`: entries that can only be sent while a certain person is signed in
 * - `paidAmountOf` in `unsentItems.ts`: entries that report the payment of a sale
 * - `FIND_UNSENT_KEYS` in `pullGuard.ts`: entries with data that a pull must not overwrite
 * - `KITCHEN_ENTRY_NAMES` in `sync/push/pushWorkList.ts`: entries that are sent soon, and before
 *   others
 * - `describeOther` in `screens/sync/outboxView.ts`: how the sync screen describes the entry
 */

import { type JsonRecord, readText } from "../../base/reading";
import type { RowOperation } from "./changedRows";
import type { OutboxItem } from "./outboxItem";

/**
 * The payloads that items of the outbox can have, by the item's kind. They are stored and read
 * again by later versions of the app, so no name in here may ever change. `sync/push/pushItem.ts`
 * defines how each is sent.
 */
export type PayloadsByKind = {
  /**
   * A sale, a later payment of a shared bill, or a change of a sale or online order. More
   * operations on orders are in `MerchantOpPayload`.
   */
  order: SalePayload | SharedSalePayment | OrderChange;
  receipt: { email: string; no: string; orderId?: number; total: number; method: string };
  /** Notes about a clock-in, a clock-out or a new PIN. They are never sent. */
  attendance: ClockNote | PinChange;
  other:
    | RowChangeEntry
    | MerchantOpPayload
    | WorkforceOpPayload
    | MoveEntry
    | ShiftNote
    | TableChangeNote
    | VoucherUse
    | VoucherRelease
    | VoucherStep
    | DepositNote
    | TopUpEntry
    | NewMember;
};

/** The payloads whose field `op` or `kind` holds the entry's name, such as "move-items". */
type NamedPayload = Exclude<
  PayloadsByKind["order" | "other"],
  SalePayload | OrderChange | RowChangeEntry
>;

/** The payloads by the name that `entryNameOf` returns for their item. */
export type PayloadsByName = {
  sale: SalePayload;
  "order-change": OrderChange;
  receipt: PayloadsByKind["receipt"];
  attendance: PayloadsByKind["attendance"];
  row: RowChangeEntry;
} & { [Each in Extract<NamedPayload, { op: string }> as Each["op"]]: Each } & {
  [Each in Extract<NamedPayload, { kind: string }> as Each["kind"]]: Each;
};

export type EntryName = keyof PayloadsByName;

/**
 * An outbox item with this name, and with the payload that belongs to the name. In an item that an
 * earlier version stored, fields may be missing.
 */
export type ItemNamed<Name extends EntryName> = OutboxItem & { payload: PayloadsByName[Name] };

/** Returns the name of an item: one of `EntryName`, or a name that an earlier version used. */
export function entryNameOf({ kind, payload }: Pick<OutboxItem, "kind" | "payload">): string {
  const op = readText(payload.op);
  if (kind === "order") {
    if (op === "group-payment") return op;
    return op || payload.action ? "order-change" : "sale";
  }
  if (kind !== "other") return kind;
  if (/^(ms|tr)_/.test(readText(payload.table))) return "row";
  return op || readText(payload.kind);
}

export function hasEntryName<Name extends EntryName>(
  names: readonly Name[],
  item: OutboxItem,
): item is ItemNamed<Name> {
  return names.some((name) => name === entryNameOf(item));
}

export const salesNumOf = ({ salesNum }: JsonRecord) => readText(salesNum).trim();

/**
 * Whether the item reports a sale itself, and not a later change of it. False for a sale without a
 * number, because it can't be found in the database.
 */
export const isSale = (item: OutboxItem): item is ItemNamed<"sale"> =>
  entryNameOf(item) === "sale" && salesNumOf(item.payload) !== "";

/**
 * Returns the id of the outbox item that reports a sale. It isn't the client id alone, because the
 * backend gets the sale's payment under the client id.
 */
export const saleEntryId = (clientId: string) => `order-${clientId}`;
/** Returns the id of the outbox item for the payment of a sale. */
export const settlementEntryId = (salesNum: string) => `pos-settle-group-${salesNum}`;

/**
 * A queued sale. The push makes the backend's order from it. Some fields are in here twice, because
 * the backend's routes have different names for them.
 */
export type SalePayload = {
  method: string;
  salesNum?: string;
  /**
   * The number that staff and guests see. If another sale in the backend already has it, the push
   * sends a new number instead, both here and in `salesNum`.
   */
  displayNo?: string;
  clientId?: string;
  client_id?: string;
  total: number;
  subtotal: number;
  discountTotal: number;
  vatTotal?: number;
  serviceTotal?: number;
  tipAmount?: number;
  platformFee?: number;
  rounding?: number;
  grandTotal: number;
  items?: PayloadItem[];
  payments: PayloadPayment[];
  cash?: number;
  change?: number;
  voucherCode?: string;
  approvalCode?: string;
  approvedBy?: string;
  proofUrl?: string;
  customerId?: number;
  tableId?: string;
  mode?: string;
  salesMode?: string;
  ongkir?: number;
  ongkirCut?: number;
  customer?: string;
  ts: string;
};

export type PayloadItem = {
  menuId: string;
  name: string;
  qty: number;
  price: number;
  discount: number;
  modifiers: { name: string; price: number }[];
  note?: string;
};

export type PayloadPayment = {
  method: string;
  amount: number;
  approvalCode?: string;
  voucherCode?: string;
};

/** A later payment for a sale that several guests share. */
export type SharedSalePayment = {
  op: "group-payment";
  salesNum: string;
  clientId?: string;
  client_id?: string;
  payments: (PayloadPayment & { customerId?: number })[];
  method: string;
  paidTotal: number;
  fullyPaid: boolean;
};

/** A change of a sale, or of an online order that the backend can find only by its number. */
export type OrderChange = OrderAction & { salesNum: string; client_id: string };

/**
 * What happened to an order: a void, a new payment method, or the next status of an online order.
 * `orderId`: the backend's id of the order, needed if the merchant has other orders with the same
 * number.
 */
export type OrderAction = { no: string; orderId?: number } & (
  | {
      action: "void";
      reason: string;
      /** The voided dishes; missing if the whole sale was voided in one step. */
      voidLines?: readonly { id: string; qty: number }[];
      approvedBy?: string;
      /**
       * True if the void ends a sale that was sent before, but this device didn't have the
       * backend's id of its order. When the backend has accepted the void, the device looks for the
       * id again, to cancel the order. The field itself is never sent.
       */
      isOrderUnknown?: true;
    }
  | { action: "change-payment"; method: string }
  | { action: "qel-accept" | "qel-done" | "qel-reject"; status: string; reason?: string }
);

type ClockNote = {
  type: "clock-in" | "clock-out";
  userId: string;
  user: string;
  branchId: string | null;
  terminalCode: string | null;
  at: string;
};

type PinChange = { type: "pin-change"; userId: string; at: string };

/** A change of a database row, or of an expense's approval. */
export type RowChangeEntry = { table: string; rowId: string } & (
  | { op: RowOperation }
  | { op: "expense-approve"; approvedBy: string; approvedAt: string }
  | { op: "expense-unapprove"; revokedBy: string; revokedAt: string }
);

export const KR_OP_SETTLE = "pos-settle";
export const KR_OP_REFUND = "pos-refund";
export const KR_OP_CANCEL = "pos-cancel";
export const KR_OP_VOID = "pos-void";
export const KR_OP_STATUS = "pos-status";
export const KR_OP_RESV_CANCEL = "booking-server-cancel";
export const KR_OP_MOVE_TABLE = "move-table-kr";

/** An operation on an order or reservation that the backend has. It never holds a PIN. */
export type MerchantOpPayload = {
  /** The backend's id of the order or, for `KR_OP_RESV_CANCEL`, of the reservation. */
  serverId: number | string;
  /** When it was queued, as ISO time. */
  at: string;
  salesNum?: string;
} & (
  | {
      op: typeof KR_OP_SETTLE;
      /** The payment method, under the backend's name for it. */
      method: string;
      /** Each payment, if the guests used several methods. */
      payments?: { method: string; amount: number }[];
      amountPaid: number;
      tipAmount?: number;
      voucherCode?: string;
      customerId?: number;
      cashSessionId?: number;
      proofUrl?: string;
      /** The idempotency key of the payment. Without it, the id of the outbox item is used. */
      clientId?: string;
      /**
       * The payment belongs to the queued sale itself. It is sent right after the sale, before
       * later changes of the sale.
       */
      isWithSale?: true;
    }
  | { op: typeof KR_OP_REFUND; reason?: string; amount?: number; ofVoid?: true }
  | {
      op: typeof KR_OP_CANCEL | typeof KR_OP_VOID;
      reason?: string;
      /**
       * The operation belongs to a voided sale. If the backend refuses it, `nextOpAfterRefusal`
       * says what is tried next.
       */
      ofVoid?: true;
      /**
       * The order's id comes from the backend's answer to the void. The backend may have no order
       * with that id.
       */
      isFromAnswer?: true;
      /**
       * The number of an online order that the cashier has rejected. The cashier sees it in a
       * message if the rejection fails.
       */
      awaitedNo?: string;
    }
  | { op: typeof KR_OP_RESV_CANCEL; reason?: string }
  | {
      op: typeof KR_OP_STATUS;
      target: string;
      note?: string;
      reason?: string;
      /**
       * The number of an online order. The cashier sees it in a message if the backend refuses the
       * new status and the order is no longer active.
       */
      awaitedNo?: string;
    }
  | { op: typeof KR_OP_MOVE_TABLE; to: string }
);

export const W1_OP_CLOCK_IN = "be-clock-in";
export const W1_OP_CLOCK_OUT = "be-clock-out";
export const W1_OP_CASH_OPEN = "be-cash-open";
export const W1_OP_CASH_MOVE = "be-cash-move";
export const W1_OP_CASH_CLOSE = "be-cash-close";
export const W1_OP_CASH_APPROVE = "be-cash-approve";
export const W1_OP_EOD_CLOSE = "be-eod-close";

/** `CASH_DROP`: cash is taken out of the drawer and kept elsewhere. */
export type CashMoveType = "PAID_IN" | "PAID_OUT" | "CASH_DROP";

/**
 * A change of a shift, of working hours or of a cash drawer. `shiftId`: the shift to which the
 * drawer belongs. `userId`: whose working hours they are. Neither is ever sent: the backend books
 * working hours for the signed-in user.
 */
export type WorkforceOpPayload = { shiftId?: string } & (
  | { op: typeof W1_OP_CLOCK_IN | typeof W1_OP_CLOCK_OUT; userId?: string }
  | { op: typeof W1_OP_CASH_OPEN; openingCash: number; note?: string }
  | {
      op: typeof W1_OP_CASH_MOVE;
      type: CashMoveType;
      amount: number;
      reason: string;
      /**
       * The backend's id of the cash session. Without it, the movement is booked into the session
       * of its shift. If no shift is given either, it is booked into the session that is open when
       * it is sent.
       */
      serverSessionId?: string;
    }
  | { op: typeof W1_OP_CASH_CLOSE; actualCash: number; note?: string }
  | { op: typeof W1_OP_CASH_APPROVE; serverSessionId: string; note: string }
  | { op: typeof W1_OP_EOD_CLOSE; date?: string }
);

/**
 * Dishes were moved to another table: dishes of one sale (`move-items`), or all orders of a table
 * (`move-table`).
 */
type MoveEntry = { at: string } & (
  | ({
      op: "move-items";
      fromSalesNum: string;
      toSalesNum: string;
      toTableNo: string;
      itemIds: string[];
      clientId: string;
      client_id: string;
    } & MovedDishes)
  | { op: "move-table"; from: string; to: string; total: number }
);

/**
 * Which dishes have moved between two orders, in a form that the backend understands. The ids in
 * `itemIds` aren't enough, because only the till knows them.
 */
export type MovedDishes = {
  /** The backend's ids of the two orders, if this device has them. */
  fromOrderId?: number;
  toOrderId?: number;
  /**
   * The moved dishes. `left`: how many of the dish the old order still has. `joined`: how many the
   * new order has now. With these numbers the backend can correct both orders, whatever it knew
   * about them before.
   */
  moveLines: { id: string; name: string; qty: number; left: number; joined: number }[];
};

/**
 * A note about the opening or closing of a shift, with the cash that was counted. The note is never
 * sent: the backend gets the opening and the count of the drawer in other ways.
 */
type ShiftNote = { shiftId: string; note: string | null; at: string } & (
  | { op: "shift-open"; openedBy: string | null; cashInDrawer: number }
  | {
      op: "shift-close";
      closedBy: string;
      cashExpected: number;
      cashCounted: number;
      diff: number;
    }
);

/**
 * A note about a change of a table or a booking. The note is never sent: what the backend needs is
 * reported in other ways.
 */
export type TableChangeNote = {
  op:
    | "table-occupy"
    | "table-clear"
    | "merge-table"
    | "order-hold-toggle"
    | "table-add"
    | "table-delete"
    | "booking-create"
    | "booking-update"
    | "booking-cancel";
  at: string;
};

/** A sale has used a voucher. */
type VoucherUse = {
  op: "voucher-use";
  terminalId: string;
  voucherCode: string;
  orderClientId: string;
};

/** The sale was voided, so its voucher can be used again. */
type VoucherRelease = {
  kind: "voucher-release";
  salesNum: string;
  code: string;
  orderClientId: string;
};

/** A voucher was locked, released, used up or checked before any sale used it. */
type VoucherStep = {
  kind: `voucher-${"lock" | "unlock" | "burn" | "validate"}`;
  id: string;
  kode: string;
  code?: string;
  salesNum?: string;
  grandTotal?: number;
  client_id: string;
  clientId: string;
};

/**
 * A member has paid with their deposit (`deposit-withdraw`), or got such a payment back
 * (`deposit-refund`). The note is never sent: the backend gets the amount with the changed row of
 * the deposit.
 */
type DepositNote = {
  kind: "deposit-refund" | "deposit-withdraw";
  memberId: string;
  nominal: number;
};

/**
 * A member's top-up. The amount and the payment method are in here twice, because the backend's
 * routes have different names for them.
 */
export type TopUpEntry = {
  kind: "deposit-topup";
  memberId: string;
  nominal: number;
  method: string;
  amount: number;
  paymentMethod: string;
  note?: string;
  clientId: string;
};

type NewMember = {
  kind: "member-register";
  memberId: string;
  name: string;
  phone: string;
  email?: string;
};
