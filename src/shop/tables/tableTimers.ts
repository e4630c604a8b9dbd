/**
 * How long guests have sat at their tables: one timer for each table that is taken. It counts on while no
 * screen shows it.
 */

import { ignoreFailure, noteFailure } from "../../base/failures";
import { isRecord, readList, readOptionalNumber, readRecord, readText } from "../../base/reading";
import { getJSON, setJSON, updateJSON } from "../../base/store";
import { TABLE_TIMER_KEY } from "../posConfig/keys";
import { canonTableNo } from "./floorPlan";
import { endHolds } from "./heldTables";
import { listTables, type TableRow } from "./tableRows";
import { isTaken, tableStateOf } from "./tableStates";

export const TABLE_TIMERS_KEY = "tamboru.tabletimer.timers";

export type TableTimer = {
  /** The canonical number of the table. */
  id: string;
  /** Minutes. */
  elapsed: number;
  limit: number;
  /** When the minutes were written, in milliseconds. */
  at?: number;
};

export type TableTimerConfig = {
  enabled: boolean;
  /** Minutes, as they were typed. */
  limit: string;
  warnBefore: string;
  startMode: "duduk" | "order";
  autoExtend: boolean;
};

const USUAL_CONFIG: TableTimerConfig = {
  enabled: true,
  limit: "90",
  warnBefore: "10",
  startMode: "duduk",
  autoExtend: false,
};

/** The usual settings hold for a missing record, not for a missing field. */
export async function getTimerConfig(): Promise<TableTimerConfig> {
  const stored = await getJSON<unknown>(TABLE_TIMER_KEY, USUAL_CONFIG);
  if (!isRecord(stored)) return USUAL_CONFIG;
  return {
    enabled: Boolean(stored.enabled),
    limit: readText(stored.limit),
    warnBefore: readText(stored.warnBefore),
    startMode: stored.startMode === "order" ? "order" : "duduk",
    autoExtend: Boolean(stored.autoExtend),
  };
}

export function saveTimerConfig(config: TableTimerConfig): Promise<void> {
  return setJSON(TABLE_TIMER_KEY, config);
}

/** The limit that a new timer gets. */
export function timerLimit({ limit }: Pick<TableTimerConfig, "limit">): number {
  return Math.max(1, Number(limit) || 90);
}

/**
 * With the minutes that have gone by since they were written. To be called after `listTables`: only then is VIP1 known to
 * be another table than C1.
 */
export async function readTimers(now = Date.now()): Promise<TableTimer[]> {
  return bringUpToDate(await getJSON<unknown>(TABLE_TIMERS_KEY, []), now);
}

/** Gives the way to ask for how many minutes guests have sat at a table. */
export async function readSeated(): Promise<(table: string) => number> {
  const timers = await readTimers();
  return (table) => timers.find(({ id }) => id === canonTableNo(table))?.elapsed ?? 0;
}

/** The change gets the timers as they are now, and gives those to keep. */
export async function changeTimers(
  change: (timers: TableTimer[]) => readonly TableTimer[],
): Promise<void> {
  const now = Date.now();
  await updateJSON<unknown>(TABLE_TIMERS_KEY, [], (stored) =>
    change(bringUpToDate(stored, now)).map((timer) => ({ ...timer, at: now })),
  );
}

/**
 * Starts the timers of tables that have become taken, and ends those of tables that are free. Never fails. `freed`: their
 * guests have left, who may have paid before the table was ever taken.
 */
export function matchTimers(freed: readonly string[] = []): Promise<void> {
  return ignoreFailure("start and end the tables' timers", () => startAndEndTimers(freed));
}

type Leaving = (tables: readonly TableRow[]) => Promise<void>;

let followLeaving: Leaving = async () => {};

/** What else happens at tables whose guests have left, whoever has freed them. It may happen twice. */
export function setLeaving(follow: Leaving): void {
  followLeaving = follow;
}

const isTakenTable = ({ status }: TableRow) => isTaken(tableStateOf(status));
const timerOf = ({ number }: TableRow) => canonTableNo(number);

/**
 * A timer at a table that isn't taken says that its guests have left. It ends last, so that the next run does what an
 * app that has ended couldn't. Gives such timers.
 */
async function followGuests(freed: readonly string[]): Promise<readonly string[]> {
  const tables = await listTables();
  const timers = await readTimers();
  const taken = tables.filter(isTakenTable).map(timerOf);
  const had = [...timers.map(({ id }) => id), ...freed.map(canonTableNo)];
  const ended = had.filter((id) => !taken.includes(id));
  const left = tables.filter((table) => ended.includes(timerOf(table)));
  const free = tables.filter(({ status }) => tableStateOf(status) === "kosong");
  await endHolds([...left, ...free]).catch(noteFailure("end a table's hold"));
  if (left.length > 0) await followLeaving(left).catch(noteFailure("follow guests who have left"));
  return ended;
}

async function startAndEndTimers(freed: readonly string[]): Promise<void> {
  const limit = timerLimit(await getTimerConfig());
  const ended = await followGuests(freed);
  const taken = (await listTables()).filter(isTakenTable).map(timerOf);
  await changeTimers((timers) => {
    const known = new Set(timers.map(({ id }) => id));
    const started = [...new Set(taken)].filter((id) => !known.has(id));
    return [
      ...timers.filter(({ id }) => taken.includes(id) || !ended.includes(id)),
      ...started.map((id) => ({ id, elapsed: 0, limit })),
    ];
  });
}

/**
 * The guests' time goes with them to their new table, unless others sit there already. `matchTimers` ends the one that
 * they leave behind.
 */
export function moveTimer(from: string, to: string): Promise<void> {
  const [source, target] = [canonTableNo(from), canonTableNo(to)];
  return changeTimers((timers) => {
    const isRunning = timers.some(({ id }) => id === target);
    return isRunning
      ? timers
      : timers.flatMap((timer) =>
          timer.id === source ? [timer, { ...timer, id: target }] : timer,
        );
  });
}

/** The backend has seen the guests sit longer than this device. */
export function raiseTimer(table: string, minutes: number): Promise<void> {
  return changeTimers((timers) =>
    timers.map((timer) =>
      timer.id === canonTableNo(table) && timer.elapsed < minutes
        ? { ...timer, elapsed: minutes }
        : timer,
    ),
  );
}

function bringUpToDate(stored: unknown, now: number): TableTimer[] {
  return readList(stored).flatMap((entry) => {
    const timer = readRecord(entry);
    const id = canonTableNo(readText(timer.id));
    const elapsed = readOptionalNumber(timer.elapsed) ?? -1;
    if (id === "" || elapsed < 0) return [];
    const at = readOptionalNumber(timer.at) ?? now;
    const since = Math.max(0, now - at) / 60_000;
    const minutes = Math.round((elapsed + since) * 100) / 100;
    const limit = readOptionalNumber(timer.limit) ?? 90;
    return [{ ...timer, id, elapsed: minutes, limit, at: now }];
  });
}
