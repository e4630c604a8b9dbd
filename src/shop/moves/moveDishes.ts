/**
 * Moves chosen dishes to another table. There they join the earliest order that is stored like
 * them, as a saved bill or as a partly paid sale. If there is none, they become a new order. If all
 * dishes of an order are moved and there is no order to join, the order only changes its table.
 * Dishes that were added to a partly paid order aren't part of its sale, so they move like those of
 * a saved bill.
 */

import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { takePieces } from "../orders/cartPieces";
import { saveDishesAt } from "../orders/openTables";
import { listTableOrders, ordersAt, type TableOrder } from "../orders/tableOrders";
import { freeTables, takeTable, writeFreed } from "../orders/tableUse";
import { refreshTillSettings } from "../orders/tillSettings";
import { isSold, type Portion, readPortions, type Taking } from "./dishRows";
import { writeNewTable } from "./moveOrders";
import { moveSaved } from "./moveSaved";
import { checkSold, moveSold } from "./moveSold";

/**
 * Moves the chosen pieces to the table `to`. Rejects with a message for the user if some weren't
 * moved.
 */
export async function moveDishes(portions: readonly Portion[], to: string): Promise<void> {
  await Promise.all([initDb(), refreshTillSettings()]);
  await saveDishesAt([to, ...portions.map(({ order }) => order.table)]);
  const orders = await listTableOrders();
  const takings = groupByOrder(portions, orders);
  const joinedOf = (isSale: boolean) =>
    ordersAt(orders, to).findLast((order) => order.isSale === isSale);
  const whole = (await findWhole(takings, orders)).filter(({ isSale }) => !joinedOf(isSale));
  const parts = takings.filter(({ order }) => !whole.includes(order));
  const sold = pick(parts, isSold);
  const unsold = pick(parts, (portion) => !isSold(portion));

  // Everything that can refuse the move is checked before the first change.
  await checkSold(sold, joinedOf(true)?.salesNum ?? "", to);
  if (unsold.some(({ order }) => !orders.includes(order))) throw new Error(tr("mov_not_there"));
  if (whole.length > 0) {
    const tell = await withTransaction(async (tx) => {
      const told = await writeNewTable(whole, to, tx);
      await writeFreed(tablesOf(whole), tx);
      return told;
    });
    tell();
  }
  const targetOf = (isSale: boolean) =>
    joinedOf(isSale) ?? whole.findLast((order) => order.isSale === isSale);
  const left = tablesOf(takings.map(({ order }) => order));
  const writeLeft = async (tx: Statements) => void (await writeFreed(left, tx));
  const [saved, sale] = [targetOf(false), targetOf(true)];
  // New and sold dishes that move together become one order. The new ones join a partly paid order
  // at the table. If there is none, the sold ones join the order that begins with the new ones.
  const joined = saved ?? (sold.length > 0 && sale?.bill ? sale : undefined);
  const added = unsold.length > 0 ? await moveSaved(unsold, joined, to, writeLeft) : "";
  if (sold.length > 0) await moveSold(sold, sale?.salesNum ?? (saved ? "" : added), to, writeLeft);
  await takeTable(to).catch(noteFailure("take a table"));
  await freeTables(left).catch(noteFailure("free a table"));
}

const tablesOf = (orders: readonly TableOrder[]) => orders.map(({ table }) => table);

function pick(takings: readonly Taking[], isWanted: (portion: Portion) => boolean): Taking[] {
  return takings
    .map(({ order, portions }) => ({ order, portions: portions.filter(isWanted) }))
    .filter(({ portions }) => portions.length > 0);
}

/**
 * Groups the chosen pieces by their order. If an order was partly paid since it was chosen from, it
 * counts as missing, and the move is refused.
 */
function groupByOrder(portions: readonly Portion[], orders: readonly TableOrder[]): Taking[] {
  const keyOf = ({ isSale, salesNum, bill }: TableOrder) => `${isSale} ${salesNum || bill?.id}`;
  const keys = new Set(portions.map(({ order }) => keyOf(order)));
  return [...keys].flatMap((key) => {
    const own = portions.filter(({ order }) => keyOf(order) === key);
    const order = orders.find((each) => keyOf(each) === key) ?? own[0]?.order;
    return order ? [{ order, portions: own }] : [];
  });
}

/** Finds the orders of which all dishes are moved. */
async function findWhole(
  takings: readonly Taking[],
  orders: readonly TableOrder[],
): Promise<TableOrder[]> {
  const whole: TableOrder[] = [];
  for (const { order, portions } of takings) {
    if (!orders.includes(order)) continue;
    const lines = (await readPortions(order)).map(({ line }) => line);
    const pieces = portions.map(({ line }) => line);
    if (takePieces(lines, pieces).left.length === 0) whole.push(order);
  }
  return whole;
}
