import { beErrorOf, isInvalid, isKeyReused } from "../../backend/api/answers";
import { plainKey } from "../../backend/api/postImmediate";
import {
  isSale,
  KR_OP_MOVE_TABLE,
  KR_OP_SETTLE,
  salesNumOf,
  settlementItemId,
} from "../../backend/outbox/entries";
import { bodyOf } from "../../backend/outbox/itemBody";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { keepOwedItem } from "../../backend/outbox/owedItems";
import { setWatermark } from "../../backend/outbox/syncState";
import { getDb } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { firstTextOrNumber, type JsonRecord, readText } from "../../base/reading";
import { clearSale } from "../../shop/sales/clearSale";
import { nextDisplayNumber, retryNumber } from "../../shop/sales/numbering";
import { getServerOrderIdForSale } from "../../shop/sales/serverOrderId";
import { cancelAfterVoid } from "../../shop/voids/merchantOrder";
import { classify409 } from "./conflict";
import { noteFailed, noteRefused, noteSent, type PushOutcome } from "./pushOutcome";
import { isTrouble, type PushAnswer, type PushRun } from "./pushRequest";
import { keepOrder, operationsAfter, queueOperation, queueTicketStatus } from "./soldOrders";
import { isAskedAgain, lossWithoutId } from "./withoutId";

const MAX_RENUMBERINGS = 2;

type SaleRequest = {
  path: string;
  body: JsonRecord;
  /** What earlier attempts have told of a sale that was changed since, the last one first. */
  toldAs?: readonly JsonRecord[];
  /** The same for a backend that doesn't know all of it. */
  plain?: JsonRecord;
};

/**
 * Sends a sale, or anything else that the backend books under the item's id. When another terminal
 * has used the sale's number, the backend gets a new one; here and on the receipt the sale keeps its
 * own.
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
    const request: JsonRecord = bodyOf({ id: item.id, payload }, madeAt);
    const { toldNo } = item;
    if (!toldNo) return request;
    return { ...request, displayNo: toldNo, ...("salesNum" in request && { salesNum: toldNo }) };
  };
  let request = toRequest(body);
  const earlier = [...toldAs];
  let plainer = plain;
  let idempotencyKey = item.id;
  if (isSale(item)) item.toldTable ??= readText(item.payload.tableId);

  const refuse = (note: string) => {
    // Its key is free again, and so is the choice of a number.
    Object.assign(item, { toldNo: undefined, toldAs: undefined });
    return noteRefused(item, note);
  };

  for (let renumberings = 0; ; ) {
    let answer: PushAnswer;
    try {
      answer = await send({ path, body: request, idempotencyKey }, madeAt);
    } catch (error) {
      return noteFailed(item, messageOf(error) || "Gagal mengirim");
    }
    if (answer.ok) return deliver(item, answer, clientId);
    if (isTrouble(answer)) return noteFailed(item, describe(answer));
    if (plainer && isInvalid(answer)) {
      request = toRequest(plainer);
      plainer = undefined;
      idempotencyKey = plainKey(item.id);
      continue;
    }
    if (answer.status !== 409) return refuse(describe(answer));

    const conflict = classify409(answer.body, id);
    const code = conflict.code || "?";
    if (isKeyReused(answer.body)) {
      // One of the earlier attempts has arrived, and only the same request gets its answer.
      const told = earlier.shift();
      if (told) {
        request = toRequest(told);
        continue;
      }
      // Of an order without an id, the merchant would never hear that it is paid.
      const isLost = isSale(item) && !(await getServerOrderIdForSale(salesNumOf(item.payload)));
      if (isLost || item.wasRefused) return refuse(fill(tr("sync.displayConflict"), { code }));
    }
    if (conflict.kind === "duplicate") {
      return deliver(item, answer, clientId, tr("sync.duplicateAcked"));
    }
    // A later change of a sale has to name the sale that it changes.
    const isFinal = conflict.kind === "unknown" || !isSale(item);
    if (isFinal || renumberings === MAX_RENUMBERINGS) {
      return refuse(fill(tr("sync.displayConflict"), { code }));
    }
    try {
      const { branchId, terminalCode } = madeAt;
      item.toldNo = await retryNumber(() => nextDisplayNumber(branchId, terminalCode), 2);
      request = toRequest(body);
      renumberings += 1;
    } catch (error) {
      const err = messageOf(error) || "galat";
      return refuse(fill(tr("sync.displayRenumberFailed"), { code, err }));
    }
  }
}

async function deliver(
  item: OutboxItem,
  { ok, body }: PushAnswer,
  clientId: string,
  note = "",
): Promise<PushOutcome> {
  // Read now: the sale may have moved to another bill while it was on its way.
  const { kind, payload } = item;
  const salesNum = salesNumOf(payload);
  const order = isSale(item) ? await keepOrder(salesNum, body) : null;
  const loss = isSale(item) && !order ? lossWithoutId("order") : "";
  if (loss && ok && isAskedAgain(item)) return "refused";
  if (kind === "order" && salesNum) await clearSale(salesNum);
  await setWatermark(readText(payload.table) || kind, { push: new Date().toISOString() });
  const operations = order ? await operationsAfter(payload, order, clientId) : [];
  for (const next of operations) {
    if (next.op !== KR_OP_SETTLE) continue;
    const owed = { id: settlementItemId(salesNum), kind: "other", payload: next } as const;
    await keepOwedItem(owed, getDb()).catch(noteFailure("keep a sale's settlement"));
  }
  // All at once: a stored list in which the sale is sent and nothing follows would end the matter.
  for (const next of operations) queueOperation(item, next);
  const cancel = isSale(item) ? null : await cancelAfterVoid(item, body);
  if (cancel) queueOperation(item, cancel);
  if (order) queueTicketStatus(order, salesNum);
  const to = readText(payload.tableId);
  if (order && item.toldTable !== to && order.sale?.status !== "void") {
    const at = new Date().toISOString();
    queueOperation(item, { op: KR_OP_MOVE_TABLE, serverId: order.id, salesNum, to, at });
  }
  return noteSent(item, [note, loss].filter(Boolean).join(" "));
}

/** A refusal may come with a status that tells nothing. */
function describe({ status, body }: PushAnswer): string {
  const { code, message } = status < 300 ? beErrorOf(body) : {};
  return [`HTTP ${status}`, code || message].filter(Boolean).join(" - ").slice(0, 160);
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : "";
}
