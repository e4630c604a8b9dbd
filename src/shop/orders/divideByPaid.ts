import { getDb, initDb, type Statements, withTransaction } from "../../base/db/database";
import { IS_OPEN_SALE } from "../../base/db/openSales";
import { readText } from "../../base/reading";
import { readSoldLines } from "../sales/storedOrder";
import { takePieces } from "./cartPieces";
import { beginBill, changeSavedBill, withItems, withPutOn } from "./changeBill";
import { activeLines, type CartLines, countDish } from "./lines";
import type { NewOrder } from "./params";
import { findSavedBill, insertBill, needSalesNum, type SavedBill } from "./savedBills";
import { dividePutOn, readPutOn, readSoldWith } from "./soldWith";

type Ordered = Pick<NewOrder, "salesNum" | "items">;

type Division = { sold: SavedBill; added: SavedBill };

/**
 * Once a guest has paid, the others owe what was sold, as it was sold. What was ordered since is an order of its own at
 * the same table. Gives both; null for an order that stays as it was saved.
 */
export async function divideByPaid(order: Ordered): Promise<Division | null> {
  if (!(await hasAdded(order))) return null;
  // The transaction can't draw one.
  const ownNum = await needSalesNum();
  const salesNum = readText(order.salesNum);
  return withTransaction(async (tx) => {
    const sold = await readPaidFor(salesNum, tx);
    const id = await findSavedBill(salesNum, tx);
    const soldWith = await readSoldWith(salesNum, tx);
    const divisions: Division[] = [];
    const divide = (bill: SavedBill) => {
      const added = findAdded(bill.items, sold);
      if (added.length === 0) return bill;
      const struck = bill.items.filter(({ voided }) => voided);
      const putOn = dividePutOn(readPutOn(bill), soldWith);
      const begun = beginBill(bill, ownNum, bill.table ?? "");
      divisions.push({
        sold: withItems(withPutOn(bill, putOn.sold), [...sold, ...struck]),
        added: withItems(withPutOn(begun, putOn.added), added),
      });
      return null;
    };
    if (id) await changeSavedBill(id, divide, tx);
    const [division = null] = divisions;
    // The table opens with the newest, which takes what is ordered next.
    if (division) await insertBill(division.sold, tx);
    if (division) await insertBill(division.added, tx);
    return division;
  });
}

/** Nothing as long as no guest has paid. */
const findAdded = (items: CartLines, sold: CartLines) =>
  sold.length > 0 ? activeLines(takePieces(items, sold).left) : [];

/** The dishes of a sale of which guests have paid a part. */
async function readPaidFor(salesNum: string, on: Statements): Promise<CartLines> {
  const sale = await on.queryFirst(
    `SELECT salesNum FROM tr_saleshead
     WHERE salesNum = ? AND ${IS_OPEN_SALE} AND COALESCE(paidAmount, 0) > 0`,
    [salesNum],
  );
  return sale ? (await readSoldLines(salesNum, on)).map(({ line }) => line) : [];
}

/** How many pieces of a dish were sold with what guests have paid in part. The kitchen hears no more of these. */
export async function countSold(salesNum: string, id: string): Promise<number> {
  if (salesNum === "") return 0;
  await initDb();
  return countDish(await readPaidFor(salesNum, getDb()), id);
}

/** Whether anything was ordered since a guest has paid. */
export async function hasAdded({ salesNum, items }: Ordered): Promise<boolean> {
  await initDb();
  return findAdded(items, await readPaidFor(readText(salesNum), getDb())).length > 0;
}
