import { type JsonRecord, readText } from "../../base/reading";
import type { RowChange } from "./changedRows";
import type { OutboxItem } from "./outboxItem";

/**
 * All that can lie in the outbox. It is stored, and read again by later versions, so no name in here ever changes.
 * How each gets to the backend stands in `sync/push/pushItem.ts`.
 */
export type Payloads = {
  /** A sale, or a later change of one. */
  order: SalePayload | SaleShare | OrderChange;
  receipt: { email: string; no: string; orderId?: number; total: number; method: string };
  attendance: Clocking | PinChange;
  other:
    | RowNote
    | MerchantOpPayload
    | WorkforceOpPayload
    | MoveNote
    | ShiftNote
    | TableNote
    | VoucherUse
    | VoucherRelease
    | VoucherStep
    | DepositNote
    | TopUpNote
    | NewMember;
};

/** What names itself, by its `op` or its `kind`. */
type Named = Exclude<Payloads["order" | "other"], SalePayload | OrderChange | RowNote>;

/** Each by what it is called (`nameOf`). */
export type Entries = {
  sale: SalePayload;
  "order-change": OrderChange;
  receipt: Payloads["receipt"];
  attendance: Payloads["attendance"];
  row: RowNote;
} & { [Each in Extract<Named, { op: string }> as Each["op"]]: Each } & {
  [Each in Extract<Named, { kind: string }> as Each["kind"]]: Each;
};

export type EntryName = keyof Entries;

/** Earlier versions may have stored less than the type says. */
export type ItemOf<Name extends EntryName> = OutboxItem & { payload: Entries[Name] };

/** One of `EntryName`, or what an earlier version has called it. */
export function nameOf({ kind, payload }: Pick<OutboxItem, "kind" | "payload">): string {
  const op = readText(payload.op);
  if (kind === "order") {
    if (op === "group-payment") return op;
    return op || payload.action ? "order-change" : "sale";
  }
  if (kind !== "other") return kind;
  if (/^(ms|tr)_/.test(readText(payload.table))) return "row";
  return op || readText(payload.kind);
}

export function isOneOf<Name extends EntryName>(
  names: readonly Name[],
  item: OutboxItem,
): item is ItemOf<Name> {
  return names.some((name) => name === nameOf(item));
}

export const salesNumOf = ({ salesNum }: JsonRecord) => readText(salesNum).trim();

/** A sale that can be found again, by its number. */
export const isSale = (item: OutboxItem): item is ItemOf<"sale"> =>
  nameOf(item) === "sale" && salesNumOf(item.payload) !== "";

/**
 * Under these keys a sale and its settlement stand in the outbox, whoever queues them. The bare
 * client id is taken: the backend books the settlement under it.
 */
export const orderItemId = (clientId: string) => `order-${clientId}`;
export const settlementItemId = (salesNum: string) => `pos-settle-group-${salesNum}`;

