import { getDb } from "../../base/db/database";
import { type CartLine, lineSubtotal } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";
import { canonTableNo } from "../tables/floorPlan";
import { byNumber, listTables, type TableRow } from "../tables/tableRows";
import { isTaken, tableStateOf } from "../tables/tableStates";
import { dishKey, piecesOf } from "./cartPieces";
import { ordersAt } from "./freeTable";
import { activeLines } from "./lines";
import { listTableOrders, type TableOrder } from "./tableOrders";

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

export type Floor = { open: OpenTable[]; tables: TableRow[] };

/** Rejects when the database can't tell. */
export async function loadOpenTables(): Promise<Floor> {
  const [orders, tables] = await Promise.all([listTableOrders(), listTables()]);
  return { open: toOpenTables(orders, tables), tables };
}

export function toOpenTables(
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
        ...{ number, section, orders: own, total: sum(({ total }) => total) },
        guest: own.find(({ guest }) => guest !== "")?.guest ?? "",
        items: sum(({ items }) => items) || own.length,
      };
    })
    .sort(byNumber);
}

/** Nobody sits there, as far as this device knows. */
export function freeTables({ open, tables }: Floor): string[] {
  return tables
    .filter(({ status }) => !isTaken(tableStateOf(status)))
    .map(({ number }) => number)
    .filter((number) => !findByNumber(open, number));
}

/** By any way to write its number, also with a note in brackets behind it. */
export function findByNumber<T extends { number: string }>(
  tables: readonly T[],
  reference: string,
): T | undefined {
  const wanted = canonTableNo(reference.replace(/\s*\([^)]*\)\s*$/, ""));
  return tables.find(({ number }) => canonTableNo(number) === wanted);
}

/** A line of an order, and how much of it. */
export type Portion = {
  order: TableOrder;
  line: CartLine;
  /** Of the stored line, when the order is a sale. */
  rowId: string;
};

/** What goes of one order. */
export type Taking = { order: TableOrder; portions: readonly Portion[] };

/** Dishes that are served alike, from whichever order of their table. */
export type DishRow = {
  id: string;
  /** One of its lines. */
  line: CartLine;
  qty: number;
  portions: readonly Portion[];
};

/** A table with what can be moved off it, and the tables it can go to. */
export type DishTable = OpenTable & { rows: readonly DishRow[] };

/** Rejects when the database can't tell. */
export async function loadDishTables(): Promise<{ open: DishTable[]; tables: TableRow[] }> {
  const { open, tables } = await loadOpenTables();
  const all = await Promise.all(
    open.map(async (table) => ({ ...table, rows: await loadDishes(table) })),
  );
  return { open: all.filter(({ rows }) => rows.length > 0), tables };
}

export async function loadDishes({ orders }: Pick<OpenTable, "orders">): Promise<DishRow[]> {
  const lines = await Promise.all([...orders].reverse().map(readPortions));
  const rows = new Map<string, Portion[]>();
  for (const portion of lines.flat()) {
    const { discount = 0, name } = portion.line;
    const id = JSON.stringify([dishKey(portion.line), name, discount]);
    rows.set(id, [...(rows.get(id) ?? []), portion]);
  }
  return [...rows].flatMap(([id, portions]) => {
    const qty = portions.reduce((sum, { line }) => sum + line.qty, 0);
    return portions[0] ? [{ id, line: portions[0].line, qty, portions }] : [];
  });
}

/** What can be moved of an order. A sale has its own lines, whatever was saved with its bill. */
export async function readPortions(order: TableOrder): Promise<Portion[]> {
  if (order.isSale) {
    const sold = await readSoldLines(order.salesNum, getDb());
    return sold.map((line) => ({ order, ...line }));
  }
  return activeLines(order.bill?.items ?? []).map((line) => ({ order, line, rowId: "" }));
}

/** So many pieces of a row, as they stand in its orders. */
export function takeOfRow({ portions }: DishRow, qty: number): Portion[] {
  let left = qty;
  return portions.flatMap((portion) => {
    const part = Math.min(left, portion.line.qty);
    left -= part;
    return part > 0 ? [{ ...portion, line: piecesOf(portion.line, part) }] : [];
  });
}

export function worthOfPortions(portions: readonly Portion[]): number {
  return portions.reduce((sum, { line }) => sum + lineSubtotal(line), 0);
}
