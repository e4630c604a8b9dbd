import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import { enqueueSync, isUnsent, listOutbox, persistOutbox } from "../../backend/outbox/outbox";
import { keepOwed } from "../../backend/outbox/owedSales";
import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { isRecord, parseJson, readText } from "../../base/reading";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { atTable, changeSavedBill } from "./changeBill";
import { ordersAt } from "./freeTable";
import { followSavedBill } from "./openBill";
import { KR_OP_MOVE_TABLE, type MerchantOpPayload } from "./orderOperations";
import { listTableOrders, type TableOrder } from "./tableOrders";

/**
 * Orders that change their table as they are, with number, payments, member and voucher. What the tables
 * themselves are afterwards is up to whoever moves them.
 */

/** All orders of a table, at once or not at all. Gives those that have moved. */
export async function moveOrders(from: string, to: string): Promise<readonly TableOrder[]> {
  await initDb();
  const moved = await withTransaction(async (tx) => {
    const orders = ordersAt(await listTableOrders(tx), from);
    await writeNewTable(orders, to, tx);
    return orders;
  });
  await tellNewTable(moved, to);
  return moved;
}

export async function writeNewTable(
  orders: readonly TableOrder[],
  table: string,
  tx: Statements,
): Promise<void> {
  for (const { salesNum, isSale, bill } of orders) {
    if (bill) await changeSavedBill(bill.id, (saved) => atTable(saved, table), tx);
    if (isSale) await writeSaleTable(salesNum, table, tx);
  }
}

async function writeSaleTable(salesNum: string, table: string, tx: Statements): Promise<void> {
  const number = [salesNum];
  const head = await tx.queryFirst<{ owedOrder: string | null }>(
    "SELECT owedOrder FROM tr_saleshead WHERE salesNum = ?",
    number,
  );
  await tx.run("UPDATE tr_saleshead SET tableNo = ? WHERE salesNum = ?", [table, salesNum]);
  await enqueueOutboxPhysical("tr_saleshead", salesNum, "update", tx);
  // The backend may have to hear of the sale itself yet.
  const order = parseJson(readText(head?.owedOrder));
  if (isRecord(order)) await keepOwed("order", salesNum, { ...order, tableId: table }, tx);
}

/** Once it is certain: for the backend, and for the open cashier. */
export async function tellNewTable(orders: readonly TableOrder[], table: string): Promise<void> {
  for (const { salesNum, isSale } of orders) {
    followSavedBill(salesNum, (bill) => ({ ...bill, table }));
    if (!isSale) continue;
    enqueueSync("other", { table: "tr_saleshead", rowId: salesNum, op: "update" });
    changeWaitingOrder(salesNum, table);
    const serverId = await getServerOrderIdForSale(salesNum);
    if (!serverId) continue;
    const move: MerchantOpPayload = {
      ...{ op: KR_OP_MOVE_TABLE, serverId: String(serverId), to: table, salesNum },
      at: new Date().toISOString(),
    };
    enqueueSync("other", move);
  }
}

function changeWaitingOrder(salesNum: string, tableId: string): void {
  for (const item of listOutbox()) {
    const { kind, payload } = item;
    if (kind !== "order" || !isUnsent(item) || payload.op || payload.salesNum !== salesNum)
      continue;
    item.payload = { ...payload, tableId };
    void persistOutbox();
  }
}
