import { initDb, withTransaction } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { canonTableNo } from "../tables/floorPlan";
import { loadKnownTables } from "../tables/knownTables";
import { byNumber, listTables, type TableRow } from "../tables/tableRows";
import { isTaken, type TableState } from "../tables/tableStates";
import { changeSavedBill, withItems } from "./changeBill";
import { stateAt } from "./floor";
import { getOpenBill, mayMakeWay } from "./openBill";
import { findSavedBill } from "./savedBills";
import { listTableOrders, ordersAt, type TableOrder } from "./tableOrders";

/** The tables from which something can be moved, and those that guests can move to. */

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

/**
 * What is moved is what the cashier sees: the dishes of a saved order that is in front are stored as they stand there, and nothing
 * that was taken off comes back on another bill. What else was changed may be a slip, and waits until somebody saves it. An order
 * without a dish stays as it was, since the next dish decides whose it is. Rejects with a message for the user.
 */
export async function storeAsSeen(): Promise<void> {
  const { salesNum = "", lines = [] } = getOpenBill() ?? {};
  if (salesNum === "" || mayMakeWay()) return;
  await initDb();
  await withTransaction(async (tx) => {
    const id = await findSavedBill(salesNum, tx);
    if (id) await changeSavedBill(id, (bill) => withItems(bill, lines), tx);
  }).catch(() => {
    throw new Error(tr("shift_db_error"));
  });
}

/** Rejects when the database can't tell. */
export async function loadOpenTables(): Promise<Floor> {
  await storeAsSeen();
  const [orders, tables] = await Promise.all([listTableOrders(), listTables()]);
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

/** Nobody sits there, as far as this device knows. Some of them are reserved. */
export function emptyTables({ tables }: Pick<Floor, "tables">): TargetTable[] {
  return tables.filter(({ state }) => !isTaken(state));
}

/** The one that is chosen while nobody has chosen any: whoever has reserved a table is to find it free. */
export function firstFree(tables: readonly TargetTable[]): string {
  return tables.find(({ state }) => state === "kosong")?.number ?? "";
}

/** By any way to write its number, also with a note in brackets behind it. */
export function findByNumber<T extends { number: string }>(
  tables: readonly T[],
  reference: string,
): T | undefined {
  const wanted = canonTableNo(reference.replace(/\s*\([^)]*\)\s*$/, ""));
  return tables.find(({ number }) => canonTableNo(number) === wanted);
}
