import { beErrorOf, isKeyReused, isRefusedAsInvalid } from "../../backend/api/answers";
import { keyForFewerFields } from "../../backend/api/postImmediate";
import {
  isSale,
  KR_OP_MOVE_TABLE,
  KR_OP_SETTLE,
  salesNumOf,
  settlementEntryId,
} from "../../backend/outbox/entries";
import { requestBodyOf } from "../../backend/outbox/itemBody";
import { persistOutbox } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { storeEntry } from "../../backend/outbox/storedEntries";
import { setWatermark } from "../../backend/outbox/syncState";
import { getDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { firstTextOrNumber, type JsonRecord, readText } from "../../base/reading";
import { markSaleSynced } from "../../shop/sales/markSaleSynced";
import { nextDisplayNumber, retryNumber } from "../../shop/sales/numbering";
import { storeNumberThere } from "../../shop/sales/renumberedSales";
import { getServerOrderIdForSale } from "../../shop/sales/serverOrderId";
import { createCancelAfterVoid } from "../../shop/voids/voidBackendOrder";
import {
  listOperationsAfterSale,
  queueOperation,
  queueTicketStatus,
  storeOrderId,
} from "./afterSale";
import { classify409 } from "./conflict";
import { missingIdMessage, mustRetryForId } from "./missingId";
import { markFailed, markRefused, markSent, type PushOutcome } from "./pushOutcome";
import { isGeneralFailure, type PushAnswer, type PushRun } from "./pushRequest";

const MAX_RENUMBERINGS = 2;

type SaleRequest = {
  path: string;
  body: JsonRecord;
  /**
   * The requests of earlier attempts, if the sale was changed since. The latest attempt comes
   * first.
   */
  toldAs?: readonly JsonRecord[];
  /** The same request without the fields that some backends refuse. */
  plain?: JsonRecord;
};

/**
 * Sends a sale, or another entry that the backend books under its id. If another sale has the same
 * number in the backend, the sale is sent with a new number. On this device and on the receipt it
 * keeps its own.
 */
export async function pushSale(
  item: OutboxItem,
  { path, body, toldAs = [], plain }: SaleRequest,
  { send, terminal }: PushRun,
): Promise<PushOutcome> {
  const madeAt = item.madeAt ?? terminal;
  const clientId = firstTextOrNumber([body], ["client_id", "clientId"]);
  const id = clientId || item.id;
  const toRequest = (payload: JsonRecord): JsonRecord => {
    const request: JsonRecord = requestBodyOf({ id: item.id, payload }, madeAt);
    const { toldNo } = item;
    if (!toldNo) return request;
    return { ...request, displayNo: toldNo, ...("salesNum" in request && { salesNum: toldNo }) };
  };
  let request = toRequest(body);
  const earlierBodies = [...toldAs];
  let simplerBody = plain;
  let idempotencyKey = item.id;
  if (isSale(item)) item.isTold = true;

  const refuse = (note: string) => {
    // After a refusal, the key can be used for another request, and another number can be chosen.
    Object.assign(item, { toldNo: undefined, toldAs: undefined, isTold: undefined });
    return markRefused(item, note);
  };

  for (let renumberings = 0; ; ) {
    let answer: PushAnswer;
    try {
      answer = await send({ path, body: request, idempotencyKey }, madeAt);
    } catch (error) {
      return markFailed(item, messageOf(error) || "Gagal mengirim");
    }
    if (answer.ok) return finishSentSale(item, answer, clientId);
    if (isGeneralFailure(answer)) return markFailed(item, describeRefusal(answer));
    if (simplerBody && isRefusedAsInvalid(answer)) {
      request = toRequest(simplerBody);
      simplerBody = undefined;
      idempotencyKey = keyForFewerFields(item.id);
      continue;
    }
    if (answer.status !== 409) return refuse(describeRefusal(answer));

    const conflict = classify409(answer.body, id);
    const code = conflict.code || "?";
    if (isKeyReused(answer.body)) {
      // One of the earlier attempts has arrived. The backend only returns its answer for exactly
      // the same request.
      const earlierBody = earlierBodies.shift();
      if (earlierBody) {
        request = toRequest(earlierBody);
        continue;
      }
      // Without the order's id, its payment could never be sent. So the sale must not count as
      // sent.
      const isOrderIdMissing =
        isSale(item) && !(await getServerOrderIdForSale(salesNumOf(item.payload)));
      if (isOrderIdMissing || item.wasRefused)
        return refuse(fillPlaceholders(tr("sync.displayConflict"), { code }));
    }
    if (conflict.kind === "duplicate") {
      return finishSentSale(item, answer, clientId, tr("sync.duplicateAcked"));
    }
    // Only a sale can get a new number. A later change must name the sale's existing one.
    const isFinal = conflict.kind === "unknown" || !isSale(item);
    if (isFinal || renumberings === MAX_RENUMBERINGS) {
      return refuse(fillPlaceholders(tr("sync.displayConflict"), { code }));
    }
    try {
      const { branchId, terminalCode } = madeAt;
      item.toldNo = await retryNumber(() => nextDisplayNumber(branchId, terminalCode), 2);
      // If the app ends during the next request, the same request must be repeated.
      await persistOutbox();
      request = toRequest(body);
      renumberings += 1;
    } catch (error) {
      const err = messageOf(error) || "galat";
      return refuse(fillPlaceholders(tr("sync.displayRenumberFailed"), { code, err }));
    }
  }
}

async function finishSentSale(
  item: OutboxItem,
  { ok, body }: PushAnswer,
  clientId: string,
  note = "",
): Promise<PushOutcome> {
  // Read after the answer, because the sale may have been moved to another bill meanwhile.
  const { kind, payload, toldNo: numberThere } = item;
  const salesNum = salesNumOf(payload);
  // A backend that calls the sale a duplicate may have it under its former number.
  if (ok && numberThere && isSale(item)) {
    await storeNumberThere({ salesNum, clientId, numberThere }).catch(
      logAndReturn("store the backend's number of a sale"),
    );
  }
  const order = isSale(item) ? await storeOrderId(salesNum, body) : null;
  const missingIdNote = isSale(item) && !order ? missingIdMessage("order") : "";
  if (missingIdNote && ok && mustRetryForId(item)) return "refused";
  if (kind === "order" && salesNum) await markSaleSynced(salesNum);
  await setWatermark(readText(payload.table) || kind, { push: new Date().toISOString() });
  const operations = order ? await listOperationsAfterSale(payload, order, clientId) : [];
  for (const next of operations) {
    if (next.op !== KR_OP_SETTLE) continue;
    const paymentEntry = { id: settlementEntryId(salesNum), kind: "other", payload: next } as const;
    await storeEntry(paymentEntry, getDb()).catch(
      logAndReturn("store the payment entry of a sale"),
    );
  }
  // Queues the payment and marks the sale as sent without an `await` in between. Otherwise the app
  // could store the sale as sent without its payment, and the payment would never be sent.
  for (const next of operations) queueOperation(item, next);
  const cancel = isSale(item) ? null : await createCancelAfterVoid(item, body);
  if (cancel) queueOperation(item, cancel);
  if (order) queueTicketStatus(order, salesNum);
  const to = readText(payload.tableId);
  const hasMoved = item.toldAs?.some(({ tableId }) => readText(tableId) !== to);
  item.toldAs = undefined;
  if (order && hasMoved && order.sale?.status !== "void") {
    const at = new Date().toISOString();
    queueOperation(item, { op: KR_OP_MOVE_TABLE, serverId: order.id, salesNum, to, at });
  }
  return markSent(item, [note, missingIdNote].filter(Boolean).join(" "));
}

/**
 * Describes a refusal by its status. If that is the status of a success, the answer's code or
 * message is added.
 */
function describeRefusal({ status, body }: PushAnswer): string {
  const { code, message } = status < 300 ? beErrorOf(body) : {};
  return [`HTTP ${status}`, code || message].filter(Boolean).join(" - ").slice(0, 160);
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : "";
}
