import { compareNames } from "../../base/compareNames";
import { OF_BRANCH } from "../../base/db/branchRows";
import { getDb, initDb, type Statements } from "../../base/db/database";
import { IS_OPEN_SALE } from "../../base/db/openSales";
import { getBranchId } from "../../session/binding";
import { findMemberNames, guestLine } from "../members/memberNames";
import { cashierMode } from "../sales/saleNames";
import { type OpenSale, SOLD_FOR, withSold } from "../sales/storedSales";
import { canonTableNo } from "../tables/floorPlan";
import { findTable, mergedWith, type TableRow } from "../tables/tableRows";
import { stillOwed } from "./billTotals";
import { activeLines } from "./lines";
import { listSavedBills, type SavedBillEntry } from "./savedBills";

/**
 * What guests have ordered and not paid yet: bills that were saved, and sales of which a part is paid. Both
 * with one number are one order.
 */
export type TableOrder = {
  /** As it was written when they ordered, trimmed. */
  table: string;
  /** Empty for a saved bill that could get none. */
  salesNum: string;
  guest: string;
  /** How many lines it has. */
  items: number;
  /** What is still owed of it. */
  total: number;
  /** A part of it is paid: it stands among the sales. */
  isSale: boolean;
  /** Its guests pay at this device. Others of the branch are known from their tills, who may have been paid since. */
  isOwn: boolean;
  /** Opens it in the cashier; null when only the sale is left of it. */
  bill: SavedBillEntry | null;
};

type Placed = Pick<TableOrder, "table">;

type SaleRow = Record<"salesNum" | "tableNo" | "customerName" | "memberId", string | null> &
  OpenSale & { items: number; isOwn: number };

/** Those that stand at a table, as `listOrders` gives them. */
export async function listTableOrders(tx?: Statements): Promise<TableOrder[]> {
  return (await listOrders(tx)).filter(({ table }) => table !== "");
}

/**
 * Those of this branch, the last begun first. Rejects when the database can't tell. Within a transaction, pass its
 * handle.
 */
export async function listOrders(tx?: Statements): Promise<TableOrder[]> {
  if (!tx) await initDb();
  const on = tx ?? getDb();
  const [bills, sales] = await Promise.all([listSavedBills(on), listOpenSales(on)]);
  const closed = await listClosed(
    bills.map(({ salesNum = "" }) => salesNum),
    on,
  );
  const waiting = bills.filter(
    ({ salesNum = "", items }) => !closed.has(salesNum) && activeLines(items).length > 0,
  );
  const names = await findMemberNames(
    [...waiting, ...sales].map(({ memberId }) => memberId),
    on,
  );
  const billOf = (salesNum: string) => waiting.find((bill) => bill.salesNum === salesNum) ?? null;
  const isSold = new Set(sales.map(({ salesNum }) => salesNum));

  const orders = [
    ...waiting
      .filter(({ salesNum = "" }) => !isSold.has(salesNum))
      .map((bill) => ({
        table: bill.table?.trim() ?? "",
        salesNum: bill.salesNum ?? "",
        bill,
        isSale: false,
        isOwn: true,
        guest: guestLine(bill, names),
        items: activeLines(bill.items).length,
        total: owed(bill),
      })),
    ...sales.map(
      ({ salesNum, tableNo, customerName: customer, memberId, items, isOwn, ...sale }) => {
        const bill = billOf(salesNum ?? "");
        return {
          table: tableNo?.trim() ?? "",
          salesNum: salesNum ?? "",
          isSale: true,
          isOwn: bill !== null || isOwn === 1,
          items: bill ? activeLines(bill.items).length : items,
          bill,
          guest: guestLine({ customer, memberId }, names),
          total: bill ? owed(bill, sale) : sale.total - sale.paid,
        };
      },
    ),
  ];
  return orders.sort(byAge);
}

/**
 * By the number, since the time of a saved bill is new after each look at the list. What can't be opened comes last,
 * in the order in which it was read.
 */
function byAge(a: TableOrder, b: TableOrder): number {
  if (!a.bill || !b.bill) return Number(!a.bill) - Number(!b.bill);
  return compareNames(b.salesNum, a.salesNum);
}

export function ordersAt<T extends Placed>(orders: readonly T[], table: string): T[] {
  const number = canonTableNo(table);
  return orders.filter((order) => canonTableNo(order.table) === number);
}

/**
 * What those have to pay who sit at the table: first what stands there, then what stands at those that it is merged
 * with. The first one is what the table opens with.
 */
export function ordersOfGuests<T extends Placed>(
  orders: readonly T[],
  tables: readonly TableRow[],
  table: string,
): T[] {
  const own = ordersAt(orders, findTable(tables, table)?.number ?? table);
  const others = mergedWith(tables, table).flatMap(({ number }) => ordersAt(orders, number));
  return [...own, ...orders.filter((order) => others.includes(order) && !own.includes(order))];
}

/** What is still to be paid of a saved bill. */
export function owed(bill: SavedBillEntry, sale?: OpenSale): number {
  const { items: lines, voucher = null, ongkir = 0, mode, total } = bill;
  return stillOwed(sale, { lines, voucher, ongkir, mode: cashierMode(mode) }, total);
}

/**
 * A sale that comes to nothing has been emptied by a move. One that was only pulled has no time of a change here.
 */
async function listOpenSales(on: Statements): Promise<SaleRow[]> {
  const sales = await on.query<SaleRow>(
    `SELECT salesNum, tableNo, customerName, memberId, updatedAt IS NOT NULL AS isOwn, ${SOLD_FOR},
       (SELECT COUNT(*) FROM tr_salesmenu AS line WHERE line.salesNum = head.salesNum) AS items
     FROM tr_saleshead AS head
     WHERE ${IS_OPEN_SALE} AND grandTotal > 0 AND ${OF_BRANCH}
     ORDER BY salesDate DESC`,
    [getBranchId()],
  );
  return withSold(sales, on);
}

/** Which of the numbers are sales that need no more payment. */
async function listClosed(
  numbers: readonly string[],
  on: Statements,
): Promise<ReadonlySet<string>> {
  const rows = await on.query<{ salesNum: string }>(
    `SELECT salesNum FROM tr_saleshead
     WHERE NOT ${IS_OPEN_SALE} AND salesNum IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(numbers.filter(Boolean))],
  );
  return new Set(rows.map(({ salesNum }) => salesNum));
}
