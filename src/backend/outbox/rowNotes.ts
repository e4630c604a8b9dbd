import type { Statements } from "../../base/db/database";
import { uuidv7 } from "../../base/ids";
import { enqueueOutboxPhysical, isMasterData, type RowChange } from "./changedRows";
import type { Payloads } from "./entries";
import { enqueueSync } from "./outbox";
import type { OutboxKind } from "./outboxItem";
import { keepOwedItem, type OwedItem } from "./owedItems";

/** What the backend must hear of a transaction. */
export type RowNotes = {
  /** In the transaction. Does what `enqueueOutbox` does. */
  add: (table: string, rowId: string, op: RowChange) => Promise<void>;
  /** In the transaction as well: anything else that must not get lost when the app ends right after it. */
  owe: <Kind extends OutboxKind>(
    kind: Kind,
    payload: Payloads[Kind],
    id?: string,
  ) => Promise<OwedItem>;
  /** Once it has ended well. */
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
