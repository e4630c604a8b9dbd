import type { Transaction } from "../../base/db/database";
import { uuidv7 } from "../../base/ids";
import { enqueueOutboxPhysical, type RowOperation } from "./changedRows";
import type { PayloadsByKind, SalePayload } from "./entries";
import { isMasterData } from "./localRows";
import { enqueueSync } from "./outbox";
import type { OutboxKind } from "./outboxItem";
import { changeStoredSaleEntry, type StoredEntry, storeEntry } from "./storedEntries";
import { changeUnsentItems, findUnsentItems } from "./unsentItems";

/**
 * Collects the changes of a transaction that must be sent to the backend. They get into the outbox
 * once the transaction has succeeded.
 */
export type TransactionOutbox = {
  /** Queues a changed row, like `enqueueOutbox`. Call it inside the transaction. */
  add: (table: string, rowId: string, op: RowOperation) => Promise<void>;
  /**
   * Stores any other outbox entry, so that it isn't lost if the app ends right after the
   * transaction. Call it inside the transaction.
   */
  addEntry: <Kind extends OutboxKind>(
    kind: Kind,
    payload: PayloadsByKind[Kind],
    id?: string,
  ) => Promise<StoredEntry>;
};

export function createTransactionOutbox(tx: Transaction): TransactionOutbox {
  const rows: { table: string; rowId: string; op: RowOperation }[] = [];
  const entries: StoredEntry[] = [];
  tx.afterCommit(() => {
    for (const { id, kind, payload } of entries) enqueueSync(kind, payload, id);
    for (const row of rows) enqueueSync("other", row);
  });
  return {
    async add(table, rowId, op) {
      await enqueueOutboxPhysical(table, rowId, op, tx);
      if (!isMasterData(table)) rows.push({ table, rowId, op });
    },
    async addEntry(kind, payload, id = uuidv7()) {
      const item = { id, kind, payload };
      await storeEntry(item, tx);
      entries.push(item);
      return item;
    },
  };
}

/**
 * Changes fields of a queued sale: in its stored entry, and in the outbox once the transaction has
 * succeeded. Does nothing if the sale isn't queued.
 */
export async function changeQueuedSale(
  salesNum: string,
  change: Partial<SalePayload>,
  tx: Transaction,
): Promise<void> {
  await changeStoredSaleEntry(salesNum, change, tx);
  tx.afterCommit(() => changeUnsentItems(findUnsentItems("sale", { salesNum }), change));
}
