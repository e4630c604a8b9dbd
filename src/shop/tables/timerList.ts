/** Prepares the running timers for the screen that lists them. */

import { FLOOR_PLAN } from "./floorPlan";
import { canonTableNo } from "./tableNumbers";
import { listTables } from "./tableRows";
import { changeTimers, readTimers, type TableTimer, type TableTimerConfig } from "./tableTimers";

export type ListedTimer = TableTimer & { section: string };

/** By how many minutes a timer is extended automatically after its limit. */
const EXTENSION_MINUTES = 15;

/** Lists the timers of all tables that still exist, one for each table. */
export async function listTimers(): Promise<ListedTimer[]> {
  const sections = await loadSections().catch(() => BUILT_IN_SECTIONS);
  return removeOrphanedTimers(await readTimers(), sections).map((timer) => ({
    ...timer,
    section: sections.get(timer.id) ?? "",
  }));
}

/** Changes each timer. Timers of tables that no longer exist are deleted. */
export async function changeListedTimers(change: (timer: TableTimer) => TableTimer): Promise<void> {
  const sections = await loadSections().catch(() => null);
  await changeTimers((timers) =>
    (sections ? removeOrphanedTimers(timers, sections) : timers).map(change),
  );
}

export const extendTimerIfOver = (timer: TableTimer): TableTimer =>
  timer.elapsed > timer.limit ? { ...timer, limit: timer.limit + EXTENSION_MINUTES } : timer;

/** How many minutes before its limit a timer shows a warning. */
export function warningMinutes({ warnBefore }: Pick<TableTimerConfig, "warnBefore">): number {
  return Math.max(0, Number(warnBefore) || 0);
}

type TimerState = {
  state: "fine" | "warning" | "over";
  /** The minutes over the limit, or those that are left before it. */
  minutes: number;
};

export function timerStateOf(
  { elapsed, limit }: Pick<TableTimer, "elapsed" | "limit">,
  config: Pick<TableTimerConfig, "enabled" | "warnBefore">,
): TimerState {
  const left = limit - elapsed;
  if (config.enabled && left < 0) {
    return { state: "over", minutes: Math.max(1, Math.floor(-left)) };
  }
  const isNear = config.enabled && left <= warningMinutes(config);
  return { state: isNear ? "warning" : "fine", minutes: Math.max(0, Math.ceil(left)) };
}

/**
 * Splits a time, given in minutes, into the two numbers that are shown: hours and minutes, or
 * minutes and seconds. In the first minute of each hour, these are hours and seconds.
 */
export function timeParts(
  elapsed: number,
): Partial<Record<"hours" | "minutes" | "seconds", number>> {
  const allSeconds = Math.max(0, Math.round(elapsed * 60));
  const allMinutes = Math.floor(allSeconds / 60);
  const [hours, minutes, seconds] = [Math.floor(allMinutes / 60), allMinutes % 60, allSeconds % 60];
  if (hours === 0) return { minutes, seconds };
  return minutes === 0 ? { hours, seconds } : { hours, minutes };
}

type SectionsByTable = ReadonlyMap<string, string>;

const BUILT_IN_SECTIONS: SectionsByTable = new Map(
  FLOOR_PLAN.map(({ number, section }) => [number, section] as const),
);

/** The area of each table, by its canonical number. */
async function loadSections(): Promise<SectionsByTable> {
  const tables = await listTables();
  if (tables.length === 0) return BUILT_IN_SECTIONS;
  return new Map(tables.map(({ number, section }) => [canonTableNo(number), section]));
}

function removeOrphanedTimers(
  timers: readonly TableTimer[],
  sections: SectionsByTable,
): TableTimer[] {
  return timers.filter(
    ({ id }, index) => sections.has(id) && timers.findIndex((each) => each.id === id) === index,
  );
}
