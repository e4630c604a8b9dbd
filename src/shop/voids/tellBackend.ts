import { ApiPath } from "../../backend/api/apiPath";
import { postImmediate } from "../../backend/api/postImmediate";
import { isAskedLive, keepFromPush } from "../../backend/outbox/askedLive";
import {
  dropItem,
  enqueueOutbox,
  enqueueSync,
  persistOutbox,
  whenRestored,
} from "../../backend/outbox/outbox";
import { markClean } from "../../base/db/syncMarks";
import { uuidv7 } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import type { JsonRecord } from "../../base/reading";
import { type AskForPin, queueOrderVoid, takeOrderBack } from "./merchantOrder";
import { releaseVouchers } from "./releaseVouchers";
import { isChangeWaiting, isSaleWaiting } from "./waitingItems";

/**
 * What the backend hears of a sale that was voided or corrected. Everything is queued before anybody is
 * asked: the app may end while a manager looks for the PIN. Nobody waits for it, and nothing here rejects.
 */

export type VoidTold = {
  salesNum: string;
  reason: string;
  /** The user id of whoever has approved it. */
  approver?: string;
  /** The dishes that were to be voided; undefined for a whole sale. */
  voidLines?: readonly { id: string; qty: number }[];
  /** Nothing is left of the sale. */
  isFull: boolean;
};

const told = createListeners();

/** Called when the backend has been asked, whatever came of it. */
export const onBackendAsked = told.subscribe;

export async function tellOfVoid(
  { salesNum, reason, approver, voidLines, isFull }: VoidTold,
  promptPin?: AskForPin,
): Promise<void> {
  if (isFull) void releaseVouchers(salesNum);
  const change = { action: "void", no: salesNum, reason };
  const approval = approver && { approvedBy: approver };
  // After single dishes the merchant's order keeps its payment.
  await (voidLines
    ? tell(salesNum, { ...change, salesNum, voidLines, ...approval })
    : tell(salesNum, { ...change, ...approval }, { reason, promptPin }));
}

export async function tellOfPayChange(salesNum: string, method: string): Promise<void> {
  await tell(salesNum, { action: "change-payment", no: salesNum, method });
}

async function tell(
  salesNum: string,
  change: JsonRecord,
  whole?: { reason: string; promptPin?: AskForPin },
): Promise<void> {
  const body = { ...change, client_id: uuidv7() };
  const { id } = enqueueSync("order", { ...body, salesNum }, body.client_id);
  const kept = [keepFromPush(id)];
  try {
    await whenRestored();
    const order = whole ? await queueOrderVoid(salesNum, whole.reason) : null;
    const isFree = order !== null && !isAskedLive(order.id);
    if (isFree) kept.push(keepFromPush(order.id));
    await persistOutbox();

    // The backend must hear of a sale before it hears that the sale has changed.
    const mayAsk = !isSaleWaiting(salesNum);
    const mayPost = mayAsk && !isChangeWaiting(salesNum, id);
    if (mayPost && (await postImmediate(ApiPath.pushOrderFinish, body))) {
      dropItem(id);
      await markClean("tr_saleshead", salesNum);
    } else if (whole) {
      await enqueueOutbox("tr_saleshead", salesNum, "update");
    }
    if (mayAsk && isFree) await takeOrderBack(order, whole?.promptPin);
  } catch {
    // What is queued goes with the next push.
  } finally {
    for (const leaveToPush of kept) leaveToPush();
    told.notify();
  }
}
