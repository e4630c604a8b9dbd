/**
 * Lists the tables from which guests or dishes can be moved, and those to which they can be moved.
 */

import { initDb, withTransaction } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { findOpenSale } from "../sales/storedSales";
import { loadKnownTables } from "../tables/knownTables";
import { canonTableNo, isSameTable } from "../tables/tableNumbers";
import { byNumber, listTables, type TableRow } from "../tables/tableRows";
import { hasSeatedGuests, type TableState } from "../tables/tableStates";
import { changeSavedBill, withItems } from "./changeBill";
import { tableStateWithOrders } from "./floor";
import { activeLines } from "./lines";
import { canReplaceOpenBill, getOpenBill } from "./openBill";
import { draftToSaved, findSavedBillFacts } from "./savedBills";
import { amountDueOfSavedBill, listTableOrders, ordersAt, type TableOrder } from "./tableOrders";

export type TableWithOrders = {
  /** The table number as the merchant writes it, such as "A-03". */
  number: string;
  /** The merchant's name for the part of the restaurant where the table is. */
  section: string;
  guest: string;
  /** How many lines its orders have. If none of them has lines, this is the number of orders. */
  items: number;
  total: number;
  orders: readonly TableOrder[];
};

/** A table to which guests or dishes can be moved, with the state that the map shows. */
export type TargetTable = { number: string; state: TableState };

/** A table with its state and area, for the screen that seats guests. */
export type SeatTable = TargetTable & Pick<TableRow, "section">;

export type TablesForMoves = { open: TableWithOrders[]; tables: TargetTable[] };

/** The bill on the cashier screen if it has dishes and unsaved changes; else null. */
const findUnsavedBill = () => (canReplaceOpenBill() ? null : getOpenBill());

/**
 * Saves the dishes of the open bill if its saved order is at one of these tables. Does nothing if
 * the open bill has no dishes. Call it before guests or dishes are moved from or to these tables:
 * otherwise a dish that the cashier has removed would come back on another bill. The table and
 * sales mode on the screen aren't saved, because the cashier may have chosen them by mistake.
 * Rejects with a message for the user.
 */
export async function saveUnsavedDishesAtTables(tables: readonly string[]): Promise<void> {
  const { salesNum = "", lines = [] } = findUnsavedBill() ?? {};
  if (salesNum === "") return;
  await initDb();
  await withTransaction(async (tx) => {
    const stored = await findSavedBillFacts(salesNum, tx);
    if (!stored || !tables.some((table) => ordersAt([stored], table).length > 0)) return;
    await changeSavedBill(stored.id, (bill) => withItems(bill, lines), tx);
  }).catch(() => {
    throw new Error(tr("shift_db_error"));
  });
}

/**
 * If the order is open on the cashier screen, returns it as `saveUnsavedDishesAtTables` would save
 * it. Any other order is returned unchanged.
 */
async function withUnsavedDishes(order: TableOrder): Promise<TableOrder> {
  const { salesNum, bill } = order;
  const unsaved = findUnsavedBill();
  if (!bill || salesNum === "" || unsaved?.salesNum !== salesNum) return order;
  const sale = await findOpenSale(salesNum);
  const shownBill = draftToSaved(bill.id, { ...bill, items: unsaved.lines }, null, new Map(), sale);
  return {
    ...order,
    bill: shownBill,
    items: activeLines(shownBill.items).length,
    total: amountDueOfSavedBill(shownBill, sale),
  };
}

/**
 * Loads all tables, and those with unpaid orders. If a saved order is open on the cashier screen,
 * its unsaved dishes count, because a move would take them along. Nothing is saved. Rejects if the
 * database fails.
 */
export async function loadTablesForMoves(): Promise<TablesForMoves> {
  const [stored, tables] = await Promise.all([listTableOrders(), listTables()]);
  const orders = await Promise.all(stored.map(withUnsavedDishes));
  return {
    open: toTablesWithOrders(orders, tables),
    tables: tables.map(({ number, status }) => ({
      number,
      state: tableStateWithOrders(status, ordersAt(orders, number)),
    })),
  };
}

/**
 * Loads the merchant's tables with their state. If this device has none, returns the built-in ones.
 * Never rejects.
 */
export async function loadDineInTables(): Promise<SeatTable[]> {
  const [tables, orders] = await Promise.all([
    loadKnownTables(),
    listTableOrders().catch(() => []),
  ]);
  return tables.map(({ number, section, status }) => ({
    number,
    section,
    state: tableStateWithOrders(status, ordersAt(orders, number)),
  }));
}

function toTablesWithOrders(
  orders: readonly TableOrder[],
  tables: readonly Pick<TableRow, "number" | "section">[],
): TableWithOrders[] {
  const tableNumbers = new Map(orders.map(({ table }) => [canonTableNo(table), table]));
  return [...tableNumbers.values()]
    .map((tableNo) => {
      const { number, section } = findTableByNumber(tables, tableNo) ?? {
        number: tableNo,
        section: "",
      };
      const own = ordersAt(orders, number);
      const sum = (of: (order: TableOrder) => number) =>
        own.reduce((all, order) => all + of(order), 0);
      return {
        number,
        section,
        orders: own,
        total: sum(({ total }) => total),
        guest: own.find(({ guest }) => guest !== "")?.guest ?? "",
        items: sum(({ items }) => items) || own.length,
      };
    })
    .sort(byNumber);
}

/** The tables where nobody sits, reserved ones included. */
export function listEmptyTables({ tables }: Pick<TablesForMoves, "tables">): TargetTable[] {
  return tables.filter(({ state }) => !hasSeatedGuests(state));
}

/** The number of the first table that is neither occupied nor reserved. Empty if there is none. */
export function findFreeTableNo(tables: readonly TargetTable[]): string {
  return tables.find(({ state }) => state === "kosong")?.number ?? "";
}

/** Finds a table by its number. "A3" and "a-03" both find table A-03. */
export function findTableByNumber<T extends { number: string }>(
  tables: readonly T[],
  reference: string,
): T | undefined {
  return tables.find(({ number }) => isSameTable(number, reference));
}
