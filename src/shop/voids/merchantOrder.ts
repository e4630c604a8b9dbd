/** The merchant's order of a voided sale: it is cancelled, else voided, else its payment refunded. */

import type { Done } from "../../backend/api/merchantLane";
import type { WireResult } from "../../backend/api/wire";
import {
  KR_OP_CANCEL,
  KR_OP_REFUND,
  KR_OP_SETTLE,
  KR_OP_VOID,
  type MerchantOpPayload,
  salesNumOf,
} from "../../backend/outbox/entries";
import { dropItem, listOutbox, persistOutbox } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { findWaiting } from "../../backend/outbox/waiting";
import type { Statements } from "../../base/db/database";
import { type JsonRecord, readCount, readId, readRecord, readText } from "../../base/reading";
import { isPinRequiredRejection, withManagerPin } from "../orders/managerPin";
import { cancelMerchantOrder, refundPosPayment, voidMerchantOrder } from "../orders/merchantOrders";
import { isNoOrder, stepAfterRefusal } from "../sales/orderOperations";
import { findListedOrder, getServerOrderIdForSale } from "../sales/serverOrderId";

/** Gives null when nobody enters a PIN. */
export type AskForPin = () => Promise<string | null>;

/** What waits to be told of it. `orderId`: of that order alone, where others have its number too. */
export function findWaitingVoid(salesNum: string, orderId?: number) {
  const steps = [KR_OP_CANCEL, KR_OP_VOID, KR_OP_REFUND] as const;
  return findWaiting(steps, { salesNum, serverId: orderId, ofVoid: true }).at(0);
}

type VoidedOrder = { salesNum: string; serverId: number; reason: string; isFromAnswer?: boolean };

export const cancelOf = ({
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

/** To be called when the merchant has taken a void: what he must hear next, where only his answer names the order. */
export async function cancelAfterVoid(
  { payload }: OutboxItem,
  answer: unknown,
): Promise<MerchantOpPayload | null> {
  if (!payload.isOrderUnknown) return null;
  const salesNum = salesNumOf(payload);
  const { data } = readRecord(answer);
  const named = readId(readRecord(data ?? answer).serverId);
  const known = await findOrder(salesNum);
  const serverId = known ?? named;
  if (!serverId || findWaitingVoid(salesNum)) return null;
  return cancelOf({ salesNum, serverId, reason: readText(payload.reason), isFromAnswer: !known });
}

/** The merchant's id of a sale's order; null when it is none of his, or not yet. */
export async function findOrder(salesNum: string, on?: Statements): Promise<number | null> {
  const stored = await getServerOrderIdForSale(salesNum, on);
  if (stored) return stored;
  // As long as the sale is unsent, an order of its number is another till's.
  return isSaleUnsent(salesNum) ? null : findListedOrder(salesNum, on);
}

/** Then the push cancels the order of a void sale as soon as there is one. */
export const isSaleUnsent = (salesNum: string) =>
  findWaiting(["sale", KR_OP_SETTLE], { salesNum }).length > 0;

/**
 * What is told of a sale names its order too, as far as it is known: the merchant may have given the sale another
 * number, and another till's sale has this one. `plain`: for a merchant who takes the number alone, and has left it
 * as it was. He never gets a number that several of his orders have.
 */
export async function withOrder(
  item: OutboxItem,
): Promise<{ payload: JsonRecord; plain?: JsonRecord }> {
  const { isOrderUnknown, ...payload } = item.payload;
  if (payload.orderId) return { payload };
  const salesNum = salesNumOf(payload);
  const orderId = await findOrder(salesNum);
  if (!orderId) return { payload };
  const hasOtherNo = listOutbox().some(
    (item) => item.toldNo !== undefined && salesNumOf(item.payload) === salesNum,
  );
  return { payload: { ...payload, orderId }, ...(!hasOtherNo && { plain: payload }) };
}

/**
 * Asks the backend step by step, and for a PIN once for them all. The item ends when the order has been taken
 * back: then it gives true.
 */
export function takeOrderBack(item: OutboxItem, askForPin?: AskForPin): Promise<boolean> {
  let pin: Promise<string | null> | undefined;
  const askOnce = (ask: AskForPin) => () => {
    pin ??= ask();
    return pin;
  };
  return takeStepBack(item, askForPin && askOnce(askForPin));
}

async function takeStepBack(item: OutboxItem, askForPin?: AskForPin): Promise<boolean> {
  const ask = (pin?: string) => sendStep(item, pin);
  const result = await withManagerPin(ask, isPinRequiredRejection, askForPin);
  const isGone = !result.ok && isNoOrder(item.payload, result.code);
  if (result.ok || isGone || result.reason === "blocked") {
    dropItem(item.id);
    return result.ok || isGone;
  }
  const next = stepAfterRefusal(item.payload, result.code);
  if (!next) return false;
  item.payload = { ...item.payload, op: next };
  await persistOutbox();
  return takeStepBack(item, askForPin);
}

function sendStep({ id, payload }: OutboxItem, pin?: string): Promise<WireResult<Done>> {
  const serverId = readCount(payload.serverId);
  // As the push would send it again.
  const reason = readText(payload.reason).trim().slice(0, 500);
  if (payload.op === KR_OP_VOID) return voidMerchantOrder(serverId, reason, pin);
  if (payload.op !== KR_OP_REFUND) return cancelMerchantOrder(serverId, reason, pin);
  // The whole payment, under the key by which the push would send it again.
  return refundPosPayment(serverId, reason, undefined, id, pin);
}
