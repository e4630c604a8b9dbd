import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import { initDb, withTransaction } from "../../base/db/database";
import { uniqueTimestamp } from "../../base/ids";
import type { TableRow } from "./tableRows";
import { queueTableOp } from "./tableState";
import { updateTimers } from "./tableTimers";

/** Adds a table that exists only on this device. */
export async function addTable(
  table: Pick<TableRow, "number" | "section" | "seats">,
): Promise<void> {
  const { number, section, seats } = table;
  const id = `t-${uniqueTimestamp()}`;
  await initDb();
  await withTransaction(async (tx) => {
    await tx.run(
      `INSERT INTO ms_table (id, tableNo, sectionId, capacity, status, syncDate)
       VALUES (?, ?, ?, ?, 'kosong', NULL)`,
      [id, number, section, seats],
    );
    await enqueueOutboxPhysical("ms_table", id, "insert", tx);
  });
  queueTableOp("table-add", { id, table: number, section, capacity: seats });
}

/**
 * Deletes a table on this device. If it also exists in the backend, a later pull can bring it back.
 */
export async function deleteTable({ id, number }: Pick<TableRow, "id" | "number">): Promise<void> {
  await initDb();
  await withTransaction(async (tx) => {
    await tx.run("DELETE FROM ms_table WHERE id = ?", [id]);
    await enqueueOutboxPhysical("ms_table", id, "delete", tx);
  });
  queueTableOp("table-delete", { id, table: number });
  await updateTimers();
}
