import { query, run, type Statements } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { isRecord, parseJson } from "../../base/reading";
import type { PayloadsByKind, SalePayload } from "./entries";
import type { OutboxKind } from "./outboxItem";

/**
 * An outbox entry that is stored in the same transaction as the change that it reports. The outbox
 * itself is stored a moment later. If the app ends in between, the next start queues the stored
 * entry, so that the change is still sent. The stored entry is deleted once it has been sent.
 */
export type StoredEntry = {
  /** The id of the item in the outbox. */
  id: string;
  kind: OutboxKind;
  /** It must not contain secrets, because it is stored as it is. */
  payload: PayloadsByKind[OutboxKind];
};

/**
 * The status of these entries in the table of changed rows. No push looks for it, because the item
 * in the outbox is the one that is sent.
 */
const STATUS = "titip";

/**
 * Stores an entry. Call it inside the transaction of the change. After the transaction, queue the
 * entry under the same id.
 */
export async function storeEntry(
  { id, kind, payload }: StoredEntry,
  tx: Statements,
): Promise<void> {
  await tx.run(
    `INSERT OR REPLACE INTO tr_kvoprocessqueue (id, op, payload, status, createdAt)
     VALUES (?, ?, ?, ?, ?)`,
    [id, kind, JSON.stringify(payload), STATUS, new Date().toISOString()],
  );
}

/**
 * Deletes a stored entry that was sent, or needn't be sent any more. Never rejects. If it fails,
 * the next start may queue the entry again. The backend recognises a repeated request by its id.
 */
export async function deleteStoredEntry(id: string): Promise<void> {
  const sql = "DELETE FROM tr_kvoprocessqueue WHERE id = ? AND status = ?";
  await run(sql, [id, STATUS]).catch(logAndReturn("delete a sent entry"));
}

/** Returns the stored entries, the oldest first. */
export async function listStoredEntries(): Promise<StoredEntry[]> {
  const rows = await query<{ id: string; kind: string; payload: string }>(
    `SELECT id, op AS kind, payload FROM tr_kvoprocessqueue WHERE status = ?
     ORDER BY createdAt, rowid`,
    [STATUS],
  );
  return rows.flatMap((row) => {
    const payload = parseJson(row.payload);
    return isRecord(payload) ? [{ ...row, payload } as unknown as StoredEntry] : [];
  });
}

/**
 * SQL condition for the stored entry of a sale itself, not of a later change. `CASE` keeps SQLite
 * from reading other rows, whose payload may not be JSON.
 */
const IS_SALE_ENTRY = `CASE WHEN status = '${STATUS}' AND op = 'order' THEN
  json_extract(payload, '$.salesNum') = ? AND json_extract(payload, '$.op') IS NULL
  AND json_extract(payload, '$.action') IS NULL END`;

/**
 * Whether the entry of the sale itself is still stored. If so, the backend may not have the sale
 * yet.
 */
export async function isSaleEntryStored(salesNum: string, tx: Statements): Promise<boolean> {
  const sql = `SELECT 1 FROM tr_kvoprocessqueue WHERE ${IS_SALE_ENTRY}`;
  return (await tx.queryFirst(sql, [salesNum])) !== null;
}

/** Changes fields in the stored entry of a sale. Does nothing if there is none. */
export async function changeStoredSaleEntry(
  salesNum: string,
  change: Partial<SalePayload>,
  tx: Statements,
): Promise<void> {
  const sql = `UPDATE tr_kvoprocessqueue SET payload = json_patch(payload, ?) WHERE ${IS_SALE_ENTRY}`;
  await tx.run(sql, [JSON.stringify(change), salesNum]);
}
