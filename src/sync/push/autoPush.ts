/**
 * Pushes automatically: every five minutes while entries are queued, soon after each sale, and when
 * the backend can be reached again.
 */

import { onBackendReturn } from "../../backend/api/onBackendReturn";
import { countPhysicalQueue, countUntriedRows } from "../../backend/outbox/changedRows";
import { pendingCount, whenRestored } from "../../backend/outbox/outbox";
import { callRepeatedly } from "../../base/callRepeatedly";
import { initDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { readRecord } from "../../base/reading";
import { getJSON, setJSON } from "../../base/store";
import { isOpenInOtherTab } from "../../platform/database";
import { readNetworkState } from "../../platform/network";
import { getServerEnv } from "../../session/server";
import { isLoggedIn } from "../../session/session";
import { whenPushed } from "./push";
import { pushSoonAfterSales } from "./pushSoonAfterSales";
import { pushUntilEmpty } from "./pushUntilEmpty";

export const SYNC_OPTS_KEY = "tamboru.sync.opts";

export type SyncOptions = { auto: boolean; wifiOnly: boolean };

const INTERVAL_MS = 300_000;

let stopAutoPush = () => {};
let appliedPrefs = "";

/**
 * Starts or stops the automatic push. Does nothing if the options haven't changed: a restart would
 * cancel a push that is about to start.
 */
export function applyAutoSyncPrefs({ auto, wifiOnly }: SyncOptions): void {
  const prefs = `${auto} ${wifiOnly}`;
  if (prefs === appliedPrefs) return;
  appliedPrefs = prefs;
  stopAutoPush();
  // Changed rows that have failed don't start a push, but the next push sends them too.
  const push = () =>
    pushIfQueued(wifiOnly, countUntriedRows).catch(logAndReturn("push automatically"));
  const pushRemaining = async () => {
    // Signing in starts a push.
    if (!isLoggedIn()) return;
    await whenPushed();
    await pushIfQueued(wifiOnly, countPhysicalQueue).catch(
      logAndReturn("push the remaining entries"),
    );
  };
  const stops = auto
    ? [callRepeatedly(INTERVAL_MS, push), pushSoonAfterSales(push), onBackendReturn(pushRemaining)]
    : [];
  stopAutoPush = () => {
    for (const end of stops) end();
  };
}

async function loadSyncOptions(): Promise<SyncOptions> {
  const { autoSync, syncOnWifi } = readRecord(await getJSON(SYNC_OPTS_KEY, null));
  return { auto: autoSync !== false, wifiOnly: syncOnWifi === true };
}

/** Reads the stored sync options, applies them and returns them. */
export async function restoreAutoSyncPrefs(): Promise<SyncOptions> {
  const options = await loadSyncOptions();
  applyAutoSyncPrefs(options);
  return options;
}

export function changeSyncOptions(options: SyncOptions): void {
  void setJSON(SYNC_OPTS_KEY, { autoSync: options.auto, syncOnWifi: options.wifiOnly });
  applyAutoSyncPrefs(options);
}

/**
 * Pushes all queued entries, including those that have failed before, unless the user has switched
 * off the automatic push. The limits of `pushIfAllowed` apply, too. Call it when the backend can be
 * reached again. First waits for a running push, because that one may have failed during the
 * outage.
 */
export async function pushAfterOutage(): Promise<void> {
  if (!(await loadSyncOptions()).auto) return;
  await whenPushed();
  await pushIfAllowed();
}

/**
 * Pushes now, even if the automatic push is switched off, but only if a merchant's server is set on
 * the device. Does nothing on mobile data if the user allows pushes only over Wi-Fi. In a browser,
 * only the tab that has the database open pushes.
 */
export async function pushIfAllowed(): Promise<void> {
  const { wifiOnly } = await loadSyncOptions();
  if (await canPush(wifiOnly)) await pushUntilEmpty();
}

/** Pushes if the outbox has unsent entries, or if `countRows` finds changed rows. */
async function pushIfQueued(wifiOnly: boolean, countRows: () => Promise<number>): Promise<void> {
  if (!(await canPush(wifiOnly))) return;
  await whenRestored();
  if (pendingCount() > 0 || (await countRows()) > 0) await pushUntilEmpty();
}

async function canPush(wifiOnly: boolean): Promise<boolean> {
  if (getServerEnv() !== "custom" || !(await wifiOk(wifiOnly))) return false;
  // In a browser, only the tab that has the database open sends the queue. Another tab would
  // overwrite it with an older one.
  return !(await initDb().then(() => false, isOpenInOtherTab));
}

/** Whether a push may use the present connection. True if the type of connection isn't known. */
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
