/**
 * Sends what the two queues hold, oldest first. Each entry goes out under a key of its own, so that
 * the backend books it once however often it is sent; here it leaves the queue only when the backend
 * has answered.
 */

import { restoreMerchantSettings } from "../../backend/merchant/syncMerchant";
import { isAskedLive } from "../../backend/outbox/askedLive";
import { isRowWaiting, pruneLocalOnly } from "../../backend/outbox/changedRows";
import {
  hydrate,
  isUnsent,
  isWaiting,
  persistOutbox,
  setContact,
  whenMarked,
  whenRestored,
} from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { forgetOwedItem } from "../../backend/outbox/owedItems";
import { keysOfItem, keysOfRow, noteAnswered, noteVainTry } from "../../backend/outbox/patience";
import { forgetPin } from "../../backend/outbox/queuedPins";
import { initDb } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { createListeners } from "../../base/listeners";
import { fmtMomentInTz } from "../../base/time/format";
import { getCustomBaseUrl, getServerEnv } from "../../session/server";
import { pace } from "./pace";
import { pushLightItem } from "./pushItem";
import { logTroubles } from "./pushLog";
import { noteFailed, type PushOutcome } from "./pushOutcome";
import { type PushRun, startRun } from "./pushRequest";
import { pushPhysicalRow } from "./pushRow";
import { addressOf, beginWork, type Entry, kindOf, mustWait } from "./pushWork";
import { flushPendingRevokes } from "./revokes";
import { trimOutbox } from "./trimOutbox";

export type PushResult = { sent: number; failed: number };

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

/** Resolves when no run is under way. */
export async function whenPushed(): Promise<void> {
  await running?.catch(() => null);
}

async function push(): Promise<PushResult> {
  hydrate();
  if (getServerEnv() !== "custom") {
    throw new Error(tr("sync_need_custom"));
  }
  if (getCustomBaseUrl().trim() === "") throw new Error(tr("sync_no_url"));
  await initDb().catch(noteFailure("open the database for a push"));
  await Promise.all([whenRestored(), restoreMerchantSettings()]);
  await whenMarked();

  const delivered: OutboxItem[] = [];
  const result = await walk(delivered);
  await storeProgress(delivered);
  await pruneLocalOnly();
  if (result.sent > 0) pushed.notify();
  await flushPendingRevokes().catch(noteFailure("tell of earlier sign-outs"));
  return result;
}

/** Leaves in `delivered` what was sent since the list was last stored. */
async function walk(delivered: OutboxItem[]): Promise<PushResult> {
  const run = startRun();
  const work = await beginWork();
  const result = { sent: 0, failed: 0 };
  const troubles = new Set<string>();
  let failuresInARow = 0;
  /** The addresses of these. */
  const failed = new Set<string>();

  async function send(entry: Entry): Promise<PushOutcome> {
    const { row, item } = entry;
    const isLeft = row
      ? !isAskedLive(row.orderID) && (await isRowWaiting(row.id))
      : isWaiting(item) && !(await mustWait(item));
    if (!isLeft) return "skipped";
    const outcome = await (row ? pushPhysicalRow(row, run) : sendItem(item, run));
    const keys = row ? keysOfRow(row) : keysOfItem(item);
    if (outcome === "failed") noteVainTry(keys, run.isSilent());
    else if (outcome !== "skipped") noteAnswered(keys);
    if (outcome === "sent") {
      result.sent += 1;
      failuresInARow = 0;
      failed.clear();
      noteContact();
    } else if (outcome !== "skipped") {
      result.failed += 1;
      if (outcome === "failed") {
        failuresInARow += 1;
        failed.add(addressOf(entry));
      }
      troubles.add(`${kindOf(entry)} ${outcome}`);
    }
    if (item && !isUnsent(item)) delivered.push(item);
    if (delivered.length === STORE_AFTER) await storeProgress(delivered.splice(0));
    return outcome;
  }

  /** One address may fail all day, or neighbours may each have a trouble of their own. Neither holds up the rest. */
  async function isOtherwiseHeard(): Promise<boolean> {
    for (let entry = work.takeOther(failed); entry; entry = work.takeOther(failed)) {
      const outcome = await send(entry);
      if (outcome !== "skipped") return outcome !== "failed";
    }
    return false;
  }

  try {
    for (let entry = work.take(); entry; entry = work.take()) {
      // Two hundred of them would take half an hour. The next item finds out whether the run goes on.
      if (entry.row && run.isHanging()) continue;
      const outcome = await send(entry);
      if (entry.row) continue;
      // What wasn't tried tells nothing of the backend.
      const isInDoubt = outcome !== "skipped" && failuresInARow >= MAX_FAILURES_IN_A_ROW;
      if (isInDoubt && !(await isOtherwiseHeard())) break;
      await new Promise((resolve) => setTimeout(resolve, pace.betweenItemsMs));
    }
  } finally {
    work.end();
  }
  await logTroubles(result, troubles);
  return result;
}

/** What one entry fails at, such as a database that can't be read, stops none of the others. */
function sendItem(item: OutboxItem, run: PushRun): Promise<PushOutcome> {
  return pushLightItem(item, run).catch((error) => {
    noteFailure("send an entry of the outbox")(error);
    return noteFailed(item, error instanceof Error ? error.message : "");
  });
}

function noteContact(): void {
  const now = new Date();
  setContact(now.getTime(), fmtMomentInTz(now, getLang()));
}

/**
 * Stores the list, and only then forgets what the sent items needed: an app that ends before the stored
 * list says that they were sent, sends them again.
 */
async function storeProgress(items: readonly OutboxItem[]): Promise<void> {
  trimOutbox();
  await persistOutbox();
  for (const item of items) {
    forgetPin(item.id);
    await forgetOwedItem(item.id);
  }
  progress.notify();
}
