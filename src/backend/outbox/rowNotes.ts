import type { Statements } from "../../base/db/database";
import { enqueueOutboxPhysical, isMasterData, type RowChange } from "./changedRows";
import { enqueueSync } from "./outbox";

/** What `enqueueOutbox` does, for rows that change in a transaction. */
export type RowNotes = {
  /** In the transaction. */
  add: (table: string, rowId: string, op: RowChange) => Promise<void>;
  /** Once it has ended well. */
  queue: () => void;
};

export function createRowNotes(tx: Statements): RowNotes {
  const rows: { table: string; rowId: string; op: RowChange }[] = [];
  return {
    async add(table, rowId, op) {
      await enqueueOutboxPhysical(table, rowId, op, tx);
      if (!isMasterData(table)) rows.push({ table, rowId, op });
    },
    queue() {
      for (const row of rows) enqueueSync("other", row);
    },
  };
}
