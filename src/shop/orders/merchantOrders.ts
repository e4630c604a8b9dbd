import { isKeyReused, isReplaySuccess } from "../../backend/api/answers";
import { ApiPath } from "../../backend/api/apiPath";
import {
  blocked,
  type Done,
  isServerId,
  pathWithId,
  sendOperation,
  toDone,
  wireTr,
} from "../../backend/api/merchantLane";
import { askInTime, type WireFailure, type WireResult } from "../../backend/api/wire";
import { uuidv7 } from "../../base/ids";
import { type JsonRecord, readCount, readWhole } from "../../base/reading";
import {
  parseCustomerId,
  parseSettleMemberBlock,
  type SettleMemberBlock,
} from "../members/memberIdentity";
import { type PaidWith, withoutParts } from "../sales/backendMethod";
import {
  ALLOWED_BE_TRANSITIONS,
  isAllowedBeTransition,
  readProofUrl,
} from "../sales/orderOperations";

/** Changing the merchant's orders. Whoever calls decides what becomes of a failure. */

type PosPayment = {
  serverId: number;
  /** The backend's name of the method. */
  method: string;
  /** Of what was paid in several ways, the parts. */
  payments?: readonly PaidWith[];
  amountPaid: number;
  changeAmount?: number;
  tipAmount?: number;
  voucherCode?: string;
  notes?: string;
  customerId?: number | string | null;
  /** A manager's. */
  pin?: string;
  cashSessionId?: number | null;
  /** The picture that proves the payment. Only an address that can't be listened in on is sent. */
  proofUrl?: string;
  /** The payment is booked once under this key, however often it is sent. */
  idempotencyKey?: string;
};

/** Tells the backend that an order has been paid. */
export async function settlePosPayment(
  payment: PosPayment,
): Promise<WireResult<Done & SettleMemberBlock>> {
  const body = paymentBody(payment);
  const idempotencyKey = payment.idempotencyKey?.trim() || uuidv7();
  const ask: typeof askInTime = async (path, options) => {
    const answer = await askInTime(path, options);
    const rest = answer.is === "refused" && withoutParts(body, answer);
    const again = rest && (await askInTime(path, { ...options, body: rest }));
    return again && !(again.is === "refused" && isKeyReused(again.body)) ? again : answer;
  };
  const options = { idempotencyKey, body };
  const result = await sendOperation(payment.serverId, ApiPath.merchantPosPayment, options, {
    ask,
  });
  if (!result.ok) return result;
  const replayed = isReplaySuccess(result.data);
  return { ok: true, data: { replayed, ...parseSettleMemberBlock(result.data) } };
}

/** The same at once and from the outbox, where it waits under the same key. */
export function paymentBody(payment: PosPayment): JsonRecord {
  const { serverId, changeAmount, tipAmount, cashSessionId } = payment;
  return {
    orderId: serverId,
    paymentMethod: payment.method,
    payments: payment.payments,
    amountPaid: readCount(payment.amountPaid),
    changeAmount: changeAmount === undefined ? undefined : readWhole(changeAmount),
    tipAmount: tipAmount ? readWhole(tipAmount) : undefined,
    voucherCode: payment.voucherCode || undefined,
    notes: payment.notes?.slice(0, 500) || undefined,
    customerId: parseCustomerId(payment.customerId) ?? undefined,
    pin: payment.pin?.trim() || undefined,
    cashSessionId: readCount(cashSessionId) || undefined,
    proofUrl: readProofUrl(payment.proofUrl),
  };
}

/** Gives the whole payment back, or the amount. One that comes to nothing isn't sent. */
export async function refundPosPayment(
  serverId: number,
  reason?: string,
  amount?: number,
  idempotencyKey?: string,
  pin?: string,
): Promise<WireResult<Done>> {
  if (amount !== undefined && readWhole(amount) < 1) return blocked();
  const result = await sendOperation(serverId, ApiPath.merchantPosRefund, {
    body: {
      orderId: serverId,
      reason: reason || undefined,
      amount: amount === undefined ? undefined : readWhole(amount),
      pin: pin?.trim() || undefined,
      idempotencyKey: idempotencyKey?.trim() || uuidv7(),
    },
  });
  return toDone(result);
}

export async function cancelMerchantOrder(
  serverId: number,
  reason?: string,
  pin?: string,
): Promise<WireResult<Done>> {
  const body = { reason: reason || undefined, pin: pin?.trim() || undefined };
  const path = pathWithId(ApiPath.merchantOrderCancel, serverId);
  return toDone(await sendOperation(serverId, path, { body }));
}

export async function voidMerchantOrder(
  serverId: number,
  reason?: string,
  pin?: string,
): Promise<WireResult<Done>> {
  const body = { reason: reason || undefined, pin: pin?.trim() || undefined };
  const path = pathWithId(ApiPath.merchantOrderVoid, serverId);
  return toDone(await sendOperation(serverId, path, { body, idempotencyKey: uuidv7() }));
}

/** Moves an order on. `current` is the status that the caller believes it has. */
export async function pushOrderStatus(
  serverId: number,
  target: string,
  { current = "", note }: { current?: string; note?: string } = {},
): Promise<WireResult<Done>> {
  const status = target.trim().toUpperCase();
  const before = current.trim().toUpperCase();
  if (!isServerId(serverId)) return blocked();
  if (status === "CANCELLED" || !ALLOWED_BE_TRANSITIONS[status]) {
    return refuseMove("INVALID_TARGET", current || "?", status);
  }
  if (before === status) return { ok: true, data: { replayed: true } };
  if (before && !isAllowedBeTransition(before, status)) {
    return refuseMove("INVALID_TRANSITION", before, status);
  }
  const result = await sendOperation(
    serverId,
    pathWithId(ApiPath.merchantOrderStatus, serverId),
    { method: "PUT", body: { status, note: note || undefined }, idempotencyKey: uuidv7() },
    { repeatable: false },
  );
  return toDone(result);
}

function refuseMove(code: string, from: string, to: string): WireFailure {
  const message = wireTr("invalidTransition", { f: from, t: to });
  return { ok: false, reason: "rejected", code, message };
}
