/**
 * Logs the latest events of the app, which help to find faults. The entries are in the database,
 * and also in the device's key-value store in case the database itself fails.
 */

import { isOpenInOtherTab } from "../platform/database";
import { initDb, query, run } from "./db/database";
import { getLang } from "./i18n/language";
import { tr } from "./i18n/lookup";
import { uniqueTimestamp } from "./ids";
import { readList, readRecord, readText } from "./reading";
import { getJSON, updateJSON } from "./store";
import { fmtClock, fmtDayMonth } from "./time/format";

export type LogLevel = "INFO" | "WARN" | "ERROR";

export type AppLogRecord = Record<"id" | "time" | "tag" | "message" | "detail", string> & {
  level: LogLevel;
};

const LIST_KEY = "tamboru.applog.items";
const MAX_ENTRIES = 200;

/** Adds an entry to the log. Never rejects. */
export async function logApp(
  level: string,
  tag: string,
  message: string,
  detail = "",
): Promise<void> {
  try {
    const at = new Date(uniqueTimestamp());
    const record = { id: `l-${at.getTime()}`, time: formatTime(at), level, tag, message, detail };
    await updateJSON<unknown>(LIST_KEY, [], (stored) =>
      [record, ...readList(stored)].slice(0, MAX_ENTRIES),
    );
    await initDb();
    await run(
      `INSERT OR REPLACE INTO tr_applog (id, level, tag, message, detail, time, createdAt)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
      [record.id, level, tag, message, detail, record.time, at.toISOString()],
    );
    await run(
      `DELETE FROM tr_applog WHERE id NOT IN (
         SELECT id FROM tr_applog ORDER BY createdAt DESC LIMIT ?)`,
      [MAX_ENTRIES],
    );
  } catch {
    // A failure of the log itself can't be logged.
  }
}

/**
 * Returns a function that logs a problem, unless it has the same `detail` as the last one.
 * Otherwise a problem that comes back every few minutes would soon remove all other entries from
 * the log. Call the function with an empty message when there was no problem: if the last problem
 * comes back later, it is logged again. Always pass a `detail`, or the problem may not be logged.
 * `task`: what has failed, if the function is used for several tasks. Each has its own last
 * problem.
 */
export function createProblemLog(tag: string) {
  const lastDetails = new Map<string, string>();
  return async (message: string, detail = "", task = ""): Promise<void> => {
    const isNewProblem = message !== "" && detail !== lastDetails.get(task);
    lastDetails.set(task, message === "" ? "" : detail);
    if (isNewProblem) await logApp("WARN", tag, message, detail);
  };
}

/**
 * Logs a failure. Ignores the error that another browser tab has the database open, because the
 * user sees a message about it.
 */
export function logFailure(what: string, error: unknown): void {
  if (isOpenInOtherTab(error)) return;
  void logApp("WARN", "app", `${tr("sync.failed")}: ${what}`, detailOf(error));
}

/**
 * The beginning of the error's message, without the part between the first and the last quotation
 * mark: that part may contain typed texts or tokens.
 */
function detailOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message.replace(/["'`].*["'`]/s, "…").slice(0, 200);
}

function formatTime(at: Date): string {
  const lang = getLang();
  return `${fmtDayMonth(at, lang)} ${fmtClock(at, lang)}`;
}

/** Loads the log, newest entries first. */
export async function loadAppLog(): Promise<AppLogRecord[]> {
  const rows = await loadDatabaseEntries();
  return (rows.length > 0 ? rows : readList(await getJSON(LIST_KEY))).map(toLogRecord);
}

async function loadDatabaseEntries(): Promise<unknown[]> {
  try {
    await initDb();
    return await query(
      `SELECT id, level, tag, message, detail, time FROM tr_applog
       ORDER BY createdAt DESC LIMIT ?`,
      [MAX_ENTRIES],
    );
  } catch {
    return [];
  }
}

function toLogRecord(stored: unknown, index: number): AppLogRecord {
  const { id, time, level, tag, message, detail } = readRecord(stored);
  return {
    id: readText(id) || `db-${index}`,
    time: readText(time) || "-",
    level: toLogLevel(readText(level)),
    tag: readText(tag) || "app",
    message: readText(message),
    detail: readText(detail),
  };
}

function toLogLevel(level: string): LogLevel {
  const word = level.toLowerCase();
  if (word === "error") return "ERROR";
  return ["warn", "warning", "peringatan"].includes(word) ? "WARN" : "INFO";
}

/** Formats the log as a text, so that the user can send it. */
export function formatLog(records: readonly AppLogRecord[]): string {
  return records
    .map(
      ({ time, level, tag, message, detail }) =>
        `[${time}] ${level} #${tag}: ${message} | ${detail}`,
    )
    .join("\n");
}

/**
 * Deletes all entries. If the database can't delete them, the next `loadAppLog` still returns them.
 * Rejects if the device's store can't be read.
 */
export async function clearAppLog(): Promise<void> {
  await updateJSON<unknown>(LIST_KEY, [], () => []);
  await initDb()
    .then(() => run("DELETE FROM tr_applog"))
    .catch(() => null);
}
