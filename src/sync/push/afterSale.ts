/**
 * Finds and queues what the backend must get after it has accepted a sale, for example the payment
 * or the kitchen's status.
 */

import {
  KR_OP_CANCEL,
  KR_OP_SETTLE,
  type MerchantOpPayload,
  salesNumOf,
  settlementEntryId,
} from "../../backend/outbox/entries";
import { addOutboxItem } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { getDb, queryFirst, run } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import {
  firstNonNull,
  type JsonRecord,
  readCount,
  readId,
  readList,
  readRecord,
  readText,
  readWhole,
} from "../../base/reading";
import { SALE_PROGRESS } from "../../shop/kitchen/dishTickets";
import { queueOrderStatus } from "../../shop/orders/reportStatus";
import { type MethodAmount, mapPayMethodToBe } from "../../shop/sales/backendMethod";
import { listPayments, readProofUrlOfSale } from "../../shop/sales/salePayments";
import { getServerOrderIdForSale } from "../../shop/sales/serverOrderId";
import { buildSettlement, findDrawerOfSale, readSettlement } from "../../shop/sales/settlement";
import { findQueuedVoid } from "../../shop/voids/voidBackendOrder";
import { haveSameKind } from "../../shop/voids/writePaymentMethod";
import { conflictField } from "./conflict";

type SaleState = {
  status: string;
  /** All payments. Refunds have a negative amount. */
  payments: MethodAmount[];
  /** 1 if money was refunded in another shift than that of the sale. */
  isBackLater: 0 | 1;
  /**
   * The payment method that the backend has for this sale. null if the method was never corrected;
   * empty if it isn't known.
   */
  methodThere: string | null;
  /** The photo of the last payment that has one. */
  proofUrl: string | null;
  customerId: number | null;
  /**
   * How far the kitchen is with the sale: the status of the dish that is furthest behind. null if
   * the sale has no ticket, or only void ones.
   */
  ticketStatus: string | null;
};

/**
 * A sale that the backend has as an order. `id`: the order's id. `sale`: null if the sale isn't
 * stored here, or can't be read.
 */
type AcceptedOrder = { id: number; sale: SaleState | null };

/**
 * Stores the id of the order that the backend has made of a sale, and then reads the sale. In this
 * sequence no change is lost: if the sale is paid or voided after it was read, that change already
 * finds the order's id and is reported by itself. Returns null if neither the answer nor this
 * device has the order's id.
 */
export async function storeOrderId(
  salesNum: string,
  answer: unknown,
): Promise<AcceptedOrder | null> {
  const id = readOrderId(answer) ?? (await getServerOrderIdForSale(salesNum));
  if (!id) return null;
  const values = [String(id), salesNum];
  await run("UPDATE tr_saleshead SET onlineOrderId = ? WHERE salesNum = ?", values).catch(
    logAndReturn("store an order's id"),
  );
  return { id, sale: await readSale(salesNum) };
}

/**
 * Reads the order's id from an answer; null if there is none. An answer that refuses the sale as a
 * duplicate may have the id of the existing order.
 */
function readOrderId(answer: unknown): number | null {
  const { data } = readRecord(answer);
  const order = readRecord(data ?? answer);
  const existing = conflictField(answer, ["existingOrderId", "existing_order_id"]);
  const ids = [order.id, order.orderId, readRecord(order.order).id, existing].map(readId);
  return ids.find(Boolean) ?? null;
}

async function readSale(salesNum: string): Promise<SaleState | null> {
  try {
    const sale = await queryFirst<Omit<SaleState, "payments" | "proofUrl">>(
      `SELECT status, customerId, methodThere,
         ${SALE_PROGRESS} AS ticketStatus,
         EXISTS (SELECT 1 FROM tr_salespayment AS refund WHERE refund.salesNum = sale.salesNum
           AND refund.amount < 0 AND refund.shiftId IS NOT sale.shiftId) AS isBackLater
       FROM tr_saleshead AS sale WHERE salesNum = ?`,
      [salesNum],
    );
    if (!sale) return null;
    const payments = await listPayments(salesNum, getDb());
    return { ...sale, payments, proofUrl: await readProofUrlOfSale(salesNum, getDb()) };
  } catch {
    return null;
  }
}

/**
 * Whether a payment needn't be sent because its sale was voided and refunded in the same shift. If
 * the refund was in another shift, the payment and the void are both sent, so that each drawer has
 * the right cash. A payment that the backend has refused isn't sent again for a void sale.
 */
export async function canSkipPaymentOfVoidSale(
  salesNum: string,
  payment: OutboxItem,
): Promise<boolean> {
  const sale = await readSale(salesNum);
  return sale?.status === "void" && (!sale.isBackLater || payment.wasRefused === true);
}

/**
 * Returns the operations to queue after the backend has made an order of the sale: the payment of a
 * fully paid sale, or the cancellation of a voided one. For a voided sale, the payment is sent too,
 * before the cancellation, but only if the money was refunded in another shift. Payments that the
 * backend can't book are left out.
 */
