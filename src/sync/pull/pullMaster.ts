/** Pulls data from the merchant's backend to this device. */

import { getApiMode } from "../../backend/api/apiMode";
import { getWatermark, noteContactTime, setWatermark } from "../../backend/outbox/syncState";
import { createProblemLog } from "../../base/appLog";
import { initDb, run } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { createListeners } from "../../base/listeners";
import { readRecord, readWhole } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import { getItem, readItemForChange, setItem } from "../../base/store";
import { shopDayOf } from "../../base/time/days";
import { withTimeout } from "../../base/withTimeout";
import { type BoundTerminal, getBranchId, getTerminal } from "../../session/binding";
import { getBaseUrl, getServerEnv } from "../../session/server";
import { KrCatalogUnavailable, pullKrCatalog } from "./catalogue";
import { PULL_DOMAINS, type PullDomain } from "./domains";
import { pullDomain } from "./pullDomain";

export type PullResult = {
  /** The sum of the numbers in `per`. */
  total: number;
  /** The number of pulled rows for each domain. */
  per: Record<string, number>;
  at: string;
};

/** The storage key for the server and branch of the last pull, even if that pull failed. */
const SOURCE_KEY = "tamboru.sync.pullBranch";

const sourceOf = (branchId: string) => `${getBaseUrl()} ${branchId}`;

const queuedPulls = new Map<string, Promise<PullResult>>();

let isRunning = false;

/** Whether a pull is running or queued. */
export const isPulling = () => isRunning || queuedPulls.size > 0;

const logProblem = createProblemLog("sync");

const pullListeners = createListeners();

/**
 * Calls the listener after each pull, even if the pull failed: some lists may have been stored
 * before the failure.
 */
export const onPulled = pullListeners.subscribe;

const salesPullListeners = createListeners();

/**
 * Pulls the domains with these keys, or all domains if no keys are given. Does nothing on a device
 * without a backend. If the backend answers with an error for one list, the others are still pulled
 * and stored, and then the returned promise rejects. After any other failure, such as a lost
 * connection, a lost session or too many requests, the remaining lists aren't pulled.
 *
 * Pulls run one after the other. Equal calls share a pull that hasn't started yet. They don't share
 * a running one, because it may already have fetched the list that has just changed.
 */
export function pullMaster(domains: readonly string[] = []): Promise<PullResult> {
  const wanted = PULL_DOMAINS.filter(({ key }) => domains.length === 0 || domains.includes(key));
  const name = wanted.map(({ key }) => key).join();
  const shared = queuedPulls.get(name);
  if (shared) return shared;
  const pull = runInOrder("master pull", async () => {
    queuedPulls.delete(name);
    isRunning = true;
    try {
      const result = await pullDomains(wanted);
      void logProblem("", "", name);
      return result;
    } catch (error) {
      const detail = error instanceof Error ? error.message : String(error);
      void logProblem(tr("ws.pullFail"), detail, name);
      throw error;
    } finally {
      isRunning = false;
      pullListeners.notify();
    }
  });
  if (wanted.some(({ key }) => key === "sales")) {
    void pull.catch(() => null).then(() => salesPullListeners.notify());
  }
  queuedPulls.set(name, pull);
  return pull;
}

/** The storage key for the last day on which `pullUnlessPulledToday` has succeeded. */
const DAY_KEY = "tamboru.sync.pullDay";

/**
 * Pulls the lists that weren't pulled today. Prices may change overnight, and a device that has
 * just moved to this branch has none of its data yet. Lists that were pulled today are skipped,
 * because the backend's stock would overwrite what staff have counted since.
 */
export function pullUnlessPulledToday(): Promise<void> {
  return runInOrder("pull of the day", async () => {
    if (getApiMode() !== "real") return;
    await initDb();
    const today = shopDayOf(Date.now());
    // If the device's clock is ahead, the times of the pulls come from the backend's clock. They
    // would then never be "today". So the day is stored separately.
    const isNewDay = (await getItem(DAY_KEY)) !== today;
    const isOfToday = (time: string) => shopDayOf(time) === today;
    const missing = await listUnpulled(ALL_DOMAINS, isNewDay ? isOfToday : Boolean);
    if (missing.length > 0) await pullMaster(missing);
    await setItem(DAY_KEY, today);
  });
}

const ALL_DOMAINS = PULL_DOMAINS.map(({ key }) => key);

/** The pull that `pullLatestSales` awaits. `of`: the server, branch and day that it is for. */
let dailyPull = { of: "", pull: Promise.resolve() };

/**
 * Pulls the branch's latest sales, including those of other tills. On a new day it first pulls the
 * day's lists: pulls run one after the other, and new prices are more urgent than sales. Rejects if
 * the sales can't be pulled.
 */
export async function pullLatestSales(): Promise<void> {
  const today = `${sourceOf(getBranchId())} ${shopDayOf(Date.now())}`;
  if (dailyPull.of !== today) {
    dailyPull = { of: today, pull: pullUnlessPulledToday().catch(() => {}) };
  }
  await dailyPull.pull;
  await pullMaster(["sales"]);
}

