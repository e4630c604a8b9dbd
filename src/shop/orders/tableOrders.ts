import { compareNames } from "../../base/compareNames";
import { BRANCH_CONDITION } from "../../base/db/branchRows";
import { getDb, initDb, type Statements } from "../../base/db/database";
import { OPEN_SALE_CONDITION } from "../../base/db/openSales";
import { getBranchId } from "../../session/binding";
import { findMemberNames, guestNameOf } from "../members/memberNames";
import { toCashierMode } from "../sales/saleNames";
import { OPEN_SALE_COLUMNS, type OpenSale, withPartlyPaidOrders } from "../sales/storedSales";
import { canonTableNo } from "../tables/tableNumbers";
import { findTable, listMergedTables, type TableRow } from "../tables/tableRows";
import { amountDueFor } from "./billTotals";
import { activeLines } from "./lines";
import { readPricedOrder } from "./order";
import { listSavedBills, type SavedBillEntry } from "./savedBills";

/** An unpaid order: a saved bill, a sale that isn't fully paid, or both under one number. */
export type TableOrder = {
  /** The table number as it was entered on the order. Empty if the order has no table. */
  table: string;
  /** The sales number. It is empty if the device couldn't issue one when the bill was saved. */
  salesNum: string;
  guest: string;
  /** How many lines the order has, without those that are voided on its bill. */
  items: number;
  /** The amount that the guests still have to pay. */
  total: number;
  /**
   * Whether the order is already stored as a sale, for example because guests have paid a part of
   * it.
   */
  isSale: boolean;
  /**
   * Whether this device has entered or changed the order. An order of another till may already be
   * paid there: this device learns that only from the next pull.
   */
  isOwn: boolean;
  /** The saved bill, which the cashier screen can open; null if there is only the sale. */
  bill: SavedBillEntry | null;
};

type WithTable = Pick<TableOrder, "table">;

type SaleRow = Record<"salesNum" | "tableNo" | "customerName" | "memberId", string | null> &
  OpenSale & { items: number; isOwn: number };

/** As `listOrders`, but without orders that have no table. */
export async function listTableOrders(tx?: Statements): Promise<TableOrder[]> {
  return (await listOrders(tx)).filter(({ table }) => table !== "");
}

/**
 * Loads this branch's unpaid orders, newest first. Those without a saved bill come last. Rejects if
 * the database fails. Inside a transaction, pass its handle as `tx`.
 */
export async function listOrders(tx?: Statements): Promise<TableOrder[]> {
  if (!tx) await initDb();
  const on = tx ?? getDb();
  const [bills, sales] = await Promise.all([listSavedBills(on), listOpenSales(on)]);
  const closedNumbers = await findClosedSales(
    bills.map(({ salesNum = "" }) => salesNum),
    on,
  );
  const unpaidBills = bills.filter(
    ({ salesNum = "", items }) => !closedNumbers.has(salesNum) && activeLines(items).length > 0,
  );
  const names = await findMemberNames(
    [...unpaidBills, ...sales].map(({ memberId }) => memberId),
    on,
  );
  const billOf = (salesNum: string) =>
    unpaidBills.find((bill) => bill.salesNum === salesNum) ?? null;
  const soldNumbers = new Set(sales.map(({ salesNum }) => salesNum));

  const orders = [
    ...unpaidBills
      .filter(({ salesNum = "" }) => !soldNumbers.has(salesNum))
      .map((bill) => ({
        table: bill.table?.trim() ?? "",
        salesNum: bill.salesNum ?? "",
        bill,
        isSale: false,
        isOwn: true,
        guest: guestNameOf(bill, names),
        items: activeLines(bill.items).length,
        total: amountDueOfSavedBill(bill),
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
          guest: guestNameOf({ customer, memberId }, names),
          total: bill ? amountDueOfSavedBill(bill, sale) : sale.total - sale.paid,
        };
      },
    ),
  ];
  return orders.sort(byAge);
}

/**
 * Sorts orders by their sales number, newest first. The time of a saved bill can't be used, because
 * it changes whenever the bill is saved again. Orders without a saved bill come last.
 */
function byAge(a: TableOrder, b: TableOrder): number {
  if (!a.bill || !b.bill) return Number(!a.bill) - Number(!b.bill);
  return compareNames(b.salesNum, a.salesNum);
}

export function ordersAt<T extends WithTable>(orders: readonly T[], table: string): T[] {
  const number = canonTableNo(table);
  return orders.filter((order) => canonTableNo(order.table) === number);
}

/**
 * The orders at a table, followed by the orders at tables that are merged with it. When staff open
 * the table, they see the first one that this device can open.
 */
export function ordersAtTableGroup<T extends WithTable>(
  orders: readonly T[],
  tables: readonly TableRow[],
  table: string,
): T[] {
  const own = ordersAt(orders, findTable(tables, table)?.number ?? table);
  const ordersOfGroup = listMergedTables(tables, table).flatMap(({ number }) =>
    ordersAt(orders, number),
  );
  return [
    ...own,
    ...orders.filter((order) => ordersOfGroup.includes(order) && !own.includes(order)),
  ];
}

/**
 * The amount that guests still have to pay for a saved bill. `sale`: the stored sale of the same
 * order, if there is one.
 */
export function amountDueOfSavedBill(bill: SavedBillEntry, sale?: OpenSale): number {
  const order = readPricedOrder({ ...bill, mode: toCashierMode(bill.mode) });
  return amountDueFor(sale, order, bill.total);
}

/**
 * Loads the sales that aren't fully paid. A sale with a total of 0 is left out: usually, all its
 * dishes were moved to another order. A sale without `updatedAt` comes from the backend, and wasn't
 * changed on this device.
 */
async function listOpenSales(on: Statements): Promise<SaleRow[]> {
  const sales = await on.all<SaleRow>(
    `SELECT salesNum, tableNo, customerName, memberId, updatedAt IS NOT NULL AS isOwn, ${OPEN_SALE_COLUMNS},
       (SELECT COUNT(*) FROM tr_salesmenu AS line WHERE line.salesNum = head.salesNum) AS items
     FROM tr_saleshead AS head
     WHERE ${OPEN_SALE_CONDITION} AND grandTotal > 0 AND ${BRANCH_CONDITION}
     ORDER BY salesDate DESC`,
    [getBranchId()],
  );
  return withPartlyPaidOrders(sales, on);
}

/** Finds out which of these sales numbers belong to sales that are fully paid or void. */
async function findClosedSales(
  numbers: readonly string[],
  on: Statements,
): Promise<ReadonlySet<string>> {
  const rows = await on.query<{ salesNum: string }>(
    `SELECT salesNum FROM tr_saleshead
     WHERE NOT ${OPEN_SALE_CONDITION} AND salesNum IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(numbers.filter(Boolean))],
  );
  return new Set(rows.map(({ salesNum }) => salesNum));
}
