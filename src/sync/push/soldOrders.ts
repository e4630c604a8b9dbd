/** Sales that have become orders of the merchant's backend, and what it must hear of them next. */

import {
  KR_OP_CANCEL,
  KR_OP_SETTLE,
  type MerchantOpPayload,
  salesNumOf,
  settlementItemId,
} from "../../backend/outbox/entries";
import { addItem } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { findWaiting } from "../../backend/outbox/waiting";
import { getDb, queryFirst, run } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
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
import { mapPayMethodToBe, type PaidWith } from "../../shop/sales/backendMethod";
import { listPayments, readKeptProof } from "../../shop/sales/salePayments";
import { getServerOrderIdForSale } from "../../shop/sales/serverOrderId";
import { findDrawer, readSettlement, settlementOf } from "../../shop/sales/settlement";
import { findWaitingVoid } from "../../shop/voids/merchantOrder";
import { isOneKind } from "../../shop/voids/payOtherwise";
import { conflictField } from "./conflict";

type StoredSale = {
  status: string;
  /** Also below 0, for what was given back. */
  payments: PaidWith[];
  /** Money was given back in another shift than the one that took it. */
  isBackLater: 0 | 1;
  /** How it was sold, where it was corrected since. */
  methodThere: string | null;
  /** Of the last payment that has one. */
  proofUrl: string | null;
  customerId: number | null;
  /** How far the kitchen is. */
  ticketStatus: string | null;
};

type SoldOrder = { id: number; sale: StoredSale | null };

/**
 * Keeps which order the backend has made of a sale; null when it doesn't say. The sale's status is
 * read afterwards: whoever pays or voids the sale from then on finds the order and tells the backend.
 */
export async function keepOrder(salesNum: string, answer: unknown): Promise<SoldOrder | null> {
  const id = readOrderId(answer) ?? (await getServerOrderIdForSale(salesNum));
  if (!id) return null;
  const values = [String(id), salesNum];
  await run("UPDATE tr_saleshead SET onlineOrderId = ? WHERE salesNum = ?", values).catch(
    noteFailure("keep an order's id"),
  );
  return { id, sale: await readSale(salesNum) };
}

/** A refusal names the order that is there already. */
function readOrderId(answer: unknown): number | null {
  const { data } = readRecord(answer);
  const order = readRecord(data ?? answer);
  const existing = conflictField(answer, ["existingOrderId", "existing_order_id"]);
  const ids = [order.id, order.orderId, readRecord(order.order).id, existing].map(readId);
  return ids.find(Boolean) ?? null;
}

async function readSale(salesNum: string): Promise<StoredSale | null> {
  try {
    const sale = await queryFirst<Omit<StoredSale, "payments" | "proofUrl">>(
      `SELECT status, customerId, methodThere,
         ${SALE_PROGRESS} AS ticketStatus,
         EXISTS (SELECT 1 FROM tr_salespayment AS refund WHERE refund.salesNum = sale.salesNum
           AND refund.amount < 0 AND refund.shiftId IS NOT sale.shiftId) AS isBackLater
       FROM tr_saleshead AS sale WHERE salesNum = ?`,
      [salesNum],
    );
    if (!sale) return null;
    const payments = await listPayments(salesNum, getDb());
    return { ...sale, payments, proofUrl: await readKeptProof(salesNum, getDb()) };
  } catch {
    return null;
  }
}

/**
 * Whether the backend needs to hear of no payment, since the sale is void: the drawer that took the money has
 * given it back. Another drawer must have its refund, and that one its payment, unless the backend refuses that.
 */
export async function isUndone(salesNum: string, payment: OutboxItem): Promise<boolean> {
  const sale = await readSale(salesNum);
  return sale?.status === "void" && (!sale.isBackLater || payment.wasRefused === true);
}

/** What the backend must hear of a new order next, in this order: its payment, and its end when the sale is void. */
export async function operationsAfter(
  payload: JsonRecord,
  order: SoldOrder,
  clientId: string,
): Promise<MerchantOpPayload[]> {
  const { id: serverId, sale } = order;
  const salesNum = salesNumOf(payload);
  if (sale?.status === "void") {
    const at = new Date().toISOString();
    const cancel = { op: KR_OP_CANCEL, serverId, salesNum, at, ofVoid: true } as const;
    const payment = sale.isBackLater ? await paymentWithSale(payload, order, clientId) : null;
    return payment ? [payment, cancel] : [cancel];
  }
  const isShared = sumOfTenders(payload) < totalOf(payload);
  // Whoever pays the last share of a bill queues the payment of the whole.
  if (isShared && sale?.status !== "paid") return [];
  // A dish that was voided between two shares, or a tip with the last one, has changed what was to pay.
  const hasChanged = isShared && sumOf(soldWith(sale, salesNum)) !== totalOf(payload);
  const payment = await (hasChanged
    ? readSettlement(salesNum, getDb(), { clientId })
    : paymentWithSale(payload, order, clientId));
  return payment ? [payment] : [];
}

