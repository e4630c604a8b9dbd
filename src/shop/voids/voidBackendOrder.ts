/**
 * Voids the order of a sale in the backend. First, it tries to cancel the order. If the backend
 * refuses that because the order is already paid or closed, it tries to void the order, or else to
 * refund its payment.
 */

import type { OperationResult } from "../../backend/api/merchantRequest";
import type { WireResult } from "../../backend/api/requestResult";
import {
  KR_OP_CANCEL,
  KR_OP_REFUND,
  KR_OP_SETTLE,
  KR_OP_VOID,
  type MerchantOpPayload,
  salesNumOf,
} from "../../backend/outbox/entries";
import { listOutbox, persistOutbox, removeOutboxItem } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import type { Statements } from "../../base/db/database";
import { type JsonRecord, readCount, readId, readRecord, readText } from "../../base/reading";
import { isPinRequiredRejection, withManagerPin } from "../orders/managerPin";
import { cancelMerchantOrder, refundPosPayment, voidMerchantOrder } from "../orders/merchantOrders";
import { isOrderMissing, nextOpAfterRefusal } from "../sales/orderOperations";
import { findListedOrderId, getServerOrderIdForSale } from "../sales/serverOrderId";

/** Asks the user for a PIN. Returns null if none is entered. */
export type AskForPin = () => Promise<string | null>;

/**
 * Finds the queued request that voids a sale's order in the backend. `orderId`: the order's id, if
 * several orders have this sales number.
 */
export function findQueuedVoid(salesNum: string, orderId?: number) {
  const steps = [KR_OP_CANCEL, KR_OP_VOID, KR_OP_REFUND] as const;
  return findUnsentItems(steps, { salesNum, serverId: orderId, ofVoid: true }).at(0);
}

type VoidedOrder = { salesNum: string; serverId: number; reason: string; isFromAnswer?: boolean };

export const createCancelRequest = ({
  salesNum,
  serverId,
  reason,
  isFromAnswer,
}: VoidedOrder): MerchantOpPayload => ({
  op: KR_OP_CANCEL,
  serverId,
  salesNum,
  at: new Date().toISOString(),
  ofVoid: true,
  ...(reason && { reason }),
  ...(isFromAnswer && { isFromAnswer }),
});

/**
 * Creates the request that cancels the order of a voided sale in the backend. Call it when the
 * backend has accepted the void. The request is only needed if this device didn't know the order's
 * id when the sale was voided. Returns null if it isn't needed, if the id is still unknown, or if
 * such a request is already queued.
 */
export async function createCancelAfterVoid(
  { payload }: OutboxItem,
  answer: unknown,
): Promise<MerchantOpPayload | null> {
  if (!payload.isOrderUnknown) return null;
  const salesNum = salesNumOf(payload);
  const { data } = readRecord(answer);
  const returnedId = readId(readRecord(data ?? answer).serverId);
  const knownId = await findBackendOrderId(salesNum);
  const serverId = knownId ?? returnedId;
  if (!serverId || findQueuedVoid(salesNum)) return null;
  return createCancelRequest({
    salesNum,
    serverId,
    reason: readText(payload.reason),
    isFromAnswer: !knownId,
  });
}

/**
 * The backend's id of the sale's order; null if the backend has no such order yet, or if its id
 * isn't known on this device.
 */
export async function findBackendOrderId(
  salesNum: string,
  on?: Statements,
): Promise<number | null> {
  const stored = await getServerOrderIdForSale(salesNum, on);
  if (stored) return stored;
  // While the sale is unsent, an order with its number belongs to another till.
  return isSaleUnsent(salesNum) ? null : findListedOrderId(salesNum, on);
}

/**
 * Whether the sale or its payment is still queued. If a sale is voided before it was sent, the push
 * cancels its order as soon as the backend has created it.
 */
export const isSaleUnsent = (salesNum: string) =>
  findUnsentItems(["sale", KR_OP_SETTLE], { salesNum }).length > 0;

/**
 * Returns the payload of a queued change of a sale, with the backend's order id if it is known. The
 * sales number isn't enough, because another sale may have the same number in the backend. `plain`:
 * the payload without the id, for a backend that only accepts the number. It is missing if no id
 * was added, or if the backend has the sale under another number.
 */
export async function withBackendOrderId(
  item: OutboxItem,
): Promise<{ payload: JsonRecord; plain?: JsonRecord }> {
  const { isOrderUnknown, ...payload } = item.payload;
  if (payload.orderId) return { payload };
  const salesNum = salesNumOf(payload);
  const orderId = await findBackendOrderId(salesNum);
  if (!orderId) return { payload };
  const hasOtherNo = listOutbox().some(
    (item) => item.toldNo !== undefined && salesNumOf(item.payload) === salesNum,
  );
  return { payload: { ...payload, orderId }, ...(!hasOtherNo && { plain: payload }) };
}

/**
 * Sends the queued void of an order; after a refusal, the next possible step. Asks for a PIN at
 * most once. Returns whether the order is void now, or doesn't exist in the backend.
 */
export function voidBackendOrder(item: OutboxItem, askForPin?: AskForPin): Promise<boolean> {
  let pin: Promise<string | null> | undefined;
  const askOnce = (ask: AskForPin) => () => {
    pin ??= ask();
    return pin;
  };
  return tryVoidStep(item, askForPin && askOnce(askForPin));
}

async function tryVoidStep(item: OutboxItem, askForPin?: AskForPin): Promise<boolean> {
  const ask = (pin?: string) => sendStep(item, pin);
  const result = await withManagerPin(ask, isPinRequiredRejection, askForPin);
  const isMissing = !result.ok && isOrderMissing(item.payload, result.code);
  if (result.ok || isMissing || result.reason === "blocked") {
    removeOutboxItem(item.id);
    return result.ok || isMissing;
  }
  const next = nextOpAfterRefusal(item.payload, result.code);
  if (!next) return false;
  item.payload = { ...item.payload, op: next };
  await persistOutbox();
  return tryVoidStep(item, askForPin);
}

function sendStep({ id, payload }: OutboxItem, pin?: string): Promise<WireResult<OperationResult>> {
  const serverId = readCount(payload.serverId);
  // Shortens the reason as the push does, so that a repeated request is the same.
  const reason = readText(payload.reason).trim().slice(0, 500);
  if (payload.op === KR_OP_VOID) return voidMerchantOrder(serverId, reason, pin);
  if (payload.op !== KR_OP_REFUND) return cancelMerchantOrder(serverId, reason, pin);
  // Refunds the whole payment. The push uses the same key, so a repeated request refunds nothing
  // twice.
  return refundPosPayment(serverId, reason, undefined, id, pin);
}
