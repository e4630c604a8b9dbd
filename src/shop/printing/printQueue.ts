/**
 * Documents that no printer has taken yet. They never leave the device. `printLine.ts` sends them; a device that
 * leaves its place forgets them (`forgetFormerPlace`).
 */

import { logApp } from "../../base/appLog";
import { initDb, query, queryFirst, run } from "../../base/db/database";
import { ignoreFailure, noteFailure } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { uuidv7 } from "../../base/ids";
import { toBase64 } from "./bytes";
import { type JobEnvelope, readEnvelope, readPayload } from "./printJob";

/** What comes out later looks new, and may be cooked or paid once more. */
const KEPT_MS = 24 * 3_600_000;

/** From so many failures on, the document itself may be the reason. */
export const PRINT_QUEUE_MAX_RETRIES = 5;

export async function pendingPrintCount(): Promise<number> {
  try {
    const row = await queryFirst<{ n: number }>(
      "SELECT COUNT(*) AS n FROM tr_printqueue WHERE status IN ('antre', 'gagal')",
    );
    return row?.n ?? 0;
  } catch {
    return 0;
  }
}

/**
 * Gives the job's id. It takes the place of the same document, or of an older paper of the same ticket, which
 * somebody has asked for again because it didn't come out. Rejects when the database doesn't take it.
 */
export async function enqueuePrint(
  bytes: Uint8Array,
  job: JobEnvelope,
  id = uuidv7(),
): Promise<string> {
  await initDb();
  const payload = toBase64(bytes);
  await run(
    "INSERT INTO tr_printqueue (id, payload, target, status, createdAt) VALUES (?, ?, ?, 'antre', ?)",
    [id, payload, JSON.stringify(job), new Date().toISOString()],
  );
  await isWritten(
    `DELETE FROM tr_printqueue WHERE id <> ? AND (payload = ?
       OR CASE WHEN json_valid(target) THEN json_extract(target, '$.ticket.id') END = ?)`,
    [id, payload, job.ticket?.id || null],
  );
  return id;
}

export type WaitingPrint = { id: string; madeAt: string; job: JobEnvelope };

/** In the order in which they were made, whatever the clock says. */
export async function listWaiting(): Promise<WaitingPrint[]> {
  await dropOutdated();
  const rows = await query<Record<"id" | "createdAt" | "target", string | null>>(
    `SELECT id, target, createdAt FROM tr_printqueue WHERE status IN ('antre', 'gagal')
     ORDER BY rowid`,
  ).catch(() => []);
  return rows.map(({ id, target, createdAt }) => {
    return { id: id ?? "", madeAt: createdAt ?? "", job: readEnvelope(target) };
  });
}

async function dropOutdated(): Promise<void> {
  await ignoreFailure("drop old prints", async () => {
    await initDb();
    const before = new Date(Date.now() - KEPT_MS).toISOString();
    const { changes } = await run("DELETE FROM tr_printqueue WHERE createdAt < ?", [before]);
    if (changes > 0) void logApp("WARN", "printer", `${tr("prn_outdated")}: ${changes}`);
  });
}

/** Nothing for a document that can't be read, or is gone. */
export async function loadPayload(id: string): Promise<Uint8Array> {
  const row = await queryFirst<{ payload: string | null }>(
    "SELECT payload FROM tr_printqueue WHERE id = ?",
    [id],
  ).catch(() => null);
  return readPayload(row?.payload ?? null);
}

/** False when it still stands there. */
export async function forgetPrint(id: string): Promise<boolean> {
  return isWritten("DELETE FROM tr_printqueue WHERE id = ?", [id]);
}

export async function noteFailedPrint(id: string, job: JobEnvelope): Promise<void> {
  const retries = job.retries + 1;
  const status = retries >= PRINT_QUEUE_MAX_RETRIES ? "gagal" : "antre";
  await isWritten("UPDATE tr_printqueue SET target = ?, status = ? WHERE id = ?", [
    JSON.stringify({ ...job, retries }),
    status,
    id,
  ]);
}

function isWritten(sql: string, params: (string | null)[]): Promise<boolean> {
  return run(sql, params).then(() => true, noteFailure("write to the queue of prints", false));
}
