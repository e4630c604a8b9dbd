import { KR_OP_MOVE_TABLE, type MerchantOpPayload } from "../../backend/outbox/entries";
import { changeStoredSaleEntry } from "../../backend/outbox/storedEntries";
import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { changeUnsentItems, findUnsentItems } from "../../backend/outbox/unsentItems";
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
  // If the sale itself is still queued for the backend, its queued entry gets the new table too.
  await changeStoredSaleEntry(salesNum, { tableId: table }, tx);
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
  tx.afterCommit(() =>
    changeUnsentItems(findUnsentItems("sale", { salesNum }), { tableId: table }),
  );
}
