/** Brings what the merchant's backend knows to the device. */

import { getApiMode } from "../../backend/api/apiMode";
import { getWatermark, noteContactTime, setWatermark } from "../../backend/outbox/syncState";
import { createTroubleLog } from "../../base/appLog";
import { initDb, run } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { createListeners } from "../../base/listeners";
import { readRecord, readWhole } from "../../base/reading";
import { getItem, readForChange, setItem } from "../../base/store";
import { shopDayOf } from "../../base/time/days";
import { inTurn } from "../../base/turns";
import { withTimeout } from "../../base/withTimeout";
import { type BoundTerminal, getBranchId, getTerminal } from "../../session/binding";
import { getBaseUrl, getServerEnv } from "../../session/server";
import { KrCatalogUnavailable, pullKrCatalog } from "./catalogue";
import { PULL_DOMAINS, type PullDomain } from "./domains";
import { pullDomain } from "./pullDomain";

export type PullResult = {
  /** How many rows came in all. */
  total: number;
  /** How many rows came for each domain that was pulled. */
  per: Record<string, number>;
  at: string;
};

/** Of which server and which branch the device's master data are. */
const PLACE_KEY = "tamboru.sync.pullBranch";

const placeOf = (branchId: string) => `${getBaseUrl()} ${branchId}`;

const waiting = new Map<string, Promise<PullResult>>();

let isRunning = false;

/** Whether one is on its way, or waits for its turn. */
export const isPulling = () => isRunning || waiting.size > 0;

const logTrouble = createTroubleLog("sync");

const pulled = createListeners();

/** Called when a pull has ended, also one that failed half way: what came before that is there. */
export const onPulled = pulled.subscribe;

const salesPulled = createListeners();

/**
 * Pulls the domains with these keys, or all of them. Without a merchant's backend it does nothing;
 * with one, it rejects when anything fails, and what came lasts. A list that is refused holds up none of the others.
 *
 * Pulls run one after the other. Calls that want the same share one that has not begun; one that has
 * begun may be past what the caller has just heard of.
 */
export function pullMaster(domains: readonly string[] = []): Promise<PullResult> {
  const wanted = PULL_DOMAINS.filter(({ key }) => domains.length === 0 || domains.includes(key));
  const name = wanted.map(({ key }) => key).join();
  const shared = waiting.get(name);
  if (shared) return shared;
  const pull = inTurn("master pull", () => {
    waiting.delete(name);
    isRunning = true;
    return pullDomains(wanted)
      .finally(() => {
        isRunning = false;
      })
      .then(noteEnd, noteFailedPull);
  });
  if (wanted.some(({ key }) => key === "sales")) {
    void pull.catch(() => null).then(() => salesPulled.notify());
  }
  waiting.set(name, pull);
  return pull;
}

/** The day on which all lists were last there. */
const DAY_KEY = "tamboru.sync.pullDay";

/**
 * Prices change over night, and a device that has just come to this branch knows neither its tables nor its staff's rights.
 * Only the lists that haven't come today are asked for: the merchant's stock would replace what staff have counted since.
 */
export function pullUnlessPulledToday(): Promise<void> {
  return inTurn("pull of the day", async () => {
    if (getApiMode() !== "real") return;
    await initDb();
    const today = shopDayOf(Date.now());
    // The times of the pulls are the backend's where the device's clock runs ahead, and never of today then.
    const isNew = (await getItem(DAY_KEY)) !== today;
    const isOfToday = (time: string) => shopDayOf(time) === today;
    const missing = await listUnpulled(ALL_DOMAINS, isNew ? isOfToday : Boolean);
    if (missing.length > 0) await pullMaster(missing);
    await setItem(DAY_KEY, today);
  });
}

const ALL_DOMAINS = PULL_DOMAINS.map(({ key }) => key);

/** The pull that `pullLatestSales` waits for, and the place and day that it belongs to. */
let pricesFirst = { of: "", pull: Promise.resolve() };

/**
 * Pulls the branch's latest sales, also those of its other tills. Pulls run one after the other, and selling needs the
 * day's prices: so on a new day these come first, once, unless that fails. Rejects when the sales don't come.
 */
export async function pullLatestSales(): Promise<void> {
  const today = `${placeOf(getBranchId())} ${shopDayOf(Date.now())}`;
  if (pricesFirst.of !== today) {
    pricesFirst = { of: today, pull: pullUnlessPulledToday().catch(() => {}) };
  }
  await pricesFirst.pull;
  await pullMaster(["sales"]);
}

