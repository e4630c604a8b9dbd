/**
 * Measures how long guests have sat at their tables, with one timer for each occupied table. The
 * timers also run while no screen shows them.
 */

import { logAndReturn, logIfItFails } from "../../base/failures";
import { isRecord, readList, readOptionalNumber, readRecord, readText } from "../../base/reading";
import { getJSON, setJSON, updateJSON } from "../../base/store";
import { TABLE_TIMER_CFG_KEY } from "../posConfig/keys";
import { canonTableNo } from "./tableNumbers";
import { listTables, type TableRow } from "./tableRows";
import { hasSeatedGuests, tableStateOf } from "./tableStates";
import { endHolds } from "./tablesOnHold";

export const TABLE_TIMER_TIM_KEY = "tamboru.tabletimer.timers";

export type TableTimer = {
  /** The table's canonical number (`canonTableNo`). */
  id: string;
  /** For how many minutes the guests have sat there. `limit` is in minutes too. */
  elapsed: number;
  limit: number;
  /** When `elapsed` was stored, in milliseconds since 1970. */
  at?: number;
};

export type TableTimerConfig = {
  enabled: boolean;
  /** In minutes, as the user has typed it. So is `warnBefore`. */
  limit: string;
  warnBefore: string;
  startMode: "duduk" | "order";
  autoExtend: boolean;
};

const DEFAULT_CONFIG: TableTimerConfig = {
  enabled: true,
  limit: "90",
  warnBefore: "10",
  startMode: "duduk",
  autoExtend: false,
};

/**
 * Loads the settings. The default ones only apply if none are stored. A single missing field counts
 * as empty.
 */
export async function getTimerConfig(): Promise<TableTimerConfig> {
  const stored = await getJSON<unknown>(TABLE_TIMER_CFG_KEY, DEFAULT_CONFIG);
  if (!isRecord(stored)) return DEFAULT_CONFIG;
  return {
    enabled: Boolean(stored.enabled),
    limit: readText(stored.limit),
    warnBefore: readText(stored.warnBefore),
    startMode: stored.startMode === "order" ? "order" : "duduk",
    autoExtend: Boolean(stored.autoExtend),
  };
}

export function saveTimerConfig(config: TableTimerConfig): Promise<void> {
  return setJSON(TABLE_TIMER_CFG_KEY, config);
}

/** The limit of a new timer, in minutes. */
export function timerLimit({ limit }: Pick<TableTimerConfig, "limit">): number {
  return Math.max(1, Number(limit) || 90);
}

/**
 * Loads the timers, including the minutes that have passed since they were stored. Call it after
 * `listTables`: until then, VIP1 counts as another name for C1.
 */
export async function readTimers(now = Date.now()): Promise<TableTimer[]> {
  return bringUpToDate(await getJSON<unknown>(TABLE_TIMER_TIM_KEY, []), now);
}

/**
 * Returns a function that says for how many minutes guests have sat at a table. It returns 0 if the
 * table has no timer.
 */
export async function loadSeatedMinutes(): Promise<(table: string) => number> {
  const timers = await readTimers();
  return (table) => timers.find(({ id }) => id === canonTableNo(table))?.elapsed ?? 0;
}

/** Replaces the timers. `change` gets the present ones and returns those to store. */
export async function changeTimers(
  change: (timers: TableTimer[]) => readonly TableTimer[],
): Promise<void> {
  const now = Date.now();
  await updateJSON<unknown>(TABLE_TIMER_TIM_KEY, [], (stored) =>
    change(bringUpToDate(stored, now)).map((timer) => ({ ...timer, at: now })),
  );
}

/**
 * Starts the timers of tables that are occupied by now, and ends those of tables that no longer
 * are. If guests have left, also calls the handler that `setGuestsLeftHandler` has set. Never
 * rejects. `freed`: tables whose guests have just left. This function notices that guests have left
 * only if their table had a timer. Guests who paid immediately never had one.
 */
export function updateTimers(freed: readonly string[] = []): Promise<void> {
  return logIfItFails("start and end the tables' timers", () => startAndEndTimers(freed));
}

type GuestsLeftHandler = (tables: readonly TableRow[]) => Promise<void>;

let handleGuestsLeft: GuestsLeftHandler = async () => {};

/**
 * Sets a function that is called when guests have left their tables, whichever device has freed
 * them. It may be called twice for the same guests.
 */
export function setGuestsLeftHandler(handler: GuestsLeftHandler): void {
  handleGuestsLeft = handler;
}

const isOccupied = ({ status }: TableRow) => hasSeatedGuests(tableStateOf(status));
const timerIdOf = ({ number }: TableRow) => canonTableNo(number);

/**
 * Finds the timers of tables that aren't occupied any more, and does what has to be done when
 * guests have left. The caller ends these timers afterwards. If the app ends before that, the next
 * call finds them again.
 */
async function handleEndedTimers(freed: readonly string[]): Promise<readonly string[]> {
  const tables = await listTables();
  const timers = await readTimers();
  const occupiedIds = tables.filter(isOccupied).map(timerIdOf);
  const formerIds = [...timers.map(({ id }) => id), ...freed.map(canonTableNo)];
  const ended = formerIds.filter((id) => !occupiedIds.includes(id));
  const left = tables.filter((table) => ended.includes(timerIdOf(table)));
  const free = tables.filter(({ status }) => tableStateOf(status) === "kosong");
  await endHolds([...left, ...free]).catch(logAndReturn("end a table's hold"));
  if (left.length > 0)
    await handleGuestsLeft(left).catch(logAndReturn("free the tables of guests who have left"));
  return ended;
}

async function startAndEndTimers(freed: readonly string[]): Promise<void> {
  const limit = timerLimit(await getTimerConfig());
  const ended = await handleEndedTimers(freed);
  const occupiedIds = (await listTables()).filter(isOccupied).map(timerIdOf);
  await changeTimers((timers) => {
    const runningIds = new Set(timers.map(({ id }) => id));
    const started = [...new Set(occupiedIds)].filter((id) => !runningIds.has(id));
    return [
      ...timers.filter(({ id }) => occupiedIds.includes(id) || !ended.includes(id)),
      ...started.map((id) => ({ id, elapsed: 0, limit })),
    ];
  });
}

/**
 * Gives the guests' new table the timer of the old one. If the new table already has a timer, it
 * keeps its own. `updateTimers` then ends the timer of the old table.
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

/**
 * Sets a timer to this number of minutes if it shows fewer. Another device may have reported the
 * guests to the backend earlier.
 */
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
