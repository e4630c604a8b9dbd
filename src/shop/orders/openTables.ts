/** The tables from which something can be moved, and those that guests can move to. */

import { initDb, withTransaction } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { findOpenSale } from "../sales/storedSales";
import { canonTableNo } from "../tables/floorPlan";
import { loadKnownTables } from "../tables/knownTables";
import { byNumber, listTables, type TableRow } from "../tables/tableRows";
import { isTaken, type TableState } from "../tables/tableStates";
import { changeSavedBill, withItems } from "./changeBill";
import { stateAt } from "./floor";
import { activeLines } from "./lines";
import { getOpenBill, mayMakeWay } from "./openBill";
import { draftToSaved, findStored } from "./savedBills";
import { listTableOrders, ordersAt, owed, type TableOrder } from "./tableOrders";

export type OpenTable = {
  /** As the merchant writes it. */
  number: string;
  /** The part of the house, in the merchant's words. */
  section: string;
  guest: string;
  /** How many lines its orders have. */
  items: number;
  total: number;
  orders: readonly TableOrder[];
};

/** Where guests or dishes can go, with the state that the map shows. */
export type TargetTable = { number: string; state: TableState };

/** One at which guests can be seated. */
export type SeatTable = TargetTable & Pick<TableRow, "section">;

export type Floor = { open: OpenTable[]; tables: TargetTable[] };

/** The bill on the cashier screen if it has dishes and unsaved changes; else null. */
const findUnsaved = () => (mayMakeWay() ? null : getOpenBill());

/**
 * Saves the dishes of the order on the cashier screen if that order stands at one of the tables. Call it before guests or
 * dishes move from or to them: a dish that the cashier has removed must not come back on another bill. The table and mode
 * on the screen aren't saved, since they may have been chosen by mistake. Rejects with a message for the user.
 */
export async function saveDishesAt(tables: readonly string[]): Promise<void> {
  const { salesNum = "", lines = [] } = findUnsaved() ?? {};
  if (salesNum === "") return;
  await initDb();
  await withTransaction(async (tx) => {
    const stored = await findStored(salesNum, tx);
    if (!stored || !tables.some((table) => ordersAt([stored], table).length > 0)) return;
    await changeSavedBill(stored.id, (bill) => withItems(bill, lines), tx);
  }).catch(() => {
    throw new Error(tr("shift_db_error"));
  });
}

/** The order as `saveDishesAt` would save it. */
async function withUnsavedDishes(order: TableOrder): Promise<TableOrder> {
  const { salesNum, bill } = order;
  const unsaved = findUnsaved();
  if (!bill || salesNum === "" || unsaved?.salesNum !== salesNum) return order;
  const sale = await findOpenSale(salesNum);
  const seen = draftToSaved(bill.id, { ...bill, items: unsaved.lines }, null, new Map(), sale);
  return { ...order, bill: seen, items: activeLines(seen.items).length, total: owed(seen, sale) };
}

/** With the dishes and sums that a move would take along. Saves nothing. Rejects when the database can't tell. */
export async function loadOpenTables(): Promise<Floor> {
  const [stored, tables] = await Promise.all([listTableOrders(), listTables()]);
  const orders = await Promise.all(stored.map(withUnsavedDishes));
  return {
    open: toOpenTables(orders, tables),
    tables: tables.map(({ number, status }) => ({
      number,
      state: stateAt(status, ordersAt(orders, number)),
    })),
  };
}

/** Also on a device that knows no tables of the merchant's. Never fails. */
export async function loadSeatTables(): Promise<SeatTable[]> {
  const [tables, orders] = await Promise.all([
    loadKnownTables(),
    listTableOrders().catch(() => []),
  ]);
  return tables.map(({ number, section, status }) => ({
    number,
    section,
    state: stateAt(status, ordersAt(orders, number)),
  }));
}

function toOpenTables(
  orders: readonly TableOrder[],
  tables: readonly Pick<TableRow, "number" | "section">[],
): OpenTable[] {
  const ordered = new Map(orders.map(({ table }) => [canonTableNo(table), table]));
  return [...ordered.values()]
    .map((written) => {
      const { number, section } = findByNumber(tables, written) ?? { number: written, section: "" };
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
export function emptyTables({ tables }: Pick<Floor, "tables">): TargetTable[] {
  return tables.filter(({ state }) => !isTaken(state));
}

/** The number of the first table that is neither taken nor reserved. Empty if there is none. */
export function firstFree(tables: readonly TargetTable[]): string {
  return tables.find(({ state }) => state === "kosong")?.number ?? "";
}

/** Finds a table by its number. "A3", "a-03" and "A-03 (4 seats)" all find the same table. */
export function findByNumber<T extends { number: string }>(
  tables: readonly T[],
  reference: string,
): T | undefined {
  const wanted = canonTableNo(reference.replace(/\s*\([^)]*\)\s*$/, ""));
  return tables.find(({ number }) => canonTableNo(number) === wanted);
}
