/**
 * Sends queued operations, for example on orders, working hours or drawers, and handles the
 * backend's answers.
 */

import { beErrorOf, isKeyReused, isReplaySuccess } from "../../backend/api/answers";
import { rejectedFailure } from "../../backend/api/merchantRequest";
import {
  KR_OP_CANCEL,
  KR_OP_SETTLE,
  KR_OP_STATUS,
  salesNumOf,
  W1_OP_CASH_MOVE,
} from "../../backend/outbox/entries";
import { isStillQueued } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { listEarlierEntries } from "../../backend/outbox/sendOrder";
import { setWatermark } from "../../backend/outbox/syncState";
import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { isRecord, readText } from "../../base/reading";
import { recordSettleMemberResult } from "../../shop/members/settleMemberView";
import {
  alertIfOrderEnded,
  isAcceptedByOtherTill,
  reportFailedRejection,
} from "../../shop/onlineOrders/failedDecisions";
import { withoutPaymentParts } from "../../shop/sales/backendMethod";
import { markVoucherSyncedIfUnbound } from "../../shop/sales/burn";
import { markSaleSynced } from "../../shop/sales/markSaleSynced";
import {
  isAlreadyCompleted,
  isOrderMissing,
  KITCHEN_STEPS,
  nextOpAfterRefusal,
} from "../../shop/sales/orderOperations";
import { storeSettledMethod } from "../../shop/sales/settlement";
import { recordPendingCashClose } from "../../shop/shifts/pendingCashCloses";
import { krMerchantOp, type OperationRequest } from "./mapping/merchantOperation";
import type { WorkforceRequest } from "./mapping/workforceOperation";
import { mustRetryForId } from "./missingId";
import { markFailed, markRefused, markSent, type PushOutcome } from "./pushOutcome";
import { isGeneralFailure, type PushAnswer, type PushRun } from "./pushRequest";

/** Stands for the member's data before the payment. A queued payment doesn't contain them. */
const UNKNOWN_MEMBER = { customerId: null, pointsBalance: null, vouchersValid: null };

export async function pushMerchantOperation(
  item: OutboxItem,
  request: OperationRequest,
  run: PushRun,
): Promise<PushOutcome> {
  const isRejection = item.payload.op === KR_OP_CANCEL && !!item.payload.awaitedNo;
  if (isRejection) {
    const isAccepted = await isAcceptedByOtherTill(Number(item.payload.serverId));
    // The cashier may have accepted the order meanwhile, which removes the rejection from the
    // queue.
    if (!isStillQueued(item)) return "skipped";
    if (isAccepted === null) return markFailed(item, "posWire: jaringan/timeout (retry)");
    // Another till has accepted the order, so the kitchen is already making it.
    if (isAccepted) return endFailedRejection(item);
  }
  let answer = await trySend(item, request, run);
  const bodyWithoutParts = answer && !answer.ok ? withoutPaymentParts(request.body, answer) : null;
  if (bodyWithoutParts) answer = await trySend(item, { ...request, body: bodyWithoutParts }, run);
  if (!answer) return markFailed(item, "posWire: jaringan/timeout (retry)");
  const { ok, status, body } = answer;
  const wasRefused = item.wasRefused || bodyWithoutParts !== null;
  const isReplay = status === 409 && isReplaySuccess(body) && !(wasRefused && isKeyReused(body));
  if (ok || isReplay) {
    const salesNum = salesNumOf(item.payload);
    if (salesNum) await markSaleSynced(salesNum);
    if (item.payload.op === KR_OP_SETTLE) {
      await storeSettledMethod(salesNum, readText(item.payload.method));
      await recordSettleMemberResult(salesNum, body, UNKNOWN_MEMBER);
      await markVoucherSyncedIfUnbound(readText(item.payload.voucherCode));
    }
    await storePushTime(item);
    return markSent(item, isReplay ? "posWire: replay/sudah-ada (idempoten)" : "");
  }
  if (isGeneralFailure(answer)) return markFailed(item, `posWire: HTTP ${status} (retry)`);
  const { code, message } = errorOf(body);
  if (isOrderMissing(item.payload, code)) return markSent(item);
  const nextOp = nextOpAfterRefusal(item.payload, code);
  if (nextOp) {
    item.payload = { ...item.payload, op: nextOp };
    const step = krMerchantOp(item);
    if (step && "path" in step) return pushMerchantOperation(item, step, run);
  }
  if (isRejection) {
    // An answer that isn't JSON comes from a proxy, not from the backend.
    if (!isRecord(body)) return markFailed(item, `posWire: HTTP ${status} (retry)`);
    return endFailedRejection(item, rejectedFailure(status, body).message);
  }
  const { serverId, awaitedNo } = item.payload;
  if (awaitedNo) {
    // The cashier is informed once, even if the backend refuses the entry again.
    item.payload = { ...item.payload, awaitedNo: undefined };
    alertIfOrderEnded(Number(serverId), readText(awaitedNo)).catch(
      logAndReturn("report a refused decision"),
    );
  }
  if (item.payload.op === KR_OP_STATUS) {
    const steps = isOutOfTurn(code) ? listStepsTo(request.body.status) : [];
    // The backend completes a paid order, though the kitchen may still be cooking. If an earlier
    // status is still unsent, the backend may lack some steps.
    const mayLackSteps = steps.length > 0 && listEarlierEntries(item).length > 0;
    if (isAlreadyCompleted({ code, message }) && !mayLackSteps) return markSent(item);
    if (steps.length > 0) return sendAllSteps(item, request, steps, run);
  }
  if (status === 409) return markRefused(item, `posWire: 409 ${reasonOf(body)}`);
  return markRefused(
    item,
    /^(PIN_REQUIRED|SUPERVISOR_PIN_)/.test(code)
      ? `posWire: ${code} — butuh PIN supervisor, ulangi live`
      : `posWire: ${[code || status, message].filter(Boolean).join(" — ")}`,
  );
}

