import { type JsonRecord, readList, readRecord, readText, readWhole } from "../../src/base/reading";
import { findOpenCashSession } from "../cashRegister";
import { findMenuItem, priceOf, takeFromStock } from "../menu/catalogue";
import { mergeWithPlaceholder } from "../movedDishes";
import { findStoredAnswer, storeAnswer } from "../orderRequest";
import {
  type DemoOrder,
  type DemoOrderItem,
  newOrder,
  nextOrderId,
  reportedChangesOf,
} from "../orders";
import { calculateBillTotals } from "../priceSettings";
import { ok, type Route, refuse } from "../route";
import { findBranchTerminal } from "../terminals";

/**
 * Matches a version 7 UUID. The first two groups are the time at which it was made, in
 * milliseconds.
 */
const UUID_WITH_TIME = /([\da-f]{8})-([\da-f]{4})-7[\da-f]{3}-[\da-f]{4}-[\da-f]{12}/;

const ORDER_TYPES = ["DINE_IN", "TAKEAWAY", "IN_STORE_ORDER", "IN_STORE_SERVICE"];

/** The route with which tills report their sales. Each sale is stored once. */
export const saleRoute: Route = {
  method: "POST",
  path: "api/merchant/orders/pos",
  handle(request, merchant) {
    const { branches, orders, books, catalogue, floor, cashRegister } = merchant;
    const body = readRecord(request.body);
    const earlier = orders.map((order) => findStoredAnswer(order, request)).find(Boolean);
    if (earlier) return earlier;

    const branchId = readText(request.headers["x-branch-id"] ?? body.branchId);
    const orderType = readText(body.orderType);
    const items = readList(body.items).map((each) => {
      const line = readItem(readRecord(each));
      // The dish may be off the menu by now. It was sold all the same.
      const item = findMenuItem(catalogue, branchId, line.menuId);
      return item ? { ...line, name: item.name, unitPrice: priceOf(item) } : line;
    });
    const branch = branches.find(({ id }) => id === branchId);
    if (!branch || !ORDER_TYPES.includes(orderType)) {
      return refuse(422, "VALIDATION_ERROR", "Cabang atau jenis order tidak dikenal.");
    }
    if (!items.length || items.some(({ menuId, name }) => !menuId && !name)) {
      return refuse(422, "VALIDATION_ERROR", "Order butuh item yang valid.");
    }
    const clientId = readText(body.clientId);
    const existing = clientId && orders.find((order) => order.clientId === clientId);
    if (existing) {
      const refusal = refuse(409, "ORDER_ALREADY_EXISTS", "Order sudah ada.");
      return { ...refusal, existingOrderId: existing.id };
    }
    const id = nextOrderId(orders);
    const orderNumber = readText(body.displayNo) || `POS-${id}`;
    const hasSameNumber = (order: DemoOrder) =>
      order.branchId === branchId && order.orderNumber === orderNumber;
    if (orders.some(hasSameNumber) || books.sales.some(hasSameNumber)) {
      return refuse(409, "SALE_DISPLAY_CONFLICT", "Nomor struk dipakai terminal lain.");
    }

    const worth = items.reduce((sum, { quantity, unitPrice }) => sum + quantity * unitPrice, 0);
    const terminalCode = readText(request.headers["x-terminal-code"] ?? body.terminalCode);
    const terminalId = findBranchTerminal(merchant, terminalCode)?.terminal.id ?? "";
    const tableNumber = readText(body.tableNumber);
    const table = floor.tables.find(
      (each) => each.branchId === branchId && each.tableNumber === tableNumber,
    );
    const sold = newOrder({
      id,
      branchId,
      source: "POS",
      orderNumber,
      clientId,
      terminalCode,
      userId: request.session?.userId ?? "",
      orderType,
      tableNumber,
      customerName: readText(readRecord(body.customer).name),
      items,
      // This total counts until a till reports the payment of the whole bill. Then the till's total
      // replaces it.
      total: calculateBillTotals(worth, branch).total,
      createdAt: saleTimeOf(clientId),
      cashSessionId: findOpenCashSession(cashRegister, terminalId)?.id,
      seatedSince: table?.statusSince ?? undefined,
    });
    // The till reports the sale without dishes that it has voided already. So earlier reports of
    // those voids are deleted, or they would count twice.
    const earlierChanges = reportedChangesOf(sold, merchant);
    merchant.saleChanges = merchant.saleChanges.filter(
      (change) => !earlierChanges.includes(change),
    );
    const order = mergeWithPlaceholder(sold, merchant);
    orders.push(order);
    takeFromStock(catalogue, order);
    return storeAnswer(order, request, ok({ id, orderNumber, status: order.status }, 201));
  },
};

/**
 * When the sale was made. The till's id for the sale contains this time, because a till without a
 * network reports its sales later. Returns the present time if the id contains none.
 */
function saleTimeOf(clientId: string): string {
  const [, high, low] = UUID_WITH_TIME.exec(clientId) ?? [];
  const time = Number.parseInt(`${high}${low}`, 16);
  // The till's clock may be fast, so the time is at most the present one.
  return new Date(Math.min(time || Date.now(), Date.now())).toISOString();
}

function readItem({ menuId, customName, customPrice, quantity, notes }: JsonRecord): DemoOrderItem {
  return {
    ...(menuId ? { menuId: readWhole(menuId) } : {}),
    name: readText(customName),
    quantity: Math.max(1, readWhole(quantity)),
    unitPrice: readWhole(customPrice),
    notes: readText(notes),
  };
}
