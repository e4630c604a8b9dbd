/*
 * Applies the reports of tills to orders, expenses and shifts, and answers their questions about
 * sales. Reports go through `createReportRoute`, which reads the body as a record, runs the
 * handler and stamps the answer with `syncDate`. Lookups differ only in how they match an order
 * and end in `answerWithSale`, which turns the order into the older format. The exception is a
 * QRIS check, which counts requests in `qrisChecks` and reads no order.
 */
import { type JsonRecord, readList, readRecord, readText, readWhole } from "../../src/base/reading";
import { expenseIdAndKindOf } from "../../src/shop/expenses/expenseIdAndKind";
import { type DemoShift, findOpenCashSession } from "../cashRegister";
import { bookExpense, updateExpenseApproval } from "../expenses";
import type { Merchant } from "../merchant";
import { moveOrderDishes } from "../movedDishes";
import { changePayment, type DemoOrder } from "../orders";
import { refundDishes, refundVoidedSale, unvoidedDishesOf } from "../refunds";
import { type Answer, ok, type Route, type RouteRequest, refuse } from "../route";
import { findBranchTerminal } from "../terminals";
import { toOlderSaleFormat } from "./history";

/**
 * The older routes with which tills report changes and look up sales. Some reports also change the
 * merchant's records.
 */
export const tillRoutes: Route[] = [
  createReportRoute("order/finish", (body, merchant, request) => {
    const { orders, books, saleChanges } = merchant;
    const number = readText(body.salesNum ?? body.no);
    // A till that got no answer reports the same change again.
    const isKnown = saleChanges.some(({ client_id }) => client_id && client_id === body.client_id);
    // With an order ID, the sales number isn't compared at all; the number decides only for
    // reports without an ID.
    const isMatch = ({ id, orderNumber }: DemoOrder) =>
      body.orderId ? id === body.orderId : orderNumber === number;
    const order = orders.find(isMatch);
    // A sale of the example history. Tills send its number, but no id.
    const pastSale = order
      ? undefined
      : books.sales.find(({ orderNumber }) => orderNumber === number);
    const sold = order ?? pastSale;
    if (body.action && !isKnown) {
      // Taken before the report is stored, so that `refundDishes` gets the dishes as they stood
      // before this void.
      const before = sold ? unvoidedDishesOf(sold, merchant) : [];
      // Stored even when no sale matches, so that a repeat with the same `client_id` is
      // recognised.
      saleChanges.push(body);
      if (sold && body.action === "change-payment") changePayment(sold, body.method);
      if (body.action === "void") {
        // A past sale without `voidLines` is refunded as a whole. A current order, or a past sale
        // with lines, is refunded by its dishes, using the list from before the void.
        if (pastSale && !body.voidLines) refundVoidedSale(pastSale, merchant, request);
        else if (sold) refundDishes(sold, before, merchant, request);
      }
    }
    // `serverId` is null for a past sale and for an unknown number; the report is still accepted.
    return { salesNum: number, serverId: order ? String(order.id) : null, receivedAt: now() };
  }),
  createReportRoute("order/split-bill", ({ parentSalesNum, bills }) => ({
    parentSalesNum,
    bills: readList(bills).map((bill) => readText(readRecord(bill).salesNum)),
  })),
  createReportRoute("order/move-items", (body, merchant) => {
    moveOrderDishes(body, merchant);
    const { fromSalesNum, toTableNo, itemIds } = body;
    // `moved` is the length of the list in the request, not a result of `moveOrderDishes`.
    return { fromSalesNum, toTableNo, moved: readList(itemIds).length };
  }),
  createReportRoute("order/move-table", ({ from, to, branchId }, { expected }) => {
    // Changes only the placeholders. Tills report the new table of each known order in a request of
    // its own.
    const isAtTable = (order: DemoOrder) =>
      order.branchId === branchId && order.tableNumber === from;
    // `filter` finishes before the first order is changed, so the new table number can't affect
    // which orders match.
    for (const order of expected.filter(isAtTable)) order.tableNumber = readText(to);
    return { from, to };
  }),
  createReportRoute("posv1/order/pos-error-log", (_body, { received }) => ({
    ok: true,
    logId: `LOG-${received.length + 1}`,
  })),
  createReportRoute("sales/receipt-email", ({ salesNum, email }) => ({
    salesNum,
    email,
    queued: true,
  })),
  createReportRoute("v1/push/branch-expenses", (body, merchant, { headers }) => {
    const { floor, cashRegister } = merchant;
    // The row ID holds both the client's expense ID and the kind. The same client ID is used for
    // the approval and for the booking.
    const client = expenseIdAndKindOf(readText(body.rowId));
    // Must come before the check of the amount, because a notice without an amount can still carry
    // an approval.
    updateExpenseApproval(floor, client.clientExpenseId, body);
    // A till also sends short notices of an expense, without its amount.
    if (!body.amount) return {};
    const terminalCode = readText(headers["x-terminal-code"] ?? body.terminalCode);
    // An unknown terminal code doesn't refuse the expense: it is booked with an empty terminal ID.
    const terminalId = findBranchTerminal(merchant, terminalCode)?.terminal.id ?? "";
    const { expense } = bookExpense(floor, {
      ...client,
      terminalId,
      cashSessionId: findOpenCashSession(cashRegister, terminalId)?.id,
      account: readText(body.coaName),
      amount: readWhole(body.amount),
      note: readText(body.note),
      occurredAt: readText(body.date),
      photoUrl: readText(body.photoUrl),
    });
    // `isKnown` isn't read here, so a repeated expense is answered with an ID like a new one,
    // without a 409.
    return { expenseId: String(expense.id) };
  }),
  createReportRoute("v1/push/shift", ({ op, userId, terminalId, startCash, endCash }, merchant) => {
    const { shifts } = merchant.cashRegister;
    const open = shifts.findLast((shift) => shift.userId === userId && !shift.clockOut);
    // The closing lines below are reached only when the user has an open shift and the report
    // isn't `shift-open`.
    if (op === "shift-open" || !open) {
      const shift: DemoShift = {
        id: 301 + shifts.length,
        userId: readText(userId),
        terminalId: findBranchTerminal(merchant, readText(terminalId))?.terminal.id ?? "",
        clockIn: now(),
      };
      shifts.push(shift);
      // Sends back the terminal as the till named it, while the stored shift keeps the ID that was
      // found for it.
      return { shiftId: String(shift.id), userId, terminalId, startCash, clockIn: shift.clockIn };
    }
    open.clockOut = now();
    return { shiftId: String(open.id), userId, terminalId, endCash, clockOut: open.clockOut };
  }),
  {
    method: "POST",
    path: "order/view",
    handle({ body }, merchant) {
      const lookup = readRecord(body);
      // One path serves two questions: a body with `refCode` asks about a QRIS payment, any other
      // asks for a sale by its number.
      if (lookup.refCode) return checkQris(lookup, merchant);
      return answerWithSale(merchant, ({ orderNumber }) => orderNumber === lookup.salesNum);
    },
  },
  createSaleLookupRoute(
    "posv1/order/view-by-qr",
    ({ qrCode }) =>
      ({ orderNumber }) =>
        orderNumber === qrCode,
  ),
  createSaleLookupRoute(
    "posv1/order/view-quick-service",
    ({ queueNumber }) =>
      ({ orderNumber }) =>
        orderNumber.split("-").includes(readText(queueNumber)),
  ),
];

