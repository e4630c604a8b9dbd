import { KR_OP_MOVE_TABLE, type MerchantOpPayload } from "../../backend/outbox/entries";
import { changeQueuedSale, createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import type { Transaction } from "../../base/db/database";
import { getServerOrderIdForSale } from "../sales/serverOrderId";

/**
 * Moves a sale that isn't fully paid to another table. The move is queued for the backend once the
 * transaction has succeeded.
 */
export async function moveSaleToTable(
  salesNum: string,
  table: string,
  tx: Transaction,
): Promise<void> {
  const outbox = createTransactionOutbox(tx);
  await tx.run("UPDATE tr_saleshead SET tableNo = ? WHERE salesNum = ?", [table, salesNum]);
  await outbox.add("tr_saleshead", salesNum, "update");
  await changeQueuedSale(salesNum, { tableId: table }, tx);
  const serverId = await getServerOrderIdForSale(salesNum, tx);
  if (serverId && table !== "") {
    const move: MerchantOpPayload = {
      op: KR_OP_MOVE_TABLE,
      serverId: String(serverId),
      to: table,
      salesNum,
      at: new Date().toISOString(),
    };
    await outbox.addEntry("other", move);
  }
}
