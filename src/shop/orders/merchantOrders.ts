/**
 * Changes orders in the backend. A failed request isn't queued: the caller has to handle the
 * failure.
 */

import { isKeyReused, isReplaySuccess } from "../../backend/api/answers";
import { ApiPath } from "../../backend/api/apiPath";
import {
  blockedFailure,
  isServerId,
  type OperationResult,
  pathWithId,
  sendOperation,
  toOperationResult,
  wireTr,
} from "../../backend/api/merchantRequest";
import {
  requestWithShortTimeout,
  type WireFailure,
  type WireResult,
} from "../../backend/api/requestResult";
import { uuidv7 } from "../../base/ids";
import { type JsonRecord, readCount, readWhole } from "../../base/reading";
import {
  parseCustomerId,
  parseSettleMemberBlock,
  type SettleMemberBlock,
} from "../members/memberIdentity";
import { type MethodAmount, withoutPaymentParts } from "../sales/backendMethod";
import {
  ALLOWED_BE_TRANSITIONS,
  isAllowedBeTransition,
  readProofUrl,
} from "../sales/orderOperations";

type PosPayment = {
  serverId: number;
  /** The backend's name of the payment method; "SPLIT" if there were several. */
  method: string;
  /** The amount for each payment method, if there were several. */
  payments?: readonly MethodAmount[];
  amountPaid: number;
  changeAmount?: number;
  tipAmount?: number;
  voucherCode?: string;
  notes?: string;
  customerId?: number | string | null;
  /** A manager's PIN. */
  pin?: string;
  cashSessionId?: number | null;
  /**
   * The address of a picture that proves the payment. An unsafe address is never sent
   * (`isSafeUrl`).
   */
  proofUrl?: string;
  /** The backend stores only one payment for each key, even if the request is sent again. */
  idempotencyKey?: string;
};

/** Reports to the backend that an order has been paid. */
export async function settlePosPayment(
  payment: PosPayment,
): Promise<WireResult<OperationResult & SettleMemberBlock>> {
  const body = paymentBody(payment);
  const idempotencyKey = payment.idempotencyKey?.trim() || uuidv7();
  const ask: typeof requestWithShortTimeout = async (path, options) => {
    const answer = await requestWithShortTimeout(path, options);
    const reducedBody = answer.is === "refused" && withoutPaymentParts(body, answer);
    const retryAnswer =
      reducedBody && (await requestWithShortTimeout(path, { ...options, body: reducedBody }));
    return retryAnswer && !(retryAnswer.is === "refused" && isKeyReused(retryAnswer.body))
      ? retryAnswer
      : answer;
  };
  const options = { idempotencyKey, body };
  const result = await sendOperation(payment.serverId, ApiPath.merchantPosPayment, options, {
    ask,
  });
  if (!result.ok) return result;
  const replayed = isReplaySuccess(result.data);
  return { ok: true, data: { replayed, ...parseSettleMemberBlock(result.data) } };
}

/**
 * Creates the body of the request that reports a payment. The first try and a retry from the queue
 * both use it, because they have the same key and must then have the same body.
 */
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

/**
 * Asks the backend to refund `amount`, or the whole payment if `amount` is missing. A refund below
 * 1 is never sent.
 */
export async function refundPosPayment(
  serverId: number,
  reason?: string,
  amount?: number,
  idempotencyKey?: string,
  pin?: string,
): Promise<WireResult<OperationResult>> {
  if (amount !== undefined && readWhole(amount) < 1) return blockedFailure();
  const result = await sendOperation(serverId, ApiPath.merchantPosRefund, {
    body: {
      orderId: serverId,
      reason: reason || undefined,
      amount: amount === undefined ? undefined : readWhole(amount),
      pin: pin?.trim() || undefined,
      idempotencyKey: idempotencyKey?.trim() || uuidv7(),
    },
  });
  return toOperationResult(result);
}

export async function cancelMerchantOrder(
  serverId: number,
  reason?: string,
  pin?: string,
): Promise<WireResult<OperationResult>> {
  const body = { reason: reason || undefined, pin: pin?.trim() || undefined };
  const path = pathWithId(ApiPath.merchantOrderCancel, serverId);
  return toOperationResult(await sendOperation(serverId, path, { body }));
}

export async function voidMerchantOrder(
  serverId: number,
  reason?: string,
  pin?: string,
): Promise<WireResult<OperationResult>> {
  const body = { reason: reason || undefined, pin: pin?.trim() || undefined };
  const path = pathWithId(ApiPath.merchantOrderVoid, serverId);
  return toOperationResult(await sendOperation(serverId, path, { body, idempotencyKey: uuidv7() }));
}

/**
 * Sets the order's status in the backend. To cancel an order, use `cancelMerchantOrder`. `current`:
 * the last status that the caller knows. If it is given, an impossible change is refused without a
 * request.
 */
export async function pushOrderStatus(
  serverId: number,
  target: string,
  { current = "", note }: { current?: string; note?: string } = {},
): Promise<WireResult<OperationResult>> {
  const status = target.trim().toUpperCase();
  const before = current.trim().toUpperCase();
  if (!isServerId(serverId)) return blockedFailure();
  if (status === "CANCELLED" || !ALLOWED_BE_TRANSITIONS[status]) {
    return refuseStatusChange("INVALID_TARGET", current || "?", status);
  }
  if (before === status) return { ok: true, data: { replayed: true } };
  if (before && !isAllowedBeTransition(before, status)) {
    return refuseStatusChange("INVALID_TRANSITION", before, status);
  }
  const result = await sendOperation(
    serverId,
    pathWithId(ApiPath.merchantOrderStatus, serverId),
    { method: "PUT", body: { status, note: note || undefined }, idempotencyKey: uuidv7() },
    { repeatable: false },
  );
  return toOperationResult(result);
}

function refuseStatusChange(code: string, from: string, to: string): WireFailure {
  const message = wireTr("invalidTransition", { f: from, t: to });
  return { ok: false, reason: "rejected", code, message };
}