const now = () => new Date().toISOString();

function createReportRoute(
  path: string,
  handle: (body: JsonRecord, merchant: Merchant, request: RouteRequest) => JsonRecord,
): Route {
  return {
    method: "POST",
    path,
    once: true,
    handle: (request, merchant) => {
      const answer = handle(readRecord(request.body), merchant, request);
      // `syncDate` comes after the spread, so it replaces a field of that name from the handler.
      return ok({ ...answer, syncDate: now() });
    },
  };
}

/**
 * `isMatch` works in two steps: it takes the body once and returns the test that is run on the
 * orders. A queue number must equal a whole part between dashes, so `0012` matches `A-0012-B`, but
 * `12` doesn't.
 */
function createSaleLookupRoute(
  path: string,
  isMatch: (body: JsonRecord) => (order: DemoOrder) => boolean,
): Route {
  return {
    method: "POST",
    path,
    handle: ({ body }, merchant) => answerWithSale(merchant, isMatch(readRecord(body))),
  };
}

function answerWithSale(merchant: Merchant, isMatch: (order: DemoOrder) => boolean): Answer {
  const { branches, orders } = merchant;
  // Several orders can match, for example by queue number; the one added last wins.
  const order = orders.findLast(isMatch);
  const branch = branches.find(({ id }) => id === order?.branchId);
  if (!order || !branch) return refuse(404, "ORDER_NOT_FOUND", "Order tidak ditemukan.");
  const isUnpaid = order.paymentStatus === "UNPAID";
  // The order of the spreads matters: `OPEN` must come after the formatted sale to replace its
  // status. A payment with parts is listed as its parts, so one of 50 made of 30 and 20 gives two
  // entries, and one without parts is listed as itself.
  return ok({
    ...toOlderSaleFormat(order, branch, merchant),
    ...(isUnpaid && { status: "OPEN" }),
    payments: order.payments.flatMap(({ method, amount, parts = [{ method, amount }] }) => parts),
  });
}

/**
 * Answers whether a guest has paid by QRIS. In the demo, the payment arrives with the third
 * request. The returned `salesNum` is the merchant's number for the bill, not the till's.
 */
function checkQris({ clientId, total }: JsonRecord, { qrisChecks }: Merchant): Answer {
  const sale = readText(clientId);
  // The count runs per `clientId`: 1 and 2 answer `OPEN`, 3 and above answer `PAID`.
  const count = (qrisChecks.get(sale) ?? 0) + 1;
  qrisChecks.set(sale, count);
  // A map keeps the order in which keys were first set, so a bill keeps its number across
  // requests: the first is `INV-1`, the next `INV-2`. The sale must be in the map by now, or
  // `indexOf` would give -1 and the number would be 0.
  const salesNum = `INV-${1 + [...qrisChecks.keys()].indexOf(sale)}`;
  return ok({ salesNum, grandTotal: total, status: count < 3 ? "OPEN" : "PAID" });
}
