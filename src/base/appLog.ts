/**
 * The newest events of the app, for whoever looks for a fault. They stand in the database, and in the
 * store for the case that the database itself is the fault.
 */

import { isOpenElsewhere } from "../platform/database";
import { initDb, query, run } from "./db/database";
import { getLang } from "./i18n/language";
import { tr } from "./i18n/lookup";
import { uniqueMs } from "./ids";
import { readList, readRecord, readText } from "./reading";
import { getJSON, updateJSON } from "./store";
import { fmtClock, fmtDayMonth } from "./time/format";

export type LogLevel = "INFO" | "WARN" | "ERROR";

export type AppLogRecord = Record<"id" | "time" | "tag" | "message" | "detail", string> & {
  level: LogLevel;
};

const LIST_KEY = "tamboru.applog.items";
const KEPT = 200;

/** Never fails. */
export async function logApp(
  level: string,
  tag: string,
  message: string,
  detail = "",
): Promise<void> {
  try {
    const at = new Date(uniqueMs());
    const record = { id: `l-${at.getTime()}`, time: readableTime(at), level, tag, message, detail };
    await updateJSON<unknown>(LIST_KEY, [], (stored) =>
      [record, ...readList(stored)].slice(0, KEPT),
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
      [KEPT],
    );
  } catch {
    // There is nobody else to tell.
  }
}

/**
 * For troubles that may come back with every run: one line when they are others than the time before. What
 * is refused for days would soon have pushed everything else out of the log. Without a message there was
 * no trouble.
 */
export function createTroubleLog(tag: string) {
  let last = "";
  return async (message: string, detail = ""): Promise<void> => {
    const isNews = message !== "" && detail !== last;
    last = message === "" ? "" : detail;
    if (isNews) await logApp("WARN", tag, message, detail);
  };
}

/** Another browser tab that has the database says so, and is no failure. */
export function logFailure(what: string, error: unknown): void {
  if (isOpenElsewhere(error)) return;
  void logApp("WARN", "app", `${tr("sync.failed")}: ${what}`, detailOf(error));
}

/** What stands in quotes may be what somebody has typed, or a token. */
function detailOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message.replace(/["'`].*["'`]/s, "…").slice(0, 200);
}

function readableTime(at: Date): string {
  const lang = getLang();
  return `${fmtDayMonth(at, lang)} ${fmtClock(at, lang)}`;
}

/** The newest first. */
export async function loadAppLog(): Promise<AppLogRecord[]> {
  const rows = await readTable();
  return (rows.length > 0 ? rows : readList(await getJSON(LIST_KEY))).map(toLogRecord);
}

async function readTable(): Promise<unknown[]> {
  try {
    await initDb();
    return await query(
      `SELECT id, level, tag, message, detail, time FROM tr_applog
       ORDER BY createdAt DESC LIMIT ?`,
      [KEPT],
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

/** One line for each record, to send to somebody. */
export function formatLog(records: readonly AppLogRecord[]): string {
  return records
    .map(
      ({ time, level, tag, message, detail }) =>
        `[${time}] ${level} #${tag}: ${message} | ${detail}`,
    )
    .join("\n");
}

/** Never fails. Rows that the database keeps are there again at the next look. */
export async function clearAppLog(): Promise<void> {
  await updateJSON<unknown>(LIST_KEY, [], () => []);
  await initDb()
    .then(() => run("DELETE FROM tr_applog"))
    .catch(() => null);
}