/** A sale as the backend is told of it. Some fields go under two names, since its routes differ. */
export type SalePayload = {
  method: string;
  salesNum?: string;
  /** The number that people know the sale by; the push replaces both when the backend has it already. */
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

/** A later share of a sale that several guests pay. */
export type SaleShare = {
  op: "group-payment";
  salesNum: string;
  clientId?: string;
  client_id?: string;
  payments: (PayloadPayment & { customerId?: number })[];
  method: string;
  paidTotal: number;
  fullyPaid: boolean;
};

/** What has become of a sale, or of an online order that the backend knows by its number alone. */
export type OrderChange = OrderAction & { salesNum: string; client_id: string };

/** `orderId`: the merchant's id of the order, where others of his have its number too. */
export type OrderAction = { no: string; orderId?: number } & (
  | {
      action: "void";
      reason: string;
      /** The dishes, when it isn't the whole sale. */
      voidLines?: readonly { id: string; qty: number }[];
      approvedBy?: string;
      /** Never sent: nobody here knew the merchant's order, which is to be cancelled once his answer names it. */
      isOrderUnknown?: true;
    }
  | { action: "change-payment"; method: string }
  | { action: "qel-accept" | "qel-done" | "qel-reject"; status: string; reason?: string }
);

type Clocking = {
  type: "clock-in" | "clock-out";
  userId: string;
  user: string;
  branchId: string | null;
  terminalCode: string | null;
  at: string;
};

type PinChange = { type: "pin-change"; userId: string; at: string };

/** A row of the database has changed. */
export type RowNote = { table: string; rowId: string } & (
  | { op: RowChange }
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

/** What is done to an order that the merchant's backend knows. It never holds a PIN. */
export type MerchantOpPayload = {
  /** The backend's id of the order or, for `KR_OP_RESV_CANCEL`, of the reservation. */
  serverId: number | string;
  /** When it was queued, as ISO time. */
  at: string;
  salesNum?: string;
} & (
  | {
      op: typeof KR_OP_SETTLE;
      /** The backend's name of the method. */
      method: string;
      /** Of what was paid in several ways, the parts. */
      payments?: { method: string; amount: number }[];
      amountPaid: number;
      tipAmount?: number;
      voucherCode?: string;
      customerId?: number;
      cashSessionId?: number;
      proofUrl?: string;
      /** The payment is booked once under this key; without it, under the id of the outbox item. */
      clientId?: string;
      /** The sale was paid when it was made, before anything else that the backend hears of it. */
      isWithSale?: true;
    }
  | { op: typeof KR_OP_REFUND; reason?: string; amount?: number; ofVoid?: true }
  | {
      op: typeof KR_OP_CANCEL | typeof KR_OP_VOID;
      reason?: string;
      /** A sale was voided: what is refused is tried as `stepAfterRefusal` says. */
      ofVoid?: true;
      /** Only the backend's answer has named the order, and there may be none of that id. */
      isFromAnswer?: true;
      /** The number of an online order that was rejected, for its cashier to read. */
      awaitedNo?: string;
    }
  | { op: typeof KR_OP_RESV_CANCEL; reason?: string }
  | {
      op: typeof KR_OP_STATUS;
      target: string;
      note?: string;
      reason?: string;
      /** The number of an online order, whose cashier believes that the merchant knows of it. */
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

/** `CASH_DROP`: taken out of the drawer to be kept elsewhere. */
export type CashMoveType = "PAID_IN" | "PAID_OUT" | "CASH_DROP";

/**
 * Shifts and drawers. The shift tells which drawer is meant, and the user whose hours are: the backend books them
 * for whoever is signed in. Neither is sent.
 */
export type WorkforceOpPayload = { shiftId?: string } & (
  | { op: typeof W1_OP_CLOCK_IN | typeof W1_OP_CLOCK_OUT; userId?: string }
  | { op: typeof W1_OP_CASH_OPEN; openingCash: number; note?: string }
  | {
      op: typeof W1_OP_CASH_MOVE;
      type: CashMoveType;
      amount: number;
      reason: string;
      /** Without it, the movement goes to the session that is open when it is sent. */
      serverSessionId?: string;
    }
  | { op: typeof W1_OP_CASH_CLOSE; actualCash: number; note?: string }
  | { op: typeof W1_OP_CASH_APPROVE; serverSessionId: string; note: string }
  | { op: typeof W1_OP_EOD_CLOSE; date?: string }
);

/** Guests have changed tables, with some of their dishes or with all. */
type MoveNote = { at: string } & (
  | ({
      op: "move-items";
      fromSalesNum: string;
      toSalesNum: string;
      toTableNo: string;
      itemIds: string[];
      clientId: string;
      client_id: string;
    } & MovedOrders)
  | { op: "move-table"; from: string; to: string; total: number }
);

/** The ids of the moved lines are the till's own. By these the merchant finds the dishes that he may have cooked. */
export type MovedOrders = {
  /** The merchant's ids of the two orders, as far as they are known here. */
  fromOrderId?: number;
  toOrderId?: number;
  /**
   * `left` and `joined`: how many of the dish the two bills now have. So the merchant sees whether he was told of it in
   * its first place, in its new one, or in both.
   */
  moveLines: { id: string; name: string; qty: number; left: number; joined: number }[];
};

/** As the device has counted. It stays there. */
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

/** What was done on the map of tables and in the book of reservations. It stays on the device. */
export type TableNote = {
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

/** A sale has used a code. */
type VoucherUse = {
  op: "voucher-use";
  terminalId: string;
  voucherCode: string;
  orderClientId: string;
};

/** It is void: the code wasn't used after all. */
type VoucherRelease = {
  kind: "voucher-release";
  salesNum: string;
  code: string;
  orderClientId: string;
};

/** What happens to a voucher while the order is open. */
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

/** It stays on the device: the deposit's row brings the money. */
type DepositNote = {
  kind: "deposit-refund" | "deposit-withdraw";
  memberId: string;
  nominal: number;
};

export type TopUpNote = {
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