/** As the sale was paid when it was made. What has changed since then has news of its own. */
async function paymentWithSale(
  payload: JsonRecord,
  { id: serverId, sale }: SoldOrder,
  clientId: string,
): Promise<MerchantOpPayload | null> {
  // An order that doesn't say what it comes to isn't one that cost nothing.
  if (firstNonNull(payload, "grandTotal", "total") === undefined) return null;
  const salesNum = salesNumOf(payload);
  const tenders = soldWith(sale, salesNum);
  const only = tenders.length === 1 ? tenders[0]?.method : "";
  // Of a void bill that guests have shared, all that they had paid.
  const paid = sumOf(tenders);
  const total = totalOf(payload);
  const settlement = settlementOf({
    salesNum,
    serverId,
    method: only || readText(payload.method),
    payments: tenders,
    amountPaid: sumOfTenders(payload) < total ? paid : total,
    tipAmount: readCount(payload.tipAmount),
    voucherCode: readText(payload.voucherCode),
    customerId: sale?.customerId || readId(payload.customerId),
    cashSessionId: (await findDrawer(salesNum, getDb()))?.sessionId,
    proofUrl: sale?.proofUrl ?? readText(payload.proofUrl),
    clientId,
  });
  return settlement && { ...settlement, isWithSale: true };
}

/**
 * What guests have paid. As long as a correction of it waits, it is told as it was sold: what went back before that, the
 * backend gives back in the way in which it was paid.
 */
function soldWith(sale: StoredSale | null, salesNum: string): PaidWith[] {
  const tenders = sale?.payments.filter(({ amount }) => amount > 0) ?? [];
  const method = sale?.methodThere ?? "";
  const isCorrected =
    // What the backend has no name for isn't paid there until it is corrected.
    mapPayMethodToBe(method) !== null &&
    isOneKind(tenders.map((tender) => tender.method)) &&
    findWaiting("order-change", { salesNum, action: "change-payment" }).length > 0;
  return isCorrected ? tenders.map(({ amount }) => ({ method, amount })) : tenders;
}

const sumOf = (payments: readonly PaidWith[]) =>
  payments.reduce((sum, { amount }) => sum + amount, 0);

/**
 * The backend has refused a payment as it was made, and may have heard since then what was voided of the sale: the next
 * try says what is left to pay.
 */
export async function renewPayment(item: OutboxItem): Promise<void> {
  const { isWithSale, clientId } = item.payload;
  const salesNum = salesNumOf(item.payload);
  if (!item.wasRefused || !isWithSale || findWaiting("order-change", { salesNum }).length > 0)
    return;
  const payment = await readSettlement(salesNum, getDb(), { clientId: readText(clientId) });
  if (payment) item.payload = payment;
}

/** Guests may have been served before the backend heard of their order, which would wait for ever. */
export function queueTicketStatus({ id: serverId, sale }: SoldOrder, salesNum: string): void {
  if (!sale || sale.status === "void") return;
  const { ticketStatus } = sale;
  const isServed = ticketStatus === "Selesai";
  if (isServed || ticketStatus === "Diproses") {
    queueOrderStatus({ serverId, status: "Diproses", isCooking: !isServed, salesNum });
  }
  if (isServed) queueOrderStatus({ serverId, status: "Selesai", salesNum });
}

const totalOf = (payload: JsonRecord) => readCount(firstNonNull(payload, "grandTotal", "total"));

/** What was paid when the sale was made. Without tenders, it is all of it. */
function sumOfTenders(payload: JsonRecord): number {
  const tenders = readList(payload.payments).map((payment) =>
    readWhole(readRecord(payment).amount),
  );
  return tenders.length > 0 ? tenders.reduce((sum, amount) => sum + amount, 0) : totalOf(payload);
}

/**
 * What follows from a sale is told in the name of the terminal that made it, once, whoever else has queued it. Its
 * payment is as old as the sale. The run stores the list.
 */
export function queueOperation(sale: OutboxItem, operation: MerchantOpPayload): void {
  const { op, salesNum = "" } = operation;
  const isQueued =
    findWaiting(op, { salesNum }).length > 0 ||
    ("ofVoid" in operation && findWaitingVoid(salesNum) !== undefined);
  if (isQueued) return;
  const key = op === KR_OP_SETTLE ? settlementItemId(salesNum) : undefined;
  const item = addItem("other", operation, key);
  if (sale.madeAt) item.madeAt = sale.madeAt;
  if (op === KR_OP_SETTLE) item.createdAt = sale.createdAt;
}
