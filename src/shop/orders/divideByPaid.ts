import { getDb, initDb, type Statements } from "../../base/db/database";
import { IS_OPEN_SALE } from "../../base/db/openSales";
import { readText } from "../../base/reading";
import { readSoldLines } from "../sales/storedOrder";
import type { Bill } from "./bill";
import { takePieces } from "./cartPieces";
import { beginBill, withItems } from "./changeBill";
import { activeLines, type CartLines, countDish } from "./lines";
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
  const lines = await readPaidFor(readText(salesNum), on);
  const sold = lines.length > 0 ? lines : items;
  return { sold, added: activeLines(takePieces(items, sold).left) };
}

/** The dishes of a sale of which guests have paid a part. */
async function readPaidFor(salesNum: string, on: Statements): Promise<CartLines> {
  const sale = await on.queryFirst(
    `SELECT salesNum FROM tr_saleshead
     WHERE salesNum = ? AND ${IS_OPEN_SALE} AND COALESCE(paidAmount, 0) > 0`,
    [salesNum],
  );
  return sale ? (await readSoldLines(salesNum, on)).map(({ line }) => line) : [];
}

/** Whether the kitchen will hear of a note: not once all pieces of the dish were sold with a guest's payment. */
export async function canBeNoted({ salesNum, lines }: Bill, id: string): Promise<boolean> {
  if (salesNum === "") return true;
  await initDb();
  const sold = countDish(await readPaidFor(salesNum, getDb()), id);
  return sold === 0 || countDish(lines, id) > sold;
}

/** Whether anything was ordered since a guest has paid. */
export async function hasAdded(order: Ordered): Promise<boolean> {
  await initDb();
  return (await divideLines(order, getDb())).added.length > 0;
}
