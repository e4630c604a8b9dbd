/** Lists the dishes of a table, so that the cashier can choose which of them to move. */

import { getDb } from "../../base/db/database";
import { dishKey, findVoidedPieces, reduceToPieces, takePieces } from "../orders/cartPieces";
import { activeLines, type CartLines } from "../orders/lines";
import { findLinesOnCashierScreen } from "../orders/openBill";
import {
  loadTablesForMoves,
  type TablesForMoves,
  type TableWithOrders,
} from "../orders/openTables";
import type { TableOrder } from "../orders/tableOrders";
import { type CartLine, lineSubtotal } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";

/** Some pieces of one line of an order. */
export type LinePortion = {
  order: TableOrder;
  line: CartLine;
  /** The id of the line in the stored sale; empty if the dish isn't sold yet. */
  rowId: string;
};

export const isSold = ({ rowId }: LinePortion): boolean => rowId !== "";

/** The pieces that are moved from one order. */
export type OrderPortions = { order: TableOrder; portions: readonly LinePortion[] };

/**
 * A row of the list: all pieces of a dish with the same price, extras, note and discount. They can
 * be from several orders of the table.
 */
export type MovableDish = {
  id: string;
  /** One of the lines, from which the row takes its name and price. */
  line: CartLine;
  qty: number;
  portions: readonly LinePortion[];
};

/** A table with the dishes that can be moved off it. */
type TableWithDishes = TableWithOrders & { rows: readonly MovableDish[] };

/**
 * Loads the tables that have dishes to move, and all tables to which they can be moved. Rejects if
 * the database fails.
 */
export async function loadTablesWithDishes(): Promise<
  TablesForMoves & { open: TableWithDishes[] }
> {
  const { open, tables } = await loadTablesForMoves();
  const all = await Promise.all(
    open.map(async (table) => ({ ...table, rows: await loadDishRows(table) })),
  );
  return { open: all.filter(({ rows }) => rows.length > 0), tables };
}

export async function loadDishRows({
  orders,
}: Pick<TableWithOrders, "orders">): Promise<MovableDish[]> {
  const lines = await Promise.all([...orders].reverse().map(listMovablePieces));
  const rows = new Map<string, LinePortion[]>();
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
 * Lists the pieces of an order that can be moved: the lines of its stored sale that aren't voided,
 * and the dishes that aren't sold yet. If the order is open on the cashier screen, with the same
 * table, its unsaved changes count.
 */
export async function listMovablePieces(order: TableOrder): Promise<LinePortion[]> {
  const { salesNum, table, bill } = order;
  const sold = order.isSale ? await readSoldLines(salesNum, getDb()) : [];
  const items = bill ? (findLinesOnCashierScreen(salesNum, table) ?? bill.items) : [];
  const ordered = activeLines(items);
  const soldLines = sold.map(({ line }) => line);
  const added = takePieces(ordered, soldLines).left;
  let voidedPieces: CartLines = findVoidedPieces(soldLines, items);
  const remainingLines = sold.flatMap(({ rowId, line }) => {
    const { left, taken } = takePieces([line], voidedPieces);
    voidedPieces = takePieces(voidedPieces, taken).left;
    return left.map((rest) => ({ rowId, line: rest }));
  });
  return [...remainingLines, ...added.map((line) => ({ line, rowId: "" }))].map((each) => ({
    order,
    ...each,
  }));
}

/**
 * Chooses which `qty` pieces of a row to move. Pieces that aren't sold yet are chosen first, so
 * that a partly paid sale changes as little as possible.
 */
export function takePiecesOfRow({ portions }: MovableDish, qty: number): LinePortion[] {
  let left = qty;
  const unsold = portions.filter((portion) => !isSold(portion));
  return [...unsold, ...portions.filter(isSold)].flatMap((portion) => {
    const part = Math.min(left, portion.line.qty);
    left -= part;
    return part > 0 ? [{ ...portion, line: reduceToPieces(portion.line, part) }] : [];
  });
}

export function priceOfPieces(portions: readonly LinePortion[]): number {
  return portions.reduce((sum, { line }) => sum + lineSubtotal(line), 0);
}