function endFailedRejection(item: OutboxItem, refusal?: string): PushOutcome {
  const { serverId, awaitedNo } = item.payload;
  reportFailedRejection(Number(serverId), readText(awaitedNo), refusal);
  return markSent(item, refusal);
}

const listStepsTo = (target: unknown) =>
  KITCHEN_STEPS.slice(0, KITCHEN_STEPS.indexOf(readText(target)) + 1);

const isOutOfTurn = (code: string) => /TRANSITION/i.test(code);

/**
 * Sends all kitchen steps up to the wanted status, one after the other. Call it when the backend
 * has refused the status as out of turn: in the backend, the order may be some steps behind or
 * ahead. After the last step, the order has at least the wanted status. If there is only one step,
 * it was refused already and isn't sent again.
 */
async function sendAllSteps(
  item: OutboxItem,
  request: OperationRequest,
  steps: readonly string[],
  run: PushRun,
): Promise<PushOutcome> {
  for (const status of steps.length > 1 ? steps : []) {
    // A new key for each step, because the backend may return the stored refusal for the old one.
    const step = { ...request, body: { ...request.body, status }, idempotencyKey: uuidv7() };
    const answer = await trySend(item, step, run);
    if (!answer || isGeneralFailure(answer))
      return markFailed(item, "posWire: jaringan/timeout (retry)");
    const { code } = errorOf(answer.body);
    if (!answer.ok && !isOutOfTurn(code)) return markRefused(item, `posWire: ${code}`);
  }
  return markSent(item);
}

/**
 * Error codes that mean that nothing is left to do, for example because the shift is already
 * closed.
 */
const NOTHING_LEFT_CODES = [
  "SHIFT_ALREADY_OPEN",
  "SHIFT_ALREADY_CLOSED",
  "NO_OPEN_SHIFT",
  "SESSION_CLOSED",
  "REVIEW_NOT_PENDING",
];

export async function pushWorkforceOperation(
  item: OutboxItem,
  request: WorkforceRequest,
  run: PushRun,
): Promise<PushOutcome> {
  const answer = await trySend(item, request, run);
  if (!answer) return markFailed(item, "beWorkforce: jaringan/timeout (retry)");
  const { ok, status, body } = answer;
  const isConflict = status === 409;
  const { code, message } = errorOf(body);
  // "Session closed" doesn't mean that the cash was booked: the session was closed before.
  const isAlreadyDone = NOTHING_LEFT_CODES.includes(code) && item.payload.op !== W1_OP_CASH_MOVE;
  const isReplay = isConflict && (isAlreadyDone || isReplaySuccess(body));
  if (ok || isReplay) {
    // The answer is stored before the entry counts as sent, because it can't be fetched again.
    const missingIdNote = (await request.afterSend?.(body)) ?? "";
    if (missingIdNote && ok && mustRetryForId(item)) return "refused";
    await storePushTime(item);
    return markSent(
      item,
      missingIdNote || (isReplay ? "beWorkforce: replay/sudah-ada (idempoten)" : ""),
    );
  }
  if (isGeneralFailure(answer)) return markFailed(item, `beWorkforce: HTTP ${status} (retry)`);
  if (!isConflict) {
    const reason = [code || status, message].filter(Boolean).join(" - ");
    return markRefused(item, `beWorkforce: ${reason}`);
  }
  if (request.closes && code === "OPEN_POS_ORDERS") {
    const at = new Date().toISOString();
    await recordPendingCashClose({ ...request.closes, at, hasOpenOrders: true });
    const note = "beWorkforce: 409 OPEN_POS_ORDERS -> pending-close (selesaikan order dulu)";
    return markRefused(item, note);
  }
  return markRefused(item, `beWorkforce: 409 ${reasonOf(body)}`);
}

/**
 * Sends the request. Resolves to null if there was no answer, or one that isn't from the backend. A
 * server error is an answer.
 */
function trySend(
  { madeAt }: OutboxItem,
  request: OperationRequest,
  run: PushRun,
): Promise<PushAnswer | null> {
  return run.send(request, madeAt).catch(() => null);
}

function storePushTime({ kind, payload }: OutboxItem): Promise<void> {
  return setWatermark(String(payload.table || kind), { push: new Date().toISOString() });
}

function reasonOf(body: unknown): string {
  const { code, message } = beErrorOf(body);
  return code || message || "konflik";
}

/**
 * Reads the error's code and message. A text such as a web page is ignored: it isn't a reason to
 * show.
 */
function errorOf(body: unknown) {
  return beErrorOf(isRecord(body) ? body : null);
}
