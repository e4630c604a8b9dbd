import { type JsonRecord, readText } from "../src/base/reading";
import { mapPayMethodToBe } from "../src/shop/sales/backendMethod";

export type DemoOrder = {
  id: number;
  branchId: string;
  /** "ONLINE": a guest placed it on the merchant's site. "POS": a till sold it. */
  source: "ONLINE" | "POS";
  orderNumber: string;
  /** The till's id for the sale; empty for an online order. */
  clientId: string;
  /** The till that sold it. Empty for an online order, as is `userId`. */
  terminalCode: string;
  userId: string;
  orderType: string;
  status: string;
  /**
   * The status in the kitchen of an order that a till has sold, once the order is paid: the payment
   * sets `status` to "COMPLETED". Undefined for online orders.
   */
  statusWhenPaid?: string;
  tableNumber: string;
  customerName: string;
  items: DemoOrderItem[];
  total: number;
  createdAt: string;
  paymentStatus: "UNPAID" | "PAID" | "REFUNDED" | "VOIDED";
  payments: DemoPayment[];
  /** The cash session that was open at the till when the backend got the order. */
  cashSessionId?: number;
  /**
   * The `statusSince` of the order's table when the backend got the order. If the table has another
   * one now, the order's guests are assumed to have left.
   */
  seatedSince?: string;
  /**
   * True once a till has reported the payment of the whole order, even if it was refused because a
   * manager's PIN was missing or wrong.
   */
  isBilled?: boolean;
  /** The member who has paid, by the id that `localMemberKeyOf` returns. */
  memberId?: string;
  /** The voucher that was used, and what it has taken off the price of the dishes. */
  voucher?: { code: string; amount: number };
  /**
   * All refunds. `cash`: the part that was paid out in cash. `cashSessionId`: the cash session of
   * the drawer from which it was paid out.
   */
  refunds: { amount: number; cash: number; cashSessionId?: number }[];
  /**
   * Why it was cancelled, voided or refunded. Voids in the merchant's `saleChanges` have a reason
   * of their own.
   */
  reason: string;
  /**
   * Orders to which dishes on this order's kitchen ticket were moved. An order stays in this list
   * even if its dishes were moved on.
   */
  movedTo: Set<DemoOrder>;
  /** The answers to accepted requests, by address and idempotency key. */
  answers: Map<string, unknown>;
};

/**
 * A line of an order. A dish that isn't on the menu has no `menuId`: its name and price were typed
 * at the till. The lines of the example online orders have none either.
 */
export type DemoOrderItem = {
  menuId?: number;
  name: string;
  quantity: number;
  unitPrice: number;
  notes: string;
  /**
   * The id of the order whose kitchen ticket has the dish, if guests have moved it from that order.
   */
  cookedFor?: number;
};

/**
 * The line's discount. For a dish on the menu, tills send it at the end of the notes: "disc-5000".
 * For any other dish, they send a price that is already reduced.
 */
export const lineDiscountOf = ({ notes }: DemoOrderItem) =>
  Number(/\bdisc-(\d+)$/.exec(notes)?.[1] ?? 0);

/**
 * The dish's id in the sales history, under which other tills void it. A dish that isn't on the
 * menu has its name as id.
 */
export const dishIdOf = ({ menuId, name }: Pick<DemoOrderItem, "menuId" | "name">) =>
  String(menuId ?? name);

const CUSTOM_DISH_ID = "custom";

/** All ids under which tills can void the dish, as `toDishIdForVoid` returns them. */
export const dishIdsForVoid = (item: DemoOrderItem) =>
  item.menuId ? [dishIdOf(item)] : [dishIdOf(item), CUSTOM_DISH_ID];

/**
 * Reads a voided dish's id. For a dish that isn't on the menu, the till that sold it has an id of
 * its own ("custom-1"), which isn't reported with the sale. All such ids become "custom", which
 * stands for any dish of the sale that isn't on the menu.
 */
export const toDishIdForVoid = (id: string) => (id.startsWith("custom-") ? CUSTOM_DISH_ID : id);

