/** What guests have ordered at a table, as it is chosen from to move. */

import { getDb } from "../../base/db/database";
import { dishKey, findStruck, piecesOf, takePieces } from "../orders/cartPieces";
import { activeLines, type CartLines } from "../orders/lines";
import { findLinesInFront } from "../orders/openBill";
import { type Floor, loadOpenTables, type OpenTable } from "../orders/openTables";
import type { TableOrder } from "../orders/tableOrders";
import { type CartLine, lineSubtotal } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";

/** A line of an order, and how much of it. */
export type Portion = {
  order: TableOrder;
  line: CartLine;
  /** Of the line in its sale; empty for what nobody has sold yet. */
  rowId: string;
};

export const isSold = ({ rowId }: Portion): boolean => rowId !== "";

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
type DishTable = OpenTable & { rows: readonly DishRow[] };

/** Rejects when the database can't tell. */
export async function loadDishTables(): Promise<Floor & { open: DishTable[] }> {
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

/**
 * What can be moved of an order: the lines of its sale but for what was voided since, and what was ordered, as the cashier sees
 * it.
 */
export async function readPortions(order: TableOrder): Promise<Portion[]> {
  const { salesNum, table, bill } = order;
  const sold = order.isSale ? await readSoldLines(salesNum, getDb()) : [];
  const items = bill ? (findLinesInFront(salesNum, table) ?? bill.items) : [];
  const ordered = activeLines(items);
  const before = sold.map(({ line }) => line);
  const added = takePieces(ordered, before).left;
  let off: CartLines = findStruck(before, items);
  const kept = sold.flatMap(({ rowId, line }) => {
    const { left, taken } = takePieces([line], off);
    off = takePieces(off, taken).left;
    return left.map((rest) => ({ rowId, line: rest }));
  });
  return [...kept, ...added.map((line) => ({ line, rowId: "" }))].map((each) => ({
    order,
    ...each,
  }));
}

/** So many pieces of a row, as they stand in its orders. A sale that guests are paying is touched last. */
export function takeOfRow({ portions }: DishRow, qty: number): Portion[] {
  let left = qty;
  const unsold = portions.filter((portion) => !isSold(portion));
  return [...unsold, ...portions.filter(isSold)].flatMap((portion) => {
    const part = Math.min(left, portion.line.qty);
    left -= part;
    return part > 0 ? [{ ...portion, line: piecesOf(portion.line, part) }] : [];
  });
}

export function worthOfPortions(portions: readonly Portion[]): number {
  return portions.reduce((sum, { line }) => sum + lineSubtotal(line), 0);
}
