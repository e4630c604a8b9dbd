import { initDb, query, run, type Statements } from "../../base/db/database";
import { isRecord, type JsonRecord, parseJson, readText } from "../../base/reading";
import { enqueueSync, isUnsent, listOutbox, whenRestored } from "./outbox";
import type { OutboxItem } from "./outboxItem";
import { forgetOwedItem, listOwedItems } from "./owedItems";

/**
 * What the backend must still hear of a sale stands in the sale's own row, written in the same
 * transaction, until it has been delivered. So an app that dies between the sale and the outbox has
 * taken no money that the backend never hears of.
 */

export type OwedPart = "order" | "settlement";

const COLUMNS = { order: "owedOrder", settlement: "owedSettlement" } as const;

/**
 * Under these keys a sale and its settlement stand in the outbox, whoever queues them. The bare
 * client id is taken: the backend books the settlement under it.
 */
export const orderItemId = (clientId: string) => `order-${clientId}`;
export const settlementItemId = (salesNum: string) => `pos-settle-group-${salesNum}`;

export const salesNumOf = ({ salesNum }: JsonRecord) => readText(salesNum).trim();

/** A sale itself, not a later change of one. */
export function isSale({ kind, payload }: OutboxItem): boolean {
  return kind === "order" && !payload.op && !payload.action && salesNumOf(payload) !== "";
}

/** To be called inside the transaction that writes the sale. */
export async function keepOwed(
  part: OwedPart,
  salesNum: string,
  payload: JsonRecord,
  tx: Statements,
): Promise<void> {
  await tx.run(`UPDATE tr_saleshead SET ${COLUMNS[part]} = ? WHERE salesNum = ?`, [
    JSON.stringify(payload),
    salesNum,
  ]);
}

/** The backend has it. A failure does no harm: what is sent again is recognised by its key. */
export async function forgetOwed(part: OwedPart, salesNum: string): Promise<void> {
  try {
    await run(`UPDATE tr_saleshead SET ${COLUMNS[part]} = NULL WHERE salesNum = ?`, [salesNum]);
  } catch {}
}

/** At start-up: queues what an earlier run owed and could not queue any more. */
export async function queueOwed(): Promise<void> {
  await Promise.all([initDb(), whenRestored()]);
  await queueOwedSales();
  // After the sales, since some of them tell of a later change.
  for (const { id, kind, payload } of await listOwedItems()) {
    if (!isUnsent(enqueueSync(kind, payload, id))) await forgetOwedItem(id);
  }
}

async function queueOwedSales(): Promise<void> {
  const rows = await query<{
    salesNum: string;
    owedOrder: string | null;
    owedSettlement: string | null;
  }>(
    `SELECT salesNum, owedOrder, owedSettlement FROM tr_saleshead
     WHERE owedOrder IS NOT NULL OR owedSettlement IS NOT NULL ORDER BY createdAt`,
  );
  for (const { salesNum, owedOrder, owedSettlement } of rows) {
    const order = parseJson(owedOrder ?? "");
    if (isRecord(order)) {
      const item = enqueueSync("order", order, orderItemId(readText(order.client_id)));
      // The list may not know yet that the bill has moved, and has another number since.
      if (isUnsent(item)) item.payload = order;
      else await forgetOwed("order", salesNum);
    }
    const settlement = parseJson(owedSettlement ?? "");
    if (isRecord(settlement)) {
      const item = enqueueSync("other", settlement, settlementItemId(salesNum));
      if (!isUnsent(item)) await forgetOwed("settlement", salesNum);
    }
  }
}

/** How many sales wait with something that the backend would take. */
export function countWaitingSales(): number {
  const numbers = listOutbox()
    .filter((item) => isUnsent(item) && !item.isRefused)
    .filter((item) => isSale(item) || item.id === settlementItemId(salesNumOf(item.payload)))
    .map(({ payload }) => salesNumOf(payload));
  return new Set(numbers).size;
}
