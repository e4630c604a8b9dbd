/**
 * Reports voided and corrected sales to the backend. Each report is stored in the transaction of
 * its change, and queued before the first request. So it isn't lost if the app ends right
 * afterwards, or while a manager looks for the PIN. The user doesn't wait for the backend, and
 * reporting never rejects.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { askImmediate } from "../../backend/api/postImmediate";
import type { Verdict } from "../../backend/api/verdict";
import { isAskedLive, keepFromPush } from "../../backend/outbox/askedLive";
import { isBackAheadOfDrawer } from "../../backend/outbox/drawerLine";
import { type OrderAction, salesNumOf } from "../../backend/outbox/entries";
import { bodyOf } from "../../backend/outbox/itemBody";
import {
  dropItem,
  enqueueOutbox,
  enqueueSync,
  listOutbox,
  persistOutbox,
} from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import type { RowNotes } from "../../backend/outbox/rowNotes";
import { isBehindNews } from "../../backend/outbox/saleLine";
import { findWaiting, listWaiting } from "../../backend/outbox/waiting";
import type { Statements } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import { type JsonRecord, readId } from "../../base/reading";
import { clearSale } from "../sales/clearSale";
import {
  type AskForPin,
  cancelAfterVoid,
  cancelOf,
  findOrder,
  findWaitingVoid,
  isSaleUnsent,
  takeOrderBack,
  withOrder,
} from "./merchantOrder";
import { releaseVouchers } from "./releaseVouchers";

export type VoidTold = {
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
 * A change of a sale that is sent to the backend at once. It is also queued, with its `client_id`
 * as the id of the queue entry.
 */
export type SaleChange = Pick<VoidTold, "salesNum" | "orderId"> & {
  body: JsonRecord & { client_id: string };
  /** Whether the whole sale is void, so that its order in the backend must be voided too. */
  isWhole: boolean;
};

const told = createListeners();

/** Calls the listener each time a change was sent, whether or not the backend has accepted it. */
export const onBackendAsked = told.subscribe;

/**
 * Writes the report of a void in the transaction that voids the dishes. Afterwards, pass the result
 * to `tellOfChange`. `endsOrder`: whether the last dish of an order is voided that wasn't fully
 * paid.
 */
export async function oweVoid(
  { salesNum, orderId, reason, approver, voidLines }: VoidTold,
  endsOrder: boolean,
  notes: RowNotes,
  tx: Statements,
): Promise<SaleChange> {
  // If the dishes of a paid sale are voided one by one, its order in the backend keeps the payment.
  // An order that isn't fully paid would stay open there for ever, so it is voided with its last
  // dish.
  const isWhole = !voidLines || endsOrder;
  const serverId = isWhole ? (orderId ?? (await findOrder(salesNum, tx))) : null;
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
  const owed = await oweChange(salesNum, change, notes);
  if (serverId && !findWaitingVoid(salesNum, orderId)) {
    await notes.owe("other", cancelOf({ salesNum, serverId, reason }));
  }
  return { ...owed, isWhole };
}

export const owePayChange = (
  salesNum: string,
  method: string,
  notes: RowNotes,
  orderId?: number,
) => {
  const change = { action: "change-payment", no: salesNum, method } as const;
  return oweChange(salesNum, { ...change, ...(orderId && { orderId }) }, notes);
};

async function oweChange(
  salesNum: string,
  change: OrderAction,
  notes: RowNotes,
): Promise<SaleChange> {
  const body = { ...change, client_id: uuidv7() };
  await notes.owe("order", { ...body, salesNum }, body.client_id);
  return { salesNum, orderId: change.orderId, body, isWhole: false };
}

/**
 * Sends a change to the backend. Call it as soon as the change is queued. Later, a push might send
 * it at the same time. If the request fails, the change stays queued.
 */
export async function tellOfChange(
  { salesNum, orderId, body, isWhole }: SaleChange,
  promptPin?: AskForPin,
): Promise<void> {
  const id = body.client_id;
  const kept = [keepFromPush(id)];
  void releaseVouchers(salesNum);
  try {
    const waiting = isWhole ? findWaitingVoid(salesNum, orderId) : undefined;
    let order: OutboxItem | undefined = waiting && !isAskedLive(waiting.id) ? waiting : undefined;
    if (order) kept.push(keepFromPush(order.id));
    await persistOutbox();

    const change = listWaiting().find((item) => item.id === id);
    const isLeft = !change || isBehindNews(change) || (await isAheadOfOpening(change, isWhole));
    const answer = isLeft ? null : await postChange(change);
    if (change && answer?.is === "taken") {
      const cancel = await cancelAfterVoid(change, answer.body);
      if (cancel) {
        const queued = enqueueSync("other", cancel);
        kept.push(keepFromPush(queued.id));
        order = queued;
      }
      forgetRefusedBefore(change);
      dropItem(id);
      await clearSale(salesNum);
    } else if (isWhole) {
      await enqueueOutbox("tr_saleshead", salesNum, "update");
    }
    if (order && !isBehindNews(order)) await takeOrderBack(order, promptPin);
  } catch (error) {
    // The next push sends what is still queued.
    noteFailure("tell of a changed sale")(error);
  } finally {
    for (const leaveToPush of kept) leaveToPush();
    told.notify();
  }
}

/**
 * How often to check whether the backend already has the opening of the cash drawer. Usually it is
 * being sent at this moment.
 */
const OPENING_CHECKS = 25;
const BETWEEN_CHECKS_MS = 200;

/**
 * Whether the change must stay queued until the backend has the opening of the cash drawer. For a
 * whole sale, this waits five seconds at most: the backend may ask for a manager's PIN, and the
 * manager is only here now.
 */
async function isAheadOfOpening(change: OutboxItem, isWhole: boolean): Promise<boolean> {
  for (let check = 0; await isBackAheadOfDrawer(change); check += 1) {
    if (!isWhole) return true;
    if (check === OPENING_CHECKS) return false;
    await new Promise((resolve) => setTimeout(resolve, BETWEEN_CHECKS_MS));
  }
  return false;
}

async function postChange(change: OutboxItem): Promise<Verdict> {
  const { id } = change;
  const { payload, plain } = await withOrder(change);
  const otherwise = plain && bodyOf({ id, payload: plain });
  return askImmediate(ApiPath.pushOrderFinish, bodyOf({ id, payload }), otherwise);
}

/**
 * Deletes earlier corrections of the sale's payment method that the backend has refused. Call it
 * when the backend has accepted `change`. If it accepted an earlier correction later, that would
 * undo this one.
 */
export function forgetRefusedBefore(change: OutboxItem): void {
  if (change.payload.action !== "change-payment") return;
  const salesNum = salesNumOf(change.payload);
  const orderId = readId(change.payload.orderId) ?? undefined;
  const all = listOutbox();
  const others = findWaiting("order-change", { salesNum, orderId, action: "change-payment" });
  for (const other of others) {
    if (other.isRefused && all.indexOf(other) < all.indexOf(change)) dropItem(other.id);
  }
}
