/**
 * Stores the documents that no printer has accepted yet. `sendPrints.ts` sends them. They are
 * deleted when the device leaves its branch (`deleteFormerStaff`).
 */

import { logApp } from "../../base/appLog";
import { initDb, query, queryFirst, run } from "../../base/db/database";
import { logAndReturn, logIfItFails } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { uuidv7 } from "../../base/ids";
import { toBase64 } from "./bytes";
import { decodeDocument, type PrintJobDetails, readPrintJobDetails } from "./printJob";

/**
 * How long a document is kept. If it were printed later, it would look new, and the dishes might be
 * cooked or paid twice.
 */
const MAX_AGE_MS = 24 * 3_600_000;

/**
 * If sending a document has failed this often, the document itself may be the reason. Then it no
 * longer holds up the documents after it, unless the printer can't be reached.
 */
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
 * Queues a document and returns its id. Deletes an identical document, and any earlier one of the
 * same kitchen ticket: the user has printed it again because it didn't come out. Rejects if the
 * database can't store it.
 */
export async function enqueuePrint(
  bytes: Uint8Array,
  job: PrintJobDetails,
  id = uuidv7(),
): Promise<string> {
  await initDb();
  const payload = toBase64(bytes);
  await run(
    "INSERT INTO tr_printqueue (id, payload, target, status, createdAt) VALUES (?, ?, ?, 'antre', ?)",
    [id, payload, JSON.stringify(job), new Date().toISOString()],
  );
  await tryToWrite(
    `DELETE FROM tr_printqueue WHERE id <> ? AND (payload = ?
       OR CASE WHEN json_valid(target) THEN json_extract(target, '$.ticket.id') END = ?)`,
    [id, payload, job.ticket?.id || null],
  );
  return id;
}

export type QueuedPrint = { id: string; madeAt: string; job: PrintJobDetails };

/**
 * Deletes documents that are over a day old, and returns the others in the order in which they were
 * stored. The device's clock has no influence on that order.
 */
export async function listQueuedPrints(): Promise<QueuedPrint[]> {
  await deleteOldPrints();
  const rows = await query<Record<"id" | "createdAt" | "target", string | null>>(
    `SELECT id, target, createdAt FROM tr_printqueue WHERE status IN ('antre', 'gagal')
     ORDER BY rowid`,
  ).catch(() => []);
  return rows.map(({ id, target, createdAt }) => {
    return { id: id ?? "", madeAt: createdAt ?? "", job: readPrintJobDetails(target) };
  });
}

async function deleteOldPrints(): Promise<void> {
  await logIfItFails("delete old documents", async () => {
    await initDb();
    const before = new Date(Date.now() - MAX_AGE_MS).toISOString();
    const { changes } = await run("DELETE FROM tr_printqueue WHERE createdAt < ?", [before]);
    if (changes > 0) void logApp("WARN", "printer", `${tr("prn_outdated")}: ${changes}`);
  });
}

/** Loads a document. Returns no bytes if it can't be read or was deleted. */
export async function loadDocument(id: string): Promise<Uint8Array> {
  const row = await queryFirst<{ payload: string | null }>(
    "SELECT payload FROM tr_printqueue WHERE id = ?",
    [id],
  ).catch(() => null);
  return decodeDocument(row?.payload ?? null);
}

/** Deletes a document from the queue. Returns false if that failed. */
export async function deleteQueuedPrint(id: string): Promise<boolean> {
  return tryToWrite("DELETE FROM tr_printqueue WHERE id = ?", [id]);
}

/** Counts a failed attempt to print the document. */
export async function countFailedPrintTry(id: string, job: PrintJobDetails): Promise<void> {
  const retries = job.retries + 1;
  const status = retries >= PRINT_QUEUE_MAX_RETRIES ? "gagal" : "antre";
  await tryToWrite("UPDATE tr_printqueue SET target = ?, status = ? WHERE id = ?", [
    JSON.stringify({ ...job, retries }),
    status,
    id,
  ]);
}

function tryToWrite(sql: string, params: (string | null)[]): Promise<boolean> {
  return run(sql, params).then(() => true, logAndReturn("write to the queue of prints", false));
}
