/**
 * Pushes automatically: every five minutes while entries are queued, soon after each sale, and when
 * the backend can be reached again.
 */

import { onBackendReturn } from "../../backend/api/onBackendReturn";
import { countPhysicalQueue } from "../../backend/outbox/changedRows";
import { pendingCount, whenRestored } from "../../backend/outbox/outbox";
import { callRepeatedly } from "../../base/callRepeatedly";
import { initDb, queryFirst } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { getJSON, setJSON } from "../../base/store";
import { isOpenInOtherTab } from "../../platform/database";
import { readNetworkState } from "../../platform/network";
import { getServerEnv } from "../../session/server";
import { isLoggedIn } from "../../session/session";
import { whenPushed } from "./push";
import { pushSoonAfterSales } from "./pushSoonAfterSales";
import { pushUntilEmpty } from "./pushUntilEmpty";

export const SYNC_OPTS_KEY = "tamboru.sync.opts";

export type SyncOptions = { autoSync: boolean; syncOnWifi: boolean };

export const DEFAULT_SYNC_OPTIONS: SyncOptions = { autoSync: true, syncOnWifi: false };

const INTERVAL_MS = 300_000;

const autoSync = callRepeatedly;

let stopAutoPush = () => {};
let appliedPrefs = "";

/**
 * Starts or stops the automatic push. Does nothing if the options haven't changed: a restart would
 * cancel a push that is about to start.
 */
export function applyAutoSyncPrefs({ auto, wifiOnly }: { auto: boolean; wifiOnly: boolean }): void {
  const prefs = `${auto} ${wifiOnly}`;
  if (prefs === appliedPrefs) return;
  appliedPrefs = prefs;
  stopAutoPush();
  const push = () => pushQueuedEntries(wifiOnly).catch(logAndReturn("push automatically"));
  const pushRemaining = () =>
    pushFailedEntries(wifiOnly).catch(logAndReturn("push the remaining entries"));
  const stops = auto
    ? [autoSync(INTERVAL_MS, push), pushSoonAfterSales(push), onBackendReturn(pushRemaining)]
    : [];
  stopAutoPush = () => {
    for (const end of stops) end();
  };
}

async function loadSyncOptions(): Promise<SyncOptions> {
  const stored = await getJSON<Partial<SyncOptions> | null>(SYNC_OPTS_KEY, DEFAULT_SYNC_OPTIONS);
  return { autoSync: stored?.autoSync !== false, syncOnWifi: stored?.syncOnWifi === true };
}

/** Reads the stored sync options, applies them and returns them. */
export async function restoreAutoSyncPrefs(): Promise<SyncOptions> {
  const options = await loadSyncOptions();
  applyOptions(options);
  return options;
}

export function changeSyncOptions(options: SyncOptions): void {
  void setJSON(SYNC_OPTS_KEY, options);
  applyOptions(options);
}

const applyOptions = ({ autoSync, syncOnWifi }: SyncOptions) =>
  applyAutoSyncPrefs({ auto: autoSync, wifiOnly: syncOnWifi });

/**
 * Pushes all queued entries, including those that have failed before, unless the user has switched
 * off the automatic push. The limits of `pushIfAllowed` apply, too. Call it when the backend can be
 * reached again. First waits for a running push, because that one may have failed during the
 * outage.
 */
export async function pushAfterOutage(): Promise<void> {
  if (!(await loadSyncOptions()).autoSync) return;
  await whenPushed();
  await pushIfAllowed();
}

/**
 * Pushes now, even if the automatic push is switched off, but only if a merchant's server is set on
 * the device. Does nothing on mobile data if the user allows pushes only over Wi-Fi. In a browser,
 * only the tab that has the database open pushes.
 */
export async function pushIfAllowed(): Promise<void> {
  const { syncOnWifi } = await loadSyncOptions();
  if (await canPush(syncOnWifi)) await pushUntilEmpty();
}

async function pushQueuedEntries(wifiOnly: boolean): Promise<void> {
  if (!(await canPush(wifiOnly))) return;
  if (pendingCount() > 0 || (await hasUntriedRow())) await pushUntilEmpty();
}

/**
 * Waits for a running push, and then pushes what is left in the queue, including entries that have
 * failed. Does nothing while signed out: signing in starts a push.
 */
async function pushFailedEntries(wifiOnly: boolean): Promise<void> {
  if (!isLoggedIn()) return;
  await whenPushed();
  await whenRestored();
  const hasQueuedEntries = pendingCount() > 0 || (await countPhysicalQueue()) > 0;
  if (hasQueuedEntries && (await canPush(wifiOnly))) await pushUntilEmpty();
}

async function canPush(wifiOnly: boolean): Promise<boolean> {
  if (getServerEnv() !== "custom" || !(await wifiOk(wifiOnly))) return false;
  // In a browser, only the tab that has the database open sends the queue. Another tab would
  // overwrite it with an older one.
  return !(await initDb().then(() => false, isOpenInOtherTab));
}

/**
 * Whether there are changed rows that no push has tried to send. True if the queue can't be read.
 * Rows that have failed don't start a push, but the next push sends them too.
 */
async function hasUntriedRow(): Promise<boolean> {
  try {
    const row = await queryFirst<{ n: number }>(
      "SELECT COUNT(*) AS n FROM tr_kvoprocessqueue WHERE status = 'antre'",
    );
    return (row?.n ?? 0) > 0;
  } catch {
    return true;
  }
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