/** Of these domains, those whose last pull isn't recent enough. */
async function listUnpulled(
  domains: readonly string[],
  isRecent: (time: string) => boolean = Boolean,
): Promise<readonly string[]> {
  if ((await getItem(PLACE_KEY)) !== placeOf(getBranchId())) return domains;
  const times = await Promise.all(domains.map((key) => getWatermark(key)));
  return domains.filter((_, n) => !isRecent(times[n]?.pull ?? ""));
}

const FIRST_SALES_MS = 30_000;

/** Whose sales have come, or can't be had now. */
let settledPlace = "";

/**
 * For figures of what was sold. Where there is nothing, it waits for the sales of a branch that the device has
 * just come to, and reads again.
 */
export async function loadSold<T>(load: () => Promise<T>, isNothing: (sold: T) => boolean) {
  const sold = await load();
  if (!isNothing(sold)) return sold;
  await untilSalesKnown();
  return load();
}

/** Waits for the sales of a branch that the device has just come to, for a while. */
export async function untilSalesKnown(): Promise<void> {
  const place = placeOf(getBranchId());
  if (getApiMode() !== "real" || settledPlace === place) return;
  const next = new Promise<void>((resolve) => {
    const stop = salesPulled.subscribe(() => {
      stop();
      resolve();
    });
  });
  const isUnknown = (await listUnpulled(["sales"])).length > 0;
  if (isUnknown) await withTimeout(next, FIRST_SALES_MS).catch(() => null);
  settledPlace = place;
}

function noteEnd(result: PullResult): PullResult {
  void logTrouble("");
  pulled.notify();
  return result;
}

function noteFailedPull(error: unknown): never {
  void logTrouble(tr("ws.pullFail"), error instanceof Error ? error.message : String(error));
  pulled.notify();
  throw error;
}

async function pullDomains(wanted: readonly PullDomain[]): Promise<PullResult> {
  const per: Record<string, number> = {};
  if (getApiMode() !== "real") return resultOf(per);
  if (getServerEnv() !== "custom" || getBaseUrl() === "") {
    throw new Error(tr("sync_need_custom"));
  }
  await initDb();
  // The device may become another terminal meanwhile: what is asked for one must be written for it.
  const terminal = { ...getTerminal(), branchId: getBranchId() };
  await startAnewForBranch(terminal.branchId);

  const refusals: unknown[] = [];
  const unlessRefused = <T>(pull: Promise<T>): Promise<T | undefined> =>
    pull.catch((error) => {
      if (!isOfOneList(error)) throw error;
      refusals.push(error);
      return undefined;
    });
  let left = wanted;
  if (wanted.some(isCatalogue)) {
    const catalogue = await unlessRefused(pullCatalogue(terminal));
    Object.assign(per, catalogue?.per);
    if (catalogue !== null) left = wanted.filter((domain) => !isCatalogue(domain));
  }
  for (const domain of left) {
    const rows = await unlessRefused(pullDomain(domain, terminal));
    if (rows !== undefined) per[domain.key] = rows;
  }
  if (refusals.length > 0) throw refusals[0];
  if (wanted.length > 0) noteContactTime();
  return resultOf(per);
}

/** The backend has answered, and may have the other lists. Without a session it has none, and asked too often, none now. */
function isOfOneList(error: unknown): boolean {
  const status = readWhole(readRecord(error).status);
  return status > 0 && ![401, 429].includes(status);
}

function resultOf(per: Record<string, number>): PullResult {
  const total = Object.values(per).reduce((sum, rows) => sum + rows, 0);
  return { total, per, at: new Date().toISOString() };
}

/**
 * The backend sends what has changed since the last pull. For a branch or a server that the device has
 * just come to, that would leave out nearly everything.
 */
async function startAnewForBranch(branchId: string): Promise<void> {
  // One that can't be read now would pass for none.
  const former = await readForChange(PLACE_KEY);
  const place = placeOf(branchId);
  if (former === place) return;
  if (former !== null) {
    for (const { key, onMove } of PULL_DOMAINS) {
      await setWatermark(key, { pull: "" });
      if (onMove) await run(onMove);
    }
  }
  await setItem(PLACE_KEY, place);
}

const isCatalogue = ({ key }: PullDomain) => key === "menu" || key === "branchmenu";

/** null: the backend is an older one, and has the menu in other places. */
async function pullCatalogue(terminal: BoundTerminal) {
  try {
    return await pullKrCatalog(terminal);
  } catch (error) {
    if (error instanceof KrCatalogUnavailable) return null;
    throw error;
  }
}
