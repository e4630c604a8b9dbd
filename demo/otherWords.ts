/**
 * Answers about money in other words than the demo backend's usual ones. Merchants' backends differ
 * in their words for a refund, in the names of their fields, and in what they leave out. Tests of
 * refunds run with both kinds of answers. `DEMO_WORDS=other npm start` shows the app with these.
 */

import { isRecord, type JsonRecord, readList, readRecord } from "../src/base/reading";
import type { Reply } from "./http";
import type { Merchant } from "./merchant";
import type { DemoOrder } from "./orders";
import { runRoute } from "./received";
import { refundedOf } from "./refunds";
import { type Route, type RouteRequest, refuse, wrapAnswer } from "./route";

/** A test can change `isOther` at any time. It counts from the next request on. */
export const wording = { isOther: process.env.DEMO_WORDS === "other" };

const MONEY_ROUTES =
  /^(api\/merchant\/(orders|cash-registers)|main\/get-sales|order\/view|member-deposit)/;

const OTHER_NAMES: Readonly<Record<string, string>> = {
  orderNumber: "order_number",
  orderType: "order_type",
  paymentStatus: "payment_status",
  tableNumber: "table_number",
  totalAmount: "total_amount",
  createdAt: "created_at",
  paidAt: "paid_at",
  pendingManagerReview: "pending_review",
  expectedCash: "expected_cash",
  actualCash: "actual_cash",
  saldo: "balance",
};

const OTHER_METHODS: Readonly<Record<string, string>> = {
  CASH_ON_COUNTER: "CASH",
  CARD_ON_COUNTER: "CARD",
};

/** Runs a route as `runRoute` does, and returns the answer in other words. */
export function answerInOtherWords(merchant: Merchant, route: Route, request: RouteRequest): Reply {
  const order = merchant.orders.find(({ id }) => String(id) === request.params.id);
  // This backend only refunds paid orders, and never voids them.
  const mustRefund = route.path.endsWith("/{id}/void") && order?.paymentStatus === "PAID";
  const answer = mustRefund
    ? refuse(422, "PAYMENT_CAPTURED", "Pembayaran harus dikembalikan.")
    : runRoute(merchant, route, request);
  if (!MONEY_ROUTES.test(route.path)) return wrapAnswer(answer);
  const { status } = answer;
  if ("error" in answer) {
    const { error: code, ...details } = answer;
    return { status, body: { error: { code, ...details } } };
  }
  return { status, body: { data: describe(answer.data, merchant) } };
}

function describe(data: unknown, merchant: Merchant): unknown {
  const { entries, orders, items, ...page } = readRecord(data);
  const list = entries ?? orders;
  if (list) return reword(readList(list).map((each) => describeOrder(readRecord(each), merchant)));
  if (!("pageCount" in page)) return reword(data);
  const sales = readList(items).map((each) => describeSale(readRecord(each), merchant));
  return { ...page, items: reword(sales) };
}

/**
 * A refunded order is still called completed, and a refund of some dishes has a word of its own.
 */
function describeOrder(order: JsonRecord, { orders }: Merchant): JsonRecord {
  const { paymentStatus } = order;
  const sold = orders.find(({ id }) => id === order.id);
  if (!sold || refundedOf(sold) === 0) return order;
  return paymentStatus === "PAID"
    ? { ...order, paymentStatus: "PARTIALLY_REFUNDED" }
    : { ...order, paymentStatus: "REFUNDED", status: "COMPLETED" };
}

/**
 * The list of sales has no status. So a sale that was refunded as a whole looks like a paid one.
 */
function describeSale(
  { status, client_id, ...sale }: JsonRecord,
  { orders, books }: Merchant,
): JsonRecord {
  const isSame = ({ orderNumber }: DemoOrder) => orderNumber === sale.salesNum;
  const total = status && (orders.find(isSame) ?? books.sales.find(isSame))?.total;
  return total ? { ...sale, grandTotal: total, paidAmount: total } : sale;
}

/** Replaces the names of fields and payment methods, and writes numbers as texts. */
function reword(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(reword);
  if (isRecord(value)) {
    const fields = Object.entries(value);
    return Object.fromEntries(
      fields.map(([name, each]) => [OTHER_NAMES[name] ?? name, reword(each)]),
    );
  }
  if (typeof value === "number") return String(value);
  return typeof value === "string" ? (OTHER_METHODS[value] ?? value) : value;
}