export type DemoPayment = {
  method: string;
  amount: number;
  /** The amount for each method, if the bill was paid in several ways. */
  parts?: { method: string; amount: number }[];
  tip: number;
  paidAt: string;
  /**
   * The id of the share that it pays, if the till reports each share of a split bill separately.
   */
  shareId?: string;
  /**
   * The till's cash session at the time of the payment. Its drawer got the part that was paid in
   * cash.
   */
  cashSessionId?: number;
  /** The address of a photo that proves the payment. */
  proofUrl?: string;
};

type SaleChanges = { saleChanges: JsonRecord[] };

/**
 * The changes of this order that tills have sent to "order/finish", such as voids and corrected
 * payments.
 */
export const reportedChangesOf = (
  { id, orderNumber }: DemoOrder,
  { saleChanges }: SaleChanges,
): JsonRecord[] =>
  saleChanges.filter(({ orderId, salesNum, no }) =>
    orderId ? orderId === id : readText(salesNum ?? no) === orderNumber,
  );

/**
 * Corrects the payment method of an order with a single payment. This also changes how much cash
 * its drawer should hold.
 */
export function changePayment({ payments }: DemoOrder, method: unknown): void {
  const [payment, ...others] = payments;
  const name = mapPayMethodToBe(readText(method)) ?? readText(method);
  // If there were several payments, or one in several ways, each keeps its method.
  if (payment && name && others.length === 0 && !payment.parts) payment.method = name;
}

/**
 * Marks an order as paid. This completes a till's order; an online order must still reach its
 * guest.
 */
export function markPaid(order: DemoOrder): void {
  order.paymentStatus = "PAID";
  if (order.source === "ONLINE") return;
  order.statusWhenPaid = order.status;
  order.status = "COMPLETED";
}

/**
 * The order's status in the kitchen. A paid order counts as completed, but its dishes may still be
 * in preparation.
 */
export const kitchenStatusOf = ({ status, statusWhenPaid = status }: DemoOrder) =>
  status === "COMPLETED" ? statusWhenPaid : status;

export function setKitchenStatus(order: DemoOrder, kitchenStatus: string): void {
  if (order.status === "COMPLETED") order.statusWhenPaid = kitchenStatus;
  else order.status = kitchenStatus;
}

export const nextOrderId = (orders: readonly DemoOrder[]) =>
  Math.max(1200, ...orders.map(({ id }) => id)) + 1;

export function createOrders(): DemoOrder[] {
  return [
    createOnlineOrder("B001", 1201, 3, {
      orderType: "TAKEAWAY",
      customerName: "Dewi Anggraini",
      items: [
        newOrderItem("Es Kopi Susu", 2, 24000, "Gula sedikit"),
        newOrderItem("Roti Bakar", 1, 28000),
      ],
    }),
    createOnlineOrder("B001", 1202, 12, {
      orderType: "DINE_IN",
      status: "ACCEPTED",
      tableNumber: "A3",
      customerName: "Hendra Gunawan",
      items: [newOrderItem("Nasi Goreng Kampung", 1, 45000), newOrderItem("Es Teh", 2, 12000)],
    }),
    createOnlineOrder("B001", 1203, 25, {
      orderType: "DELIVERY",
      status: "IN_PROGRESS",
      customerName: "Maya Lestari",
      items: [newOrderItem("Kopi Tubruk", 3, 18000)],
    }),
    createOnlineOrder("B004", 1204, 5, {
      orderType: "TAKEAWAY",
      customerName: "Olivia Chen",
      items: [newOrderItem("Flat White", 2, 6), newOrderItem("Banana Bread", 1, 8, "Toasted")],
    }),
    createOnlineOrder("B004", 1205, 18, {
      orderType: "DINE_IN",
      status: "READY",
      tableNumber: "4",
      customerName: "Jack Nolan",
      items: [newOrderItem("Smashed Avocado", 1, 22), newOrderItem("Long Black", 1, 5)],
    }),
  ];
}

function createOnlineOrder(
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

function newOrderItem(
  name: string,
  quantity: number,
  unitPrice: number,
  notes = "",
): DemoOrderItem {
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
