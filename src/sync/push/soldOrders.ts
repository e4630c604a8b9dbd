import {
  KR_OP_CANCEL,
  KR_OP_SETTLE,
  type MerchantOpPayload,
  salesNumOf,
  settlementItemId,
} from "../../backend/outbox/entries";
import { addItem } from "../../backend/outbox/outbox";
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
import { queueOrderStatus } from "../../shop/orders/reportStatus";
import type { PaidWith } from "../../shop/sales/backendMethod";
import { listPayments, readKeptProof } from "../../shop/sales/salePayments";
import { getServerOrderIdForSale } from "../../shop/sales/serverOrderId";
import { settlementOf } from "../../shop/sales/settlement";
import { findWaitingVoid } from "../../shop/voids/merchantOrder";
import { conflictField } from "./conflict";

/** Sales that have become orders of the merchant's backend, and what it must hear of them next. */

type StoredSale = {
  status: string;
  grandTotal: number;
  tip: number;
  /** Of the last payment. */
  paymentMethod: string | null;
  payments: PaidWith[];
  customerId: number | null;
  /** The drawer of the shift in which it was sold. */
  cashSessionId: string | null;
  /** Of the last payment that has one. */
  proofUrl: string | null;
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
      `SELECT sale.status, grandTotal, tip, paymentMethod, customerId, cashSessionId,
         (SELECT status FROM tr_kitchenticket WHERE id = 'kt-' || sale.salesNum) AS ticketStatus
       FROM tr_saleshead AS sale
       LEFT JOIN tr_shiftlog AS shift ON shift.id = sale.shiftId WHERE salesNum = ?`,
      [salesNum],
    );
    if (!sale) return null;
    const payments = await listPayments(salesNum, getDb());
    return { ...sale, payments, proofUrl: await readKeptProof(salesNum, getDb()) };
  } catch {
    return null;
  }
}

export async function isVoid(salesNum: string): Promise<boolean> {
  return (await readSale(salesNum))?.status === "void";
}

/** What the backend must hear of a new order next: its payment, or its end when the sale is void. */
export function operationAfter(
  payload: JsonRecord,
  { id: serverId, sale }: SoldOrder,
  clientId: string,
): MerchantOpPayload | null {
  const salesNum = salesNumOf(payload);
  if (sale?.status === "void") {
    return { op: KR_OP_CANCEL, serverId, salesNum, at: new Date().toISOString(), ofVoid: true };
  }
  const total = readCount(firstNonNull(payload, "grandTotal", "total"));
  const wasPartPaid = isPartPaid(payload, total);
  // Whoever pays the last share of a bill queues the payment of the whole.
  if (wasPartPaid && sale?.status !== "paid") return null;
  const tenders = sale?.payments.filter(({ amount }) => amount > 0) ?? [];
  // The cashier may have corrected how it was paid.
  const only = tenders.length === 1 ? tenders[0]?.method : "";
  return settlementOf({
    salesNum,
    serverId,
    method: only || (wasPartPaid && sale?.paymentMethod) || readText(payload.method),
    payments: sale?.payments,
    // Later shares may have brought a tip or a discount, and dishes may have been voided.
    amountPaid: sale ? readCount(sale.grandTotal) : total,
    tipAmount: readCount(wasPartPaid ? sale?.tip : payload.tipAmount),
    voucherCode: readText(payload.voucherCode),
    customerId: readId(payload.customerId) || sale?.customerId,
    cashSessionId: readId(sale?.cashSessionId),
    proofUrl: sale?.proofUrl ?? readText(payload.proofUrl),
    clientId,
  });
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

function isPartPaid({ payments }: JsonRecord, total: number): boolean {
  const tenders = readList(payments).map((payment) => readWhole(readRecord(payment).amount));
  return tenders.length > 0 && tenders.reduce((sum, amount) => sum + amount, 0) < total;
}

/** A sale is paid or cancelled once, whoever else has queued it. The run stores the list. */
export function queueOperation(operation: MerchantOpPayload): void {
  const { op, salesNum = "" } = operation;
  const isQueued =
    findWaiting(op, { salesNum }).length > 0 ||
    ("ofVoid" in operation && findWaitingVoid(salesNum) !== undefined);
  const key = op === KR_OP_SETTLE ? settlementItemId(salesNum) : undefined;
  if (!isQueued) addItem("other", operation, key);
}
