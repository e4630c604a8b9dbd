/** Pushes every five minutes while something waits, soon after each sale, and once the backend is back. */

import { onReturn } from "../../backend/api/onReturn";
import { countPhysicalQueue } from "../../backend/outbox/changedRows";
import { pendingCount, whenRestored } from "../../backend/outbox/outbox";
import { initDb, queryFirst } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { repeat } from "../../base/repeat";
import { getJSON, setJSON } from "../../base/store";
import { isOpenElsewhere } from "../../platform/database";
import { readNetworkState } from "../../platform/network";
import { getServerEnv } from "../../session/server";
import { isLoggedIn } from "../../session/session";
import { whenPushed } from "./push";
import { pushSoon } from "./pushSoon";
import { pushThrough } from "./pushThrough";

export const SYNC_OPTS_KEY = "tamboru.sync.opts";

export type SyncOptions = { autoSync: boolean; syncOnWifi: boolean };

export const DEFAULT_SYNC_OPTIONS: SyncOptions = { autoSync: true, syncOnWifi: false };

const INTERVAL_MS = 300_000;

/** Pushes again and again, until the function that it gives is called. */
const autoSync = repeat;

let stop = () => {};
let applied = "";

/** The same choice again changes nothing: a push that is to come soon would be forgotten. */
export function applyAutoSyncPrefs({ auto, wifiOnly }: { auto: boolean; wifiOnly: boolean }): void {
  const prefs = `${auto} ${wifiOnly}`;
  if (prefs === applied) return;
  applied = prefs;
  stop();
  const push = () => pushWaiting(wifiOnly).catch(noteFailure("push by itself"));
  const pushRest = () => pushLeftBehind(wifiOnly).catch(noteFailure("push what was left behind"));
  const stops = auto ? [autoSync(INTERVAL_MS, push), pushSoon(push), onReturn(pushRest)] : [];
  stop = () => {
    for (const end of stops) end();
  };
}

async function loadSyncOptions(): Promise<SyncOptions> {
  const stored = await getJSON<Partial<SyncOptions> | null>(SYNC_OPTS_KEY, DEFAULT_SYNC_OPTIONS);
  return { autoSync: stored?.autoSync !== false, syncOnWifi: stored?.syncOnWifi === true };
}

export async function restoreAutoSyncPrefs(): Promise<SyncOptions> {
  const options = await loadSyncOptions();
  apply(options);
  return options;
}

export function changeSyncOptions(options: SyncOptions): void {
  void setJSON(SYNC_OPTS_KEY, options);
  apply(options);
}

const apply = ({ autoSync, syncOnWifi }: SyncOptions) =>
  applyAutoSyncPrefs({ auto: autoSync, wifiOnly: syncOnWifi });

/**
 * Once the backend is back: pushes what waits, also what has failed before, if the user lets the device push
 * by itself. A run that is under way began without the backend, and may have been in vain.
 */
export async function pushAfterOutage(): Promise<void> {
  if (!(await loadSyncOptions()).autoSync) return;
  await whenPushed();
  await pushOverWifi();
}

/** Pushes now, unless this connection is one that the user keeps for other things. */
export async function pushOverWifi(): Promise<void> {
  const { syncOnWifi } = await loadSyncOptions();
  if (await mayPush(syncOnWifi)) await pushThrough();
}

async function pushWaiting(wifiOnly: boolean): Promise<void> {
  if (!(await mayPush(wifiOnly))) return;
  if (pendingCount() > 0 || (await hasWaitingRow())) await pushThrough();
}

/** A run that is under way may have passed what it couldn't send. Who isn't signed in pushes by signing in. */
async function pushLeftBehind(wifiOnly: boolean): Promise<void> {
  if (!isLoggedIn()) return;
  await whenPushed();
  await whenRestored();
  const isLeft = pendingCount() > 0 || (await countPhysicalQueue()) > 0;
  if (isLeft && (await mayPush(wifiOnly))) await pushThrough();
}

async function mayPush(wifiOnly: boolean): Promise<boolean> {
  if (getServerEnv() !== "custom" || !(await wifiOk(wifiOnly))) return false;
  // The browser tab that has the database looks after the queue. Another would write an older one.
  return !(await initDb().then(() => false, isOpenElsewhere));
}

/** Rows that failed wait for the next push that has another reason. */
async function hasWaitingRow(): Promise<boolean> {
  try {
    const row = await queryFirst<{ n: number }>(
      "SELECT COUNT(*) AS n FROM tr_kvoprocessqueue WHERE status = 'antre'",
    );
    return (row?.n ?? 0) > 0;
  } catch {
    return true;
  }
}

/** Whether the connection is one that may be used. Who can't tell, allows it. */
export async function wifiOk(wifiOnly: boolean): Promise<boolean> {
  if (!wifiOnly) return true;
  try {
    const { isConnected, type } = await readNetworkState();
    if (isConnected === false) return false;
    const name = (type ?? "").toUpperCase();
    return ["", "UNKNOWN", "WIFI", "ETHERNET"].includes(name);
  } catch {
    return true;
  }
}
