import { readText, readWhole } from "../../src/base/reading";
import {
  ALLOWED_BE_TRANSITIONS,
  isAllowedBeTransition,
} from "../../src/shop/sales/orderOperations";
import { giveBackToStock } from "../menu/catalogue";
import type { Merchant } from "../merchant";
import { checkOwnerPin, createOrderHandler, refuseIfClosed } from "../orderRequest";
import { type DemoOrder, kitchenStatusOf, setKitchenStatus } from "../orders";
import { findBranch } from "../pull";
import { netPaidOf, refundAmount, refundedOf, unvoidedDishesOf } from "../refunds";
import { ok, type Route, refuse } from "../route";
import { guestRoutes } from "./guests";
import { orderPaymentRoutes } from "./orderPayments";
import { saleRoute } from "./sales";

const routes: Route[] = [
  {
    method: "GET",
    path: "api/merchant/cancel-reasons",
    handle({ query, headers }, merchant) {
      const branch = findBranch(merchant, query.branchId, headers["x-terminal-code"]);
      return ok(branch?.cancelReasons ?? []);
    },
  },
  {
    method: "GET",
    path: "api/merchant/orders/active",
    handle({ query }, merchant) {
      const active = merchant.orders.filter(
        ({ status }) => status !== "COMPLETED" && status !== "CANCELLED",
      );
      const found = filterByBranch(active, query.branchId);
      return ok({ orders: found.map((order) => describeOrder(order, merchant)) });
    },
  },
  {
    method: "GET",
    path: "api/merchant/orders/pos/history",
    handle({ query }, merchant) {
      const entries = filterByBranch(merchant.orders, query.branchId)
        .filter(({ payments }) => payments.length > 0)
        .map((order) => describeOrder(order, merchant))
        .sort((a, b) => b.paidAt.localeCompare(a.paidAt));
      return ok({ entries: entries.slice(0, readWhole(query.limit) || 100) });
    },
  },
  {
    method: "PUT",
    path: "api/merchant/orders/{id}/status",
    handle: createOrderHandler((order, { status }) => {
      const target = readText(status);
      if (target === "CANCELLED" || !ALLOWED_BE_TRANSITIONS[target]) {
        return refuse(422, "INVALID_STATUS", "Status tidak dikenal.");
      }
      const kitchenStatus = kitchenStatusOf(order);
      const replayed = kitchenStatus === target;
      if (!replayed && !isAllowedBeTransition(kitchenStatus, target)) {
        return refuse(409, "INVALID_TRANSITION", `Order masih ${order.status}.`);
      }
      setKitchenStatus(order, target);
      return ok({ id: order.id, status: target, replayed });
    }),
  },
  {
    method: "POST",
    path: "api/merchant/orders/{id}/cancel",
    handle: createOrderHandler((order, { reason }, merchant) => {
      const refusal = refuseIfClosed(order);
      if (refusal) return refusal;
      if (order.paymentStatus === "PAID") {
        return refuse(409, "ORDER_ALREADY_PAID", "Order sudah dibayar.");
      }
      if (order.status === "COMPLETED") {
        return refuse(409, "ORDER_COMPLETED", "Order sudah selesai.");
      }
      Object.assign(order, { status: "CANCELLED", reason: readText(reason) });
      giveBackToStock(merchant.catalogue, { ...order, items: unvoidedDishesOf(order, merchant) });
      return ok({ id: order.id, status: order.status });
    }),
  },
  {
    method: "POST",
    path: "api/merchant/orders/{id}/void",
    handle: createOrderHandler((order, { reason, pin }, merchant, request) => {
      const isPaid = order.paymentStatus === "PAID";
      const refusal = refuseIfClosed(order) ?? (isPaid ? checkOwnerPin(pin, merchant) : undefined);
      if (refusal) return refusal;
      Object.assign(order, { status: "CANCELLED", reason: readText(reason) });
      if (isPaid) {
        refundAmount(order, netPaidOf(order), merchant, request);
        order.paymentStatus = "VOIDED";
      }
      giveBackToStock(merchant.catalogue, { ...order, items: unvoidedDishesOf(order, merchant) });
      return ok({ id: order.id, status: order.status, paymentStatus: order.paymentStatus });
    }),
  },
  {
    method: "POST",
    path: "api/merchant/orders/{id}/move-table",
    handle: createOrderHandler((order, { tableNumber }) => {
      if (!tableNumber) return refuse(422, "VALIDATION_ERROR", "Meja tujuan wajib diisi.");
      const refusal = refuseIfClosed(order);
      if (refusal) return refusal;
      order.tableNumber = readText(tableNumber);
      return ok({ id: order.id, tableNumber });
    }),
  },
  {
    method: "POST",
    path: "api/merchant/orders/{id}/send-receipt",
    handle: createOrderHandler((order, { email }) => {
      if (!email) return refuse(422, "VALIDATION_ERROR", "Alamat email wajib diisi.");
      return ok({ id: order.id, queued: true }, 202);
    }),
  },
];

export const orderRoutes = [saleRoute, ...orderPaymentRoutes, ...routes, ...guestRoutes].map(
  (route): Route => ({ ...route, signedIn: true }),
);

/** Returns the branch's orders. A device that isn't bound to a branch gets all orders. */
function filterByBranch(orders: DemoOrder[], branchId = ""): DemoOrder[] {
  return orders.filter((order) => !branchId || order.branchId === branchId);
}

/**
 * The order as tills get it, without refunded amounts and without dishes that were voided one by
 * one.
 */
function describeOrder(order: DemoOrder, merchant: Merchant) {
  const { id, orderNumber, orderType, status, paymentStatus, tableNumber, customerName } = order;
  const { createdAt, payments } = order;
  const total = order.total - refundedOf(order);
  return {
    id,
    orderNumber,
    orderType,
    status,
    paymentStatus,
    paymentMethod: payments.length > 1 ? "SPLIT" : (payments[0]?.method ?? ""),
    tableNumber,
    customerName,
    items: unvoidedDishesOf(order, merchant),
    subtotal: total,
    totalAmount: total,
    createdAt,
    paidAt: payments.at(-1)?.paidAt ?? "",
  };
}