export async function listOperationsAfterSale(
  payload: JsonRecord,
  order: AcceptedOrder,
  clientId: string,
): Promise<MerchantOpPayload[]> {
  const { id: serverId, sale } = order;
  const salesNum = salesNumOf(payload);
  if (sale?.status === "void") {
    const at = new Date().toISOString();
    const cancel = { op: KR_OP_CANCEL, serverId, salesNum, at, ofVoid: true } as const;
    const payment = sale.isBackLater ? await createPaymentOfSale(payload, order, clientId) : null;
    return payment ? [payment, cancel] : [cancel];
  }
  const isSplitBill = amountPaidAtSale(payload) < totalOf(payload);
  // The payment of the whole bill is queued when the last guest pays.
  if (isSplitBill && sale?.status !== "paid") return [];
  // The amount has changed if a dish was voided between two guests' payments, or if the last guest
  // added a tip.
  const hasTotalChanged =
    isSplitBill && sumOf(listPaymentsToReport(sale, salesNum)) !== totalOf(payload);
  const payment = await (hasTotalChanged
    ? readSettlement(salesNum, getDb(), { clientId })
    : createPaymentOfSale(payload, order, clientId));
  return payment ? [payment] : [];
}

/** Returns the payment as it was taken with the sale. Later changes are queued separately. */
async function createPaymentOfSale(
  payload: JsonRecord,
  { id: serverId, sale }: AcceptedOrder,
  clientId: string,
): Promise<MerchantOpPayload | null> {
  // If the total is missing, the sale must not count as one that cost nothing.
  if (firstNonNull(payload, "grandTotal", "total") === undefined) return null;
  const salesNum = salesNumOf(payload);
  const tenders = listPaymentsToReport(sale, salesNum);
  const singleMethod = tenders.length === 1 ? tenders[0]?.method : "";
  // For a voided bill that was split: everything that guests had paid until then.
  const paidSoFar = sumOf(tenders);
  const total = totalOf(payload);
  const settlement = buildSettlement({
    salesNum,
    serverId,
    method: singleMethod || readText(payload.method),
    payments: tenders,
    amountPaid: amountPaidAtSale(payload) < total ? paidSoFar : total,
    tipAmount: readCount(payload.tipAmount),
    voucherCode: readText(payload.voucherCode),
    customerId: sale?.customerId || readId(payload.customerId),
    cashSessionId: (await findDrawerOfSale(salesNum, getDb()))?.sessionId,
    proofUrl: sale?.proofUrl ?? readText(payload.proofUrl),
    clientId,
  });
  return settlement && { ...settlement, isWithSale: true };
}

/**
 * Returns the payments of a sale for the backend, without refunds. While a correction of the
 * payment method is still queued, they have the original method. So the backend refunds dishes that
 * were voided before the correction by the original method.
 */
function listPaymentsToReport(sale: SaleState | null, salesNum: string): MethodAmount[] {
  const tenders = sale?.payments.filter(({ amount }) => amount > 0) ?? [];
  const method = sale?.methodThere ?? "";
  const isCorrected =
    // If the backend has no name for the original method, it gets the corrected one.
    mapPayMethodToBe(method) !== null &&
    haveSameKind(tenders.map((tender) => tender.method)) &&
    findUnsentItems("order-change", { salesNum, action: "change-payment" }).length > 0;
  return isCorrected ? tenders.map(({ amount }) => ({ method, amount })) : tenders;
}

const sumOf = (payments: readonly MethodAmount[]) =>
  payments.reduce((sum, { amount }) => sum + amount, 0);

/**
 * Updates a payment that the backend has refused at least once: it gets the amount that is left
 * now, because dishes may have been voided since. Does nothing while changes of the sale are
 * queued.
 */
export async function updateRefusedPayment(item: OutboxItem): Promise<void> {
  const { isWithSale, clientId, cashSessionId } = item.payload;
  const salesNum = salesNumOf(item.payload);
  if (!item.wasRefused || findUnsentItems("order-change", { salesNum }).length > 0) return;
  const known = { clientId: readText(clientId), cashSessionId: readId(cashSessionId) };
  const payment = await readSettlement(salesNum, getDb(), known);
  if (payment) item.payload = { ...payment, isWithSale };
}

/**
 * Queues how far the kitchen is with an order that the backend has only just got. Without this, an
 * order that is already served would stay open in the backend. Does nothing if the kitchen hasn't
 * begun the order, or if the sale is void.
 */
export function queueTicketStatus({ id: serverId, sale }: AcceptedOrder, salesNum: string): void {
  if (!sale || sale.status === "void") return;
  const { ticketStatus } = sale;
  const isServed = ticketStatus === "Selesai";
  if (isServed || ticketStatus === "Diproses") {
    queueOrderStatus({ serverId, status: "Diproses", isCooking: !isServed, salesNum });
  }
  if (isServed) queueOrderStatus({ serverId, status: "Selesai", salesNum });
}

const totalOf = (payload: JsonRecord) => readCount(firstNonNull(payload, "grandTotal", "total"));

/** The amount that was paid when the sale was made. Without a list of payments, it is the total. */
function amountPaidAtSale(payload: JsonRecord): number {
  const tenders = readList(payload.payments).map((payment) =>
    readWhole(readRecord(payment).amount),
  );
  return tenders.length > 0 ? tenders.reduce((sum, amount) => sum + amount, 0) : totalOf(payload);
}

/**
 * Queues an operation that follows from a sale, unless it is queued already. It is sent in the name
 * of the terminal that made the sale. A payment gets the time of its sale. The caller must store
 * the queue.
 */
export function queueOperation(sale: OutboxItem, operation: MerchantOpPayload): void {
  const { op, salesNum = "" } = operation;
  const isQueued =
    findUnsentItems(op, { salesNum }).length > 0 ||
    ("ofVoid" in operation && findQueuedVoid(salesNum) !== undefined);
  if (isQueued) return;
  const key = op === KR_OP_SETTLE ? settlementEntryId(salesNum) : undefined;
  const item = addOutboxItem("other", operation, key);
  if (sale.madeAt) item.madeAt = sale.madeAt;
  if (op === KR_OP_SETTLE) item.createdAt = sale.createdAt;
}
