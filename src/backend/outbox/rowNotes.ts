import type { Statements } from "../../base/db/database";
import { uuidv7 } from "../../base/ids";
import { enqueueOutboxPhysical, isMasterData, type RowChange } from "./changedRows";
import type { Payloads } from "./entries";
import { enqueueSync } from "./outbox";
import type { OutboxKind } from "./outboxItem";
import { keepOwedItem, type OwedItem } from "./owedItems";

/** Collects the changes of a transaction that must be sent to the backend. */
export type RowNotes = {
  /** Queues a changed row, like `enqueueOutbox`. Call it inside the transaction. */
  add: (table: string, rowId: string, op: RowChange) => Promise<void>;
  /**
   * Stores any other outbox entry, so that it isn't lost if the app ends right after the
   * transaction. Call it inside the transaction.
   */
  owe: <Kind extends OutboxKind>(
    kind: Kind,
    payload: Payloads[Kind],
    id?: string,
  ) => Promise<OwedItem>;
  /** Puts everything into the outbox. Call it after the transaction has succeeded. */
  queue: () => void;
};

export function createRowNotes(tx: Statements): RowNotes {
  const rows: { table: string; rowId: string; op: RowChange }[] = [];
  const owed: OwedItem[] = [];
  return {
    async add(table, rowId, op) {
      await enqueueOutboxPhysical(table, rowId, op, tx);
      if (!isMasterData(table)) rows.push({ table, rowId, op });
    },
    async owe(kind, payload, id = uuidv7()) {
      const item = { id, kind, payload };
      await keepOwedItem(item, tx);
      owed.push(item);
      return item;
    },
    queue() {
      for (const { id, kind, payload } of owed) enqueueSync(kind, payload, id);
      for (const row of rows) enqueueSync("other", row);
    },
  };
}
