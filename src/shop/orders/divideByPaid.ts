import { getDb, initDb, type Statements } from "../../base/db/database";
import { IS_OPEN_SALE } from "../../base/db/openSales";
import { readText } from "../../base/reading";
import { readSoldLines } from "../sales/storedOrder";
import { takePieces } from "./cartPieces";
import { beginBill, withItems } from "./changeBill";
import { activeLines } from "./lines";
import type { NewOrder } from "./params";
import type { SavedBill } from "./savedBills";

type Ordered = Pick<NewOrder, "salesNum" | "items">;

/**
 * Once a guest has paid, the others owe what was sold, as it was sold. What was ordered since is an order of its own at
 * the same table.
 */
export async function divideByPaid(
  bill: SavedBill,
  on: Statements,
): Promise<{ sold: SavedBill; added: SavedBill | null }> {
  const { sold, added } = await divideLines(bill, on);
  if (added.length === 0) return { sold: bill, added: null };
  const struck = bill.items.filter(({ voided }) => voided);
  return {
    sold: withItems(bill, [...sold, ...struck]),
    added: withItems(beginBill(bill, "", bill.table ?? ""), added),
  };
}

async function divideLines({ salesNum, items }: Ordered, on: Statements) {
  const number = readText(salesNum);
  const sale = await on.queryFirst(
    `SELECT salesNum FROM tr_saleshead
     WHERE salesNum = ? AND ${IS_OPEN_SALE} AND COALESCE(paidAmount, 0) > 0`,
    [number],
  );
  const lines = sale ? (await readSoldLines(number, on)).map(({ line }) => line) : [];
  const sold = lines.length > 0 ? lines : items;
  return { sold, added: activeLines(takePieces(items, sold).left) };
}

export async function hasAdded(order: Ordered): Promise<boolean> {
  await initDb();
  return (await divideLines(order, getDb())).added.length > 0;
}
