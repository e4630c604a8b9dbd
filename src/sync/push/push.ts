import { restoreMerchantSettings } from "../../backend/merchant/syncMerchant";
import {
  fetchPhysicalRows,
  type OutboxRow,
  pruneLocalOnly,
  releaseLocalRows,
} from "../../backend/outbox/changedRows";
import {
  findOutboxItem,
  hydrate,
  isUnsent,
  keepOnly,
  listOutbox,
  type OutboxItem,
  persistOutbox,
  setContact,
  whenMarked,
  whenRestored,
} from "../../backend/outbox/outbox";
import { forgetOwed } from "../../backend/outbox/owedSales";
import { forgetPin } from "../../backend/outbox/queuedPins";
import { initDb } from "../../base/db/database";
import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { createListeners } from "../../base/listeners";
import { fmtDateInTz, fmtTimeInTz } from "../../base/time/format";
import { getCustomBaseUrl, getServerEnv } from "../../session/server";
import { KR_OP_SETTLE } from "../../shop/orders/orderOperations";
import { toGroupPaymentRequest } from "./mapping/groupPayment";
import { pushLightItem } from "./pushItem";
import type { PushOutcome } from "./pushOutcome";
import { startRun } from "./pushRequest";
import { pushPhysicalRow } from "./pushRow";
import { flushPendingRevokes } from "./revokes";
import { isSale, salesNumOf } from "./soldOrders";

/**
 * Sends what the two queues hold, oldest first. Each entry goes out under a key of its own, so that
 * the backend books it once however often it is sent; here it leaves the queue only when the backend
 * has answered.
 */

export type PushResult = { sent: number; failed: number };

const PAUSE_MS = 150;
const MAX_FAILURES_IN_A_ROW = 3;

/** After days without the network the stored list is megabytes long: too much to write for each item. */
const STORE_AFTER = 50;

const pushed = createListeners();

/** Called after a run in which the backend has taken something. */
export const onPushed = pushed.subscribe;

const progress = createListeners();

/** Called at the end of every run, and now and then during a long one. */
export const onPushProgress = progress.subscribe;

let running: Promise<PushResult> | undefined;

/**
 * Joins a run that is under way. Rejects with a message for the user when the device has no server of
 * its own; whatever else goes wrong stands in the entries.
 */
export function pushAll(): Promise<PushResult> {
  running ??= push().finally(() => {
    running = undefined;
  });
  return running;
}

async function push(): Promise<PushResult> {
  hydrate();
  if (getServerEnv() !== "custom") {
    throw new Error("Pilih Server Custom (milik sendiri) di Pengaturan sebelum sync.");
  }
  if (getCustomBaseUrl().trim() === "") throw new Error(tr("sync_no_url"));
  await initDb().catch(() => {});
  await Promise.all([whenRestored(), restoreMerchantSettings()]);
  await whenMarked();

  const delivered: OutboxItem[] = [];
  const result = await walk(delivered);
  await storeProgress(delivered);
  await pruneLocalOnly();
  if (result.sent > 0) pushed.notify();
  await flushPendingRevokes().catch(() => {});
  return result;
}

/** Leaves in `delivered` what was sent since the list was last stored. */
async function walk(delivered: OutboxItem[]): Promise<PushResult> {
  const run = startRun();
  const result = { sent: 0, failed: 0 };
  let failuresInARow = 0;

  function count(outcome: PushOutcome): void {
    if (outcome === "skipped") return;
    if (outcome === "sent") {
      result.sent += 1;
      failuresInARow = 0;
      noteContact();
      return;
    }
    result.failed += 1;
    if (outcome === "failed") failuresInARow += 1;
  }

  for (const { row, id } of await listWork()) {
    if (row) {
      // Two hundred of them would take half an hour. The next item finds out whether the run goes on.
      if (!run.isHanging()) count(await pushPhysicalRow(row, run));
      continue;
    }
    const item = findOutboxItem(id);
    if (!item || !isUnsent(item)) continue;
    count(await pushLightItem(item, run));
    if (!isUnsent(item)) delivered.push(item);
    if (delivered.length === STORE_AFTER) await storeProgress(delivered.splice(0));
    if (failuresInARow >= MAX_FAILURES_IN_A_ROW) break;
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
  }
  return result;
}

type Entry = { id: string; createdAt: string; row?: OutboxRow };

/** Both queues by age. Of the same moment, rows come first. */
async function listWork(): Promise<Entry[]> {
  await releaseLocalRows();
  const rows = await fetchPhysicalRows();
  const entries: Entry[] = [
    ...rows.map((row) => ({ id: row.id, createdAt: row.createdAt ?? "", row })),
    ...listOutbox().filter(isUnsent),
  ];
  return entries.sort(
    (a, b) => Number(a.createdAt > b.createdAt) - Number(a.createdAt < b.createdAt),
  );
}

function noteContact(): void {
  const now = new Date();
  setContact(now.getTime(), `${fmtDateInTz(now, getLang())} ${fmtTimeInTz(now)}`);
}

/**
 * Stores the list, and only then forgets what the sent items needed: an app that ends before the stored
 * list says that they were sent, sends them again.
 */
async function storeProgress(items: readonly OutboxItem[]): Promise<void> {
  trim();
  await persistOutbox();
  for (const item of items) {
    forgetPin(item.id);
    const salesNum = salesNumOf(item.payload);
    if (isSale(item)) await forgetOwed("order", salesNum);
    if (item.payload.op === KR_OP_SETTLE && salesNum) await forgetOwed("settlement", salesNum);
  }
  progress.notify();
}

const MAX_ITEMS = 500;
const MAX_SENT = 100;
const MAX_LOST_SHARES = 100;

/** Keeps everything that waits, and the newest of what was sent. */
function trim(): void {
  const items = listOutbox();
  const waiting = items.filter(isUnsent);
  const lost = waiting.filter(isLostShare);
  const dropped = new Set(lost.slice(0, -MAX_LOST_SHARES));
  const kept = waiting.filter((item) => !dropped.has(item));
  const room = Math.min(MAX_SENT, Math.max(0, MAX_ITEMS - kept.length));
  const sent = items.filter((item) => !isUnsent(item));
  keepOnly([...kept, ...(room > 0 ? sent.slice(-room) : [])]);
}

/** A share of a bill that the backend can't book by itself. The payment of the whole bill covers it. */
function isLostShare({ id, kind, status, payload }: OutboxItem): boolean {
  const isFailedShare = kind === "order" && payload.op === "group-payment" && status === "gagal";
  return isFailedShare && toGroupPaymentRequest(payload, id) === null;
}