/**
 * Returns those of the domains that were never pulled for this server and branch, or whose last
 * pull isn't recent. By default, any pull counts as recent.
 */
async function listUnpulled(
  domains: readonly string[],
  isRecent: (time: string) => boolean = Boolean,
): Promise<readonly string[]> {
  if ((await getItem(SOURCE_KEY)) !== sourceOf(getBranchId())) return domains;
  const times = await Promise.all(domains.map((key) => getWatermark(key)));
  return domains.filter((_, n) => !isRecent(times[n]?.pull ?? ""));
}

const FIRST_SALES_MS = 30_000;

/** The server and branch for which `whenSalesPulled` has waited already. */
let awaitedSource = "";

/**
 * Loads figures about sales. If there are none, it awaits the first pull of the branch's sales and
 * loads them again. `isNothing`: whether the loaded figures are empty.
 */
export async function loadOrAwaitFirstSales<T>(
  load: () => Promise<T>,
  isNothing: (sold: T) => boolean,
) {
  const sold = await load();
  if (!isNothing(sold)) return sold;
  await whenSalesPulled();
  return load();
}

/**
 * Waits until the first pull of the branch's sales has ended, but no longer than 30 seconds.
 * Doesn't start that pull.
 */
export async function whenSalesPulled(): Promise<void> {
  const source = sourceOf(getBranchId());
  if (getApiMode() !== "real" || awaitedSource === source) return;
  const next = new Promise<void>((resolve) => {
    const stop = salesPullListeners.subscribe(() => {
      stop();
      resolve();
    });
  });
  const isNeverPulled = (await listUnpulled(["sales"])).length > 0;
  if (isNeverPulled) await withTimeout(next, FIRST_SALES_MS).catch(() => null);
  awaitedSource = source;
}

async function pullDomains(wanted: readonly PullDomain[]): Promise<PullResult> {
  const per: Record<string, number> = {};
  if (getApiMode() !== "real") return toPullResult(per);
  if (getServerEnv() !== "custom" || getBaseUrl() === "") {
    throw new Error(tr("sync_need_custom"));
  }
  await initDb();
  // The device may be bound to another terminal during the pull. All requests are still made for
  // the first one.
  const terminal = { ...getTerminal(), branchId: getBranchId() };
  await resetPullsForNewBranch(terminal.branchId);

  const refusals: unknown[] = [];
  const unlessRefused = <T>(pull: Promise<T>): Promise<T | undefined> =>
    pull.catch((error) => {
      if (!isErrorOfOneList(error)) throw error;
      refusals.push(error);
      return undefined;
    });
  let remaining = wanted;
  if (wanted.some(isCatalogue)) {
    const catalogue = await unlessRefused(pullCatalogue(terminal));
    Object.assign(per, catalogue?.per);
    if (catalogue !== null) remaining = wanted.filter((domain) => !isCatalogue(domain));
  }
  for (const domain of remaining) {
    const rows = await unlessRefused(pullDomain(domain, terminal));
    if (rows !== undefined) per[domain.key] = rows;
  }
  if (refusals.length > 0) throw refusals[0];
  if (wanted.length > 0) noteContactTime();
  return toPullResult(per);
}

/**
 * Whether the error only concerns one list, so that the others can still be pulled. A lost
 * connection, a lost session (401) or too many requests (429) would stop them too.
 */
function isErrorOfOneList(error: unknown): boolean {
  const status = readWhole(readRecord(error).status);
  return status > 0 && ![401, 429].includes(status);
}

function toPullResult(per: Record<string, number>): PullResult {
  const total = Object.values(per).reduce((sum, rows) => sum + rows, 0);
  return { total, per, at: new Date().toISOString() };
}

/**
 * If the device has moved to another branch or server, deletes the deposits, vouchers and
 * promotions of the former one (`onMove`), and prepares a full pull. Otherwise the backend would
 * only send what has changed since the last pull.
 */
async function resetPullsForNewBranch(branchId: string): Promise<void> {
  // Rejects if the value can't be read. Otherwise the move wouldn't be noticed.
  const former = await readItemForChange(SOURCE_KEY);
  const source = sourceOf(branchId);
  if (former === source) return;
  if (former !== null) {
    for (const { key, onMove } of PULL_DOMAINS) {
      await setWatermark(key, { pull: "" });
      if (onMove) await run(onMove);
    }
  }
  await setItem(SOURCE_KEY, source);
}

const isCatalogue = ({ key }: PullDomain) => key === "menu" || key === "branchmenu";

/**
 * Pulls the menu. Returns null if the backend is an older one, which returns the menu by other
 * routes.
 */
async function pullCatalogue(terminal: BoundTerminal) {
  try {
    return await pullKrCatalog(terminal);
  } catch (error) {
    if (error instanceof KrCatalogUnavailable) return null;
    throw error;
  }
}
