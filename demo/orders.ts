import { type JsonRecord, readText } from "../src/base/reading";
import { mapPayMethodToBe } from "../src/shop/sales/backendMethod";

export type DemoOrder = {
  id: number;
  branchId: string;
  /** Made by the guest on the merchant's site, or sold at a till. */
  source: "ONLINE" | "POS";
  orderNumber: string;
  /** What the till calls the sale; empty for an online order. */
  clientId: string;
  /** Where and by whom it was sold; empty for an online order. */
  terminalCode: string;
  userId: string;
  orderType: string;
  status: string;
  /** What it was when its payment completed it: the kitchen goes on from there. */
  statusWhenPaid?: string;
  tableNumber: string;
  customerName: string;
  items: DemoOrderItem[];
  total: number;
  createdAt: string;
  paymentStatus: "UNPAID" | "PAID" | "REFUNDED" | "VOIDED";
  payments: DemoPayment[];
  /** The drawer that was open where it was sold. */
  cashSessionId?: number;
  /** Since when its guests had been at their table. */
  seatedSince?: string;
  /** A till has tried to settle it. */
  isBilled?: boolean;
  /** Who has paid, by the key of `memberKeyOf`. */
  memberId?: string;
  /** The guests' voucher, and what it took off. */
  voucher?: { code: string; amount: number };
  /** What was given back, also of a void order, and which drawer was open there. */
  refunds: { amount: number; cash: number; cashSessionId?: number }[];
  /** Why it was cancelled, voided or refunded. */
  reason: string;
  /** Orders with dishes that are on this one's ticket. */
  movedTo: Set<DemoOrder>;
  /** The answers to accepted requests, by address and idempotency key. */
  answers: Map<string, unknown>;
};

/** A line that is none of the menu has a name and a price of the till's. */
export type DemoOrderItem = {
  menuId?: number;
  name: string;
  quantity: number;
  unitPrice: number;
  notes: string;
  /** The order on whose ticket the kitchen has it, when guests have taken it along from there. */
  cookedFor?: number;
};

/** A line's discount stands among its notes. */
export const lineDiscountOf = ({ notes }: DemoOrderItem) =>
  Number(/\bdisc-(\d+)$/.exec(notes)?.[1] ?? 0);

/** What the history calls a dish. Other tills take it back under the same id. */
export const dishIdOf = ({ menuId, name }: Pick<DemoOrderItem, "menuId" | "name">) =>
  String(menuId ?? name);

const UNKNOWN_DISH = "custom";

/** All ids under which tills take a dish back, as `readVoidId` gives them. */
export const voidIdsOf = (item: DemoOrderItem) =>
  item.menuId ? [dishIdOf(item)] : [dishIdOf(item), UNKNOWN_DISH];

/**
 * The till that sold a dish that isn't on the menu has an id of its own for it, which the merchant never hears. All these
 * ids count as one, and may mean any such dish of the sale.
 */
export const readVoidId = (id: string) => (id.startsWith("custom-") ? UNKNOWN_DISH : id);

export type DemoPayment = {
  method: string;
  amount: number;
  /** Of what was paid in several ways. */
  parts?: { method: string; amount: number }[];
  tip: number;
  paidAt: string;
  /** The part of a shared bill that it pays. */
  shareId?: string;
  /** Whose drawer it went into. */
  cashSessionId?: number;
  /** The picture that proves it. */
  proofUrl?: string;
};

type Changes = { saleChanges: JsonRecord[] };

/** What tills have told of a sale after it had been paid. */
export const changesOf = ({ id, orderNumber }: DemoOrder, { saleChanges }: Changes): JsonRecord[] =>
  saleChanges.filter(({ orderId, salesNum, no }) =>
    orderId ? orderId === id : readText(salesNum ?? no) === orderNumber,
  );

/** The till has corrected how a sale was paid, and with it what lies in its drawer. */
export function changePayment({ payments }: DemoOrder, method: unknown): void {
  const [payment, ...others] = payments;
  const name = mapPayMethodToBe(readText(method)) ?? readText(method);
  // Of what was paid in several ways, each keeps its own.
  if (payment && name && others.length === 0 && !payment.parts) payment.method = name;
}

/** What a till has sold is done with then. An online order still has to reach its guest. */
export function markPaid(order: DemoOrder): void {
  order.paymentStatus = "PAID";
  if (order.source === "ONLINE") return;
  order.statusWhenPaid = order.status;
  order.status = "COMPLETED";
}

/** How far the kitchen has got with an order. Guests who have paid still wait for it. */
export const stageOf = ({ status, statusWhenPaid = status }: DemoOrder) =>
  status === "COMPLETED" ? statusWhenPaid : status;

export function setStage(order: DemoOrder, stage: string): void {
  if (order.status === "COMPLETED") order.statusWhenPaid = stage;
  else order.status = stage;
}

export const nextOrderId = (orders: readonly DemoOrder[]) =>
  Math.max(1200, ...orders.map(({ id }) => id)) + 1;

export function createOrders(): DemoOrder[] {
  return [
    onlineOrder("B001", 1201, 3, {
      orderType: "TAKEAWAY",
      customerName: "Dewi Anggraini",
      items: [item("Es Kopi Susu", 2, 24000, "Gula sedikit"), item("Roti Bakar", 1, 28000)],
    }),
    onlineOrder("B001", 1202, 12, {
      orderType: "DINE_IN",
      status: "ACCEPTED",
      tableNumber: "A3",
      customerName: "Hendra Gunawan",
      items: [item("Nasi Goreng Kampung", 1, 45000), item("Es Teh", 2, 12000)],
    }),
    onlineOrder("B001", 1203, 25, {
      orderType: "DELIVERY",
      status: "IN_PROGRESS",
      customerName: "Maya Lestari",
      items: [item("Kopi Tubruk", 3, 18000)],
    }),
    onlineOrder("B004", 1204, 5, {
      orderType: "TAKEAWAY",
      customerName: "Olivia Chen",
      items: [item("Flat White", 2, 6), item("Banana Bread", 1, 8, "Toasted")],
    }),
    onlineOrder("B004", 1205, 18, {
      orderType: "DINE_IN",
      status: "READY",
      tableNumber: "4",
      customerName: "Jack Nolan",
      items: [item("Smashed Avocado", 1, 22), item("Long Black", 1, 5)],
    }),
  ];
}

function onlineOrder(
  branchId: string,
  id: number,
  minutesAgo: number,
  details: Partial<DemoOrder>,
): DemoOrder {
  const createdAt = new Date(Date.now() - minutesAgo * 60_000).toISOString();
  return newOrder({
    id,
    branchId,
    source: "ONLINE",
    orderNumber: `TO-${id}`,
    createdAt,
    ...details,
  });
}

function item(name: string, quantity: number, unitPrice: number, notes = ""): DemoOrderItem {
  return { name, quantity, unitPrice, notes };
}

export function newOrder(
  details: Pick<DemoOrder, "id" | "branchId" | "source" | "orderNumber"> & Partial<DemoOrder>,
): DemoOrder {
  const { items = [] } = details;
  return {
    clientId: "",
    terminalCode: "",
    userId: "",
    orderType: "",
    status: "PENDING",
    tableNumber: "",
    customerName: "",
    items,
    total: items.reduce((sum, { quantity, unitPrice }) => sum + quantity * unitPrice, 0),
    createdAt: new Date().toISOString(),
    paymentStatus: "UNPAID",
    payments: [],
    refunds: [],
    reason: "",
    movedTo: new Set(),
    answers: new Map(),
    ...details,
  };
}
