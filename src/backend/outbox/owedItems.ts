import { query, run, type Statements } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { isRecord, parseJson } from "../../base/reading";
import type { Payloads, SalePayload } from "./entries";
import type { OutboxKind } from "./outboxItem";

/**
 * Entries of the outbox that are written in the transaction of which they tell. The outbox itself is stored
 * a moment later, and an app may end between the two: a sale would have taken money of which the backend never
 * hears. The row goes when the entry has been delivered.
 */
export type OwedItem = {
  /** The entry's key in the outbox. */
  id: string;
  kind: OutboxKind;
  /** Without secrets: it is stored as it stands. */
  payload: Payloads[OutboxKind];
};

/**
 * They lie among the changed rows, under a status that no push looks for: what is sent is the entry in the
 * outbox.
 */
const STATUS = "titip";

/** To be called inside the transaction. After it, the caller queues the entry under the same key. */
export async function keepOwedItem({ id, kind, payload }: OwedItem, tx: Statements): Promise<void> {
  await tx.run(
    `INSERT OR REPLACE INTO tr_kvoprocessqueue (id, op, payload, status, createdAt)
     VALUES (?, ?, ?, ?, ?)`,
    [id, kind, JSON.stringify(payload), STATUS, new Date().toISOString()],
  );
}

/** A failure does no harm: what is sent again is recognised by its key. */
export async function forgetOwedItem(id: string): Promise<void> {
  const sql = "DELETE FROM tr_kvoprocessqueue WHERE id = ? AND status = ?";
  await run(sql, [id, STATUS]).catch(noteFailure("forget a delivered entry"));
}

/** The oldest first. */
export async function listOwedItems(): Promise<OwedItem[]> {
  const rows = await query<{ id: string; kind: string; payload: string }>(
    `SELECT id, op AS kind, payload FROM tr_kvoprocessqueue WHERE status = ?
     ORDER BY createdAt, rowid`,
    [STATUS],
  );
  return rows.flatMap((row) => {
    const payload = parseJson(row.payload);
    return isRecord(payload) ? [{ ...row, payload } as unknown as OwedItem] : [];
  });
}

/** A sale itself, not a later change of one. What lies in other rows may be no JSON. */
const OWED_SALE = `CASE WHEN status = '${STATUS}' AND op = 'order' THEN
  json_extract(payload, '$.salesNum') = ? AND json_extract(payload, '$.op') IS NULL
  AND json_extract(payload, '$.action') IS NULL END`;

/** Whether the backend doesn't have the sale yet. */
export async function isSaleOwed(salesNum: string, tx: Statements): Promise<boolean> {
  const sql = `SELECT 1 FROM tr_kvoprocessqueue WHERE ${OWED_SALE}`;
  return (await tx.queryFirst(sql, [salesNum])) !== null;
}

/** Nothing for a sale that the backend has. */
export async function changeOwedSale(
  salesNum: string,
  change: Partial<SalePayload>,
  tx: Statements,
): Promise<void> {
  const sql = `UPDATE tr_kvoprocessqueue SET payload = json_patch(payload, ?) WHERE ${OWED_SALE}`;
  await tx.run(sql, [JSON.stringify(change), salesNum]);
}
