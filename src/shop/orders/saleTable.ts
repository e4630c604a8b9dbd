import { isUnsent, listOutbox, persistOutbox } from "../../backend/outbox/outbox";
import { keepOwed } from "../../backend/outbox/owedSales";
import { createRowNotes } from "../../backend/outbox/rowNotes";
import type { Statements } from "../../base/db/database";
import { isRecord, parseJson, readText } from "../../base/reading";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { KR_OP_MOVE_TABLE, type MerchantOpPayload } from "./orderOperations";

/**
 * An order of which a part is paid stands among the sales, and changes its table there. Gives what tells the
 * backend, once the transaction has ended well.
 */
export async function writeSaleTable(
  salesNum: string,
  table: string,
  tx: Statements,
): Promise<() => void> {
  const notes = createRowNotes(tx);
  const head = await tx.queryFirst<{ owedOrder: string | null }>(
    "SELECT owedOrder FROM tr_saleshead WHERE salesNum = ?",
    [salesNum],
  );
  await tx.run("UPDATE tr_saleshead SET tableNo = ? WHERE salesNum = ?", [table, salesNum]);
  await notes.add("tr_saleshead", salesNum, "update");
  // The backend may have to hear of the sale itself yet.
  const order = parseJson(readText(head?.owedOrder));
  if (isRecord(order)) await keepOwed("order", salesNum, { ...order, tableId: table }, tx);
  const serverId = await getServerOrderIdForSale(salesNum, tx);
  if (serverId && table !== "") {
    const move: MerchantOpPayload = {
      op: KR_OP_MOVE_TABLE,
      serverId: String(serverId),
      to: table,
      salesNum,
      at: new Date().toISOString(),
    };
    await notes.owe("other", move);
  }
  return () => {
    notes.queue();
    changeWaitingSale(salesNum, table);
  };
}

function changeWaitingSale(salesNum: string, tableId: string): void {
  for (const item of listOutbox()) {
    const { kind, payload } = item;
    if (kind !== "order" || !isUnsent(item) || payload.op || payload.salesNum !== salesNum)
      continue;
    item.payload = { ...payload, tableId };
    void persistOutbox();
  }
}
