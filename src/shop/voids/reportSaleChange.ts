/**
 * Reports voided and corrected sales to the backend. Each report is stored in the transaction of
 * its change, and queued before the first request. So it isn't lost if the app ends right
 * afterwards, or while a manager looks for the PIN. The user doesn't wait for the backend.
 */

import { ApiPath } from "../../backend/api/apiPath";
import type { ClassifiedAnswer } from "../../backend/api/classifyAnswer";
import { postImmediateForAnswer } from "../../backend/api/postImmediate";
import { mustRefundAwaitDrawer } from "../../backend/outbox/cashSendOrder";
import { isBeingSentDirectly, lockForDirectSend } from "../../backend/outbox/directSends";
import { type OrderAction, salesNumOf } from "../../backend/outbox/entries";
import { requestBodyOf } from "../../backend/outbox/itemBody";
import {
  enqueueOutbox,
  enqueueSync,
  listOutbox,
  persistOutbox,
  removeOutboxItem,
} from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { mustFollowEarlierEntry } from "../../backend/outbox/sendOrder";
import type { TransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { findUnsentItems, listUnsentItems } from "../../backend/outbox/unsentItems";
import type { Statements } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import { type JsonRecord, readId } from "../../base/reading";
import { markSaleSynced } from "../sales/markSaleSynced";
import { releaseVouchers } from "./releaseVouchers";
import {
  type AskForPin,
  createCancelAfterVoid,
  createCancelRequest,
  findBackendOrderId,
  findQueuedVoid,
  isSaleUnsent,
  voidBackendOrder,
  withBackendOrderId,
} from "./voidBackendOrder";

export type VoidReport = {
  salesNum: string;
  /** The backend's order id. It is only set if several orders have this sales number. */
  orderId?: number;
  reason: string;
  /** The user id of the supervisor who has approved the void. */
  approver?: string;
  /** The dishes to void; undefined if the whole sale is voided. */
  voidLines?: readonly { id: string; qty: number }[];
};

/**
 * A void or a corrected payment method, as it is sent to the backend. It is also queued, with its
 * `client_id` as the id of the queue entry.
 */
export type SaleChange = Pick<VoidReport, "salesNum" | "orderId"> & {
  body: JsonRecord & { client_id: string };
  /**
   * Whether the sale's order in the backend must be voided too. True if the whole sale is voided in
   * one step, or if the last dish of a sale is voided that wasn't fully paid.
   */
  isWhole: boolean;
};

const reportEndListeners = createListeners();

/**
 * Calls the listener each time `reportSaleChange` has ended, whether the backend has accepted the
 * change or it is still queued.
 */
export const onSaleReportEnded = reportEndListeners.subscribe;

/**
 * Writes the report of a void in the transaction that voids the dishes. Once the transaction has
 * succeeded, pass the result to `reportSaleChange`. `endsOrder`: whether the void leaves no dish on
 * a sale that wasn't fully paid.
 */
export async function writeVoidReport(
  { salesNum, orderId, reason, approver, voidLines }: VoidReport,
  endsOrder: boolean,
  outbox: TransactionOutbox,
  tx: Statements,
): Promise<SaleChange> {
  // If the dishes of a paid sale are voided one by one, its order in the backend keeps the payment.
  // An order that isn't fully paid would stay open there for ever, so it is voided with its last
  // dish.
  const isWhole = !voidLines || endsOrder;
  const serverId = isWhole ? (orderId ?? (await findBackendOrderId(salesNum, tx))) : null;
  const change: OrderAction = {
    action: "void",
    no: salesNum,
    ...(orderId && { orderId }),
    reason,
    ...(voidLines && {
      salesNum,
      voidLines: voidLines.map(({ id, qty }) => ({ id, qty })),
    }),
    ...(approver && { approvedBy: approver }),
    ...(isWhole && !serverId && !isSaleUnsent(salesNum) && { isOrderUnknown: true }),
  };
  const report = await writeChangeReport(salesNum, change, outbox);
  if (serverId && !findQueuedVoid(salesNum, orderId)) {
    await outbox.addEntry("other", createCancelRequest({ salesNum, serverId, reason }));
  }
  return { ...report, isWhole };
}

export const writePaymentCorrectionReport = (
  salesNum: string,
  method: string,
  outbox: TransactionOutbox,
  orderId?: number,
) => {
  const change = { action: "change-payment", no: salesNum, method } as const;
  return writeChangeReport(salesNum, { ...change, ...(orderId && { orderId }) }, outbox);
};

async function writeChangeReport(
  salesNum: string,
  change: OrderAction,
  outbox: TransactionOutbox,
): Promise<SaleChange> {
  const body = { ...change, client_id: uuidv7() };
  await outbox.addEntry("order", { ...body, salesNum }, body.client_id);
  return { salesNum, orderId: change.orderId, body, isWhole: false };
}

/**
 * Sends a change to the backend. Call it right after the change was queued: later, a push might
 * send it at the same time. If the backend refuses the change or can't be reached, the change stays
 * queued. Never rejects.
 */
export async function reportSaleChange(
  { salesNum, orderId, body, isWhole }: SaleChange,
  promptPin?: AskForPin,
): Promise<void> {
  const id = body.client_id;
  const unlocks = [lockForDirectSend(id)];
  void releaseVouchers(salesNum);
  try {
    const queuedVoid = isWhole ? findQueuedVoid(salesNum, orderId) : undefined;
    let orderVoid: OutboxItem | undefined =
      queuedVoid && !isBeingSentDirectly(queuedVoid.id) ? queuedVoid : undefined;
    if (orderVoid) unlocks.push(lockForDirectSend(orderVoid.id));
    await persistOutbox();

    const change = listUnsentItems().find((item) => item.id === id);
    const mustWait =
      !change || mustFollowEarlierEntry(change) || (await mustAwaitOpening(change, isWhole));
    const answer = mustWait ? null : await postChange(change);
    if (change && answer?.is === "taken") {
      const cancel = await createCancelAfterVoid(change, answer.body);
      if (cancel) {
        const queued = enqueueSync("other", cancel);
        unlocks.push(lockForDirectSend(queued.id));
        orderVoid = queued;
      }
      deleteRefusedCorrections(change);
      removeOutboxItem(id);
      await markSaleSynced(salesNum);
    } else if (isWhole) {
      await enqueueOutbox("tr_saleshead", salesNum, "update");
    }
    if (orderVoid && !mustFollowEarlierEntry(orderVoid))
      await voidBackendOrder(orderVoid, promptPin);
  } catch (error) {
    // The next push sends what is still queued.
    logAndReturn("report a changed sale")(error);
  } finally {
    for (const unlock of unlocks) unlock();
    reportEndListeners.notify();
  }
}

/**
 * How many times to check whether the backend already has the opening of the cash drawer. Usually
 * it is being sent at this moment.
 */
const MAX_OPENING_CHECKS = 25;
const CHECK_INTERVAL_MS = 200;

/**
 * Whether the change must stay queued until the backend has the opening of the cash drawer. For a
 * whole sale, this waits five seconds at most, and then the change is sent anyway: the backend may
 * ask for a manager's PIN, and the manager is only here now.
 */
async function mustAwaitOpening(change: OutboxItem, isWhole: boolean): Promise<boolean> {
  for (let check = 0; await mustRefundAwaitDrawer(change); check += 1) {
    if (!isWhole) return true;
    if (check === MAX_OPENING_CHECKS) return false;
    await new Promise((resolve) => setTimeout(resolve, CHECK_INTERVAL_MS));
  }
  return false;
}

async function postChange(change: OutboxItem): Promise<ClassifiedAnswer> {
  const { id } = change;
  const { payload, plain } = await withBackendOrderId(change);
  const fallbackBody = plain && requestBodyOf({ id, payload: plain });
  return postImmediateForAnswer(
    ApiPath.pushOrderFinish,
    requestBodyOf({ id, payload }),
    fallbackBody,
  );
}

/**
 * Removes refused corrections of a sale's payment method from the outbox, once the backend has
 * accepted a newer one (`change`). Otherwise, a later push could send them again and undo the newer
 * one. Does nothing for other changes, such as a void.
 */
export function deleteRefusedCorrections(change: OutboxItem): void {
  if (change.payload.action !== "change-payment") return;
  const salesNum = salesNumOf(change.payload);
  const orderId = readId(change.payload.orderId) ?? undefined;
  const all = listOutbox();
  const corrections = findUnsentItems("order-change", {
    salesNum,
    orderId,
    action: "change-payment",
  });
  for (const other of corrections) {
    if (other.isRefused && all.indexOf(other) < all.indexOf(change)) removeOutboxItem(other.id);
  }
}
