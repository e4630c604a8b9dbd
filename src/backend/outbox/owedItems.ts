import { query, run, type Statements } from "../../base/db/database";
import { isRecord, type JsonRecord, parseJson } from "../../base/reading";
import type { OutboxKind } from "./outboxItem";

/**
 * Entries of the outbox that are written in the transaction of which they tell. The outbox itself is stored
 * a moment later, and an app may end between the two. The row goes when the entry has been delivered.
 */
export type OwedItem = {
  /** The entry's key in the outbox. */
  id: string;
  kind: OutboxKind;
  /** Without secrets: it is stored as it stands. */
  payload: JsonRecord;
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
  await run(sql, [id, STATUS]).catch(() => {});
}

/** The oldest first. */
export async function listOwedItems(): Promise<OwedItem[]> {
  const rows = await query<{ id: string; kind: OutboxKind; payload: string }>(
    `SELECT id, op AS kind, payload FROM tr_kvoprocessqueue WHERE status = ?
     ORDER BY createdAt, rowid`,
    [STATUS],
  );
  return rows.flatMap(({ id, kind, payload: text }) => {
    const payload = parseJson(text);
    return isRecord(payload) ? [{ id, kind, payload }] : [];
  });
}
