/**
 * What the backend hears of a sale that was voided or corrected. It is written in the transaction of the
 * change, and queued before anybody is asked: the app may end right after it, or while a manager looks for the
 * PIN. Nobody waits for the backend, and telling it never rejects.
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
  /** Where several orders of the merchant have its number, the one that is meant. */
  orderId?: number;
  reason: string;
  /** The user id of whoever has approved it. */
  approver?: string;
  /** The dishes that were to be voided; undefined for a whole sale. */
  voidLines?: readonly { id: string; qty: number }[];
};

/** What is posted at once, and queued under its `client_id`. */
export type SaleChange = Pick<VoidTold, "salesNum" | "orderId"> & {
  body: JsonRecord & { client_id: string };
  /** The merchant's order goes with the sale. */
  isWhole: boolean;
};

const told = createListeners();

/** Called when the backend has been asked, whatever came of it. */
export const onBackendAsked = told.subscribe;

/** `endsOrder`: nothing is left of an order that its guests were still paying. */
export async function oweVoid(
  { salesNum, orderId, reason, approver, voidLines }: VoidTold,
  endsOrder: boolean,
  notes: RowNotes,
  tx: Statements,
): Promise<SaleChange> {
  // After single dishes the merchant's order keeps its payment. One without a payment would stay open for ever.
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

/** To be called as soon as what is owed has been queued: until then a push might send it too. */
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
    // What is queued goes with the next push.
    noteFailure("tell of a changed sale")(error);
  } finally {
    for (const leaveToPush of kept) leaveToPush();
    told.notify();
  }
}

/** As a rule the opening is just being told. */
const OPENING_CHECKS = 25;
const BETWEEN_CHECKS_MS = 200;

/** A whole sale waits no longer than that for its drawer: only now somebody is there to consent. */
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

/** The merchant knows how a sale was paid. An earlier correction that he has refused would undo that if he took it now. */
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
