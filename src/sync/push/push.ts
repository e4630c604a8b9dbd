/**
 * Sends the two queues to the backend: changed rows and the outbox. Each entry has a key of its
 * own, so that the backend books it only once, however often it is sent. A sent entry leaves its
 * queue only after the backend has answered.
 */

import { restoreMerchantSettings } from "../../backend/merchant/syncMerchant";
import { isEntryQueued } from "../../backend/outbox/changedRows";
import { isBeingSentDirectly } from "../../backend/outbox/directSends";
import {
  clearFailedTries,
  countFailedTry,
  failureKeysOfItem,
  failureKeysOfRow,
} from "../../backend/outbox/failedTries";
import { pruneLocalOnly } from "../../backend/outbox/localRows";
import {
  hydrate,
  isStillQueued,
  isUnsent,
  persistOutbox,
  setLastContact,
  whenRestored,
  whenUnsentItemsMarked,
} from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { deleteQueuedPin } from "../../backend/outbox/queuedPins";
import { deleteStoredEntry } from "../../backend/outbox/storedEntries";
import { initDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { createListeners } from "../../base/listeners";
import { fmtMomentInTz } from "../../base/time/format";
import { getCustomBaseUrl, getServerEnv } from "../../session/server";
import { deleteOldSentEntries } from "./deleteOldSentEntries";
import { pushLightItem } from "./pushItem";
import { logPushFailures } from "./pushLog";
import { markFailed, type PushOutcome } from "./pushOutcome";
import { type PushRun, startPushRun } from "./pushRequest";
import { pushPhysicalRow } from "./pushRow";
import { pushTiming } from "./pushTiming";
import {
  createWorkList,
  entryNameForLog,
  mustStayQueued,
  type QueueEntry,
  routeKeyOf,
} from "./pushWorkList";
import { flushPendingRevokes } from "./unreportedSignOuts";

export type PushResult = { sent: number; failed: number };

const MAX_FAILURES_IN_A_ROW = 3;

/**
 * How many sent entries are collected before the queue is stored. The queue isn't stored after each
 * entry, because it is megabytes long after days without a network.
 */
const STORE_AFTER = 50;

const pushListeners = createListeners();

/** Calls the listener after each push that has sent at least one entry. */
export const onPushed = pushListeners.subscribe;

const progressListeners = createListeners();

/** Calls the listener at the end of each run, and regularly during a long one. */
export const onPushProgress = progressListeners.subscribe;

let runningPush: Promise<PushResult> | undefined;

/**
 * Sends the outbox and the changed rows, or joins a push that is already running. Entries may be
 * left for another push (see `pushUntilEmpty`). Rejects with a message for the user if no
 * merchant's server is set on this device. Other errors are stored in the entries that have failed.
 */
export function pushAll(): Promise<PushResult> {
  runningPush ??= push().finally(() => {
    runningPush = undefined;
  });
  return runningPush;
}

/** Resolves when the running push has ended; immediately if none is running. */
export async function whenPushed(): Promise<void> {
  await runningPush?.catch(() => null);
}

async function push(): Promise<PushResult> {
  hydrate();
  if (getServerEnv() !== "custom") {
    throw new Error(tr("sync_need_custom"));
  }
  if (getCustomBaseUrl().trim() === "") throw new Error(tr("sync_no_url"));
  await initDb().catch(logAndReturn("open the database for a push"));
  await Promise.all([whenRestored(), restoreMerchantSettings()]);
  await whenUnsentItemsMarked();

  const delivered: OutboxItem[] = [];
  const result = await sendAll(delivered);
  await storeProgress(delivered);
  await pruneLocalOnly();
  if (result.sent > 0) pushListeners.notify();
  await flushPendingRevokes().catch(logAndReturn("report earlier sign-outs"));
  return result;
}

/** Sends the entries one by one. Collects the sent ones in `delivered` until they are stored. */
async function sendAll(delivered: OutboxItem[]): Promise<PushResult> {
  const run = startPushRun();
  const work = await createWorkList();
  const result = { sent: 0, failed: 0 };
  const troubles = new Set<string>();
  let failuresInARow = 0;
  /** The routes of the entries that have failed in a row. */
  const failedRoutes = new Set<string>();

  async function send(entry: QueueEntry): Promise<PushOutcome> {
    const { row, item } = entry;
    const canSend = row
      ? !isBeingSentDirectly(row.orderID) && (await isEntryQueued(row.id))
      : isStillQueued(item) && !(await mustStayQueued(item));
    if (!canSend) return "skipped";
    const outcome = await (row ? pushPhysicalRow(row, run) : sendItem(item, run));
    const keys = row ? failureKeysOfRow(row) : failureKeysOfItem(item);
    if (outcome === "failed") countFailedTry(keys, run.isSilent(), run.lastGoodAnswer());
    else if (outcome !== "skipped") clearFailedTries(keys);
    if (outcome === "sent") {
      result.sent += 1;
      failuresInARow = 0;
      failedRoutes.clear();
      storeLastContact();
    } else if (outcome !== "skipped") {
      result.failed += 1;
      if (outcome === "failed") {
        failuresInARow += 1;
        failedRoutes.add(routeKeyOf(entry));
      }
      troubles.add(`${entryNameForLog(entry)} ${outcome}`);
    }
    if (item && !isUnsent(item)) delivered.push(item);
    if (delivered.length === STORE_AFTER) await storeProgress(delivered.splice(0));
    return outcome;
  }

  /**
   * Sends further entries, until one of them shows whether the backend still answers. Entries for
   * routes that haven't failed yet come first. Call it after several entries have failed in a row:
   * one route may fail all day, or several entries may each have a fault of their own. Such
   * failures must not hold up the rest.
   */
  async function doesBackendAnswer(): Promise<boolean> {
    for (let entry = work.takeOther(failedRoutes); entry; entry = work.takeOther(failedRoutes)) {
      const outcome = await send(entry);
      if (outcome !== "skipped") return outcome !== "failed";
    }
    return false;
  }

  try {
    for (let entry = work.take(); entry; entry = work.take()) {
      // Skips the remaining rows if the last requests have timed out: two hundred of them would
      // take half an hour. The next entry of the outbox shows whether the run can go on.
      if (entry.row && run.isHanging()) continue;
      const outcome = await send(entry);
      if (entry.row) continue;
      // An entry that wasn't tried says nothing about the backend.
      const isInDoubt = outcome !== "skipped" && failuresInARow >= MAX_FAILURES_IN_A_ROW;
      if (isInDoubt && !(await doesBackendAnswer())) break;
      await new Promise((resolve) => setTimeout(resolve, pushTiming.betweenItemsMs));
    }
  } finally {
    work.end();
  }
  await logPushFailures(result, troubles);
  return result;
}

/**
 * Sends one entry. An error, for example of the database, is stored in this entry and doesn't stop
 * the others.
 */
function sendItem(item: OutboxItem, run: PushRun): Promise<PushOutcome> {
  return pushLightItem(item, run).catch((error) => {
    logAndReturn("send an entry of the outbox")(error);
    return markFailed(item, error instanceof Error ? error.message : "");
  });
}

function storeLastContact(): void {
  const now = new Date();
  setLastContact(now.getTime(), fmtMomentInTz(now, getLang()));
}

/**
 * Stores the queue, and only then deletes the PINs and the safety copies of the sent entries. If
 * the app ends before the queue is stored, these entries are sent again.
 */
async function storeProgress(items: readonly OutboxItem[]): Promise<void> {
  deleteOldSentEntries();
  await persistOutbox();
  for (const item of items) {
    deleteQueuedPin(item.id);
    await deleteStoredEntry(item.id);
  }
  progressListeners.notify();
}
