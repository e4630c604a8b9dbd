import { initDb, withTransaction } from "../../base/db/database";
import { occupyTable } from "../tables/tableState";
import { takePieces } from "./cartPieces";
import { type Portion, readPortions, type Taking } from "./dishRows";
import { ordersAt } from "./freeTable";
import { tellNewTable, writeNewTable } from "./moveOrders";
import { moveSaved, NOTHING_THERE } from "./moveSaved";
import { moveSold } from "./moveSold";
import { listTableOrders, type TableOrder } from "./tableOrders";
import { refreshTillSettings } from "./tillSettings";

/**
 * Guests take some of their dishes to another table: to the earliest order there that is stored like theirs,
 * else to a new one. An order of which everything goes to a table without one changes its table instead.
 */

/** Rejects with a message for the user when something was not moved. */
export async function moveDishes(portions: readonly Portion[], to: string): Promise<void> {
  await Promise.all([initDb(), refreshTillSettings()]);
  // Those that may be refused come first.
  for (const isSale of [true, false]) {
    const own = portions.filter(({ order }) => order.isSale === isSale);
    if (own.length === 0) continue;
    await moveAlike(own, to, isSale);
    await occupyTable(to).catch(() => {});
  }
}

async function moveAlike(portions: readonly Portion[], to: string, isSale: boolean): Promise<void> {
  const orders = (await listTableOrders()).filter((order) => order.isSale === isSale);
  const takings = groupByOrder(portions, orders);
  // Before a number is drawn. Of sales, the move itself knows why.
  const isGone = !isSale && takings.some(({ order }) => !orders.includes(order));
  if (isGone) throw new Error(NOTHING_THERE);
  let joined = ordersAt(orders, to).at(-1);
  const whole = joined ? [] : await findWhole(takings, orders);
  if (whole.length > 0) {
    await withTransaction((tx) => writeNewTable(whole, to, tx));
    await tellNewTable(whole, to);
    joined = whole.at(-1);
  }
  const parts = takings.filter(({ order }) => !whole.includes(order));
  if (parts.length > 0) await (isSale ? moveSold : moveSaved)(parts, joined, to);
}

function groupByOrder(portions: readonly Portion[], orders: readonly TableOrder[]): Taking[] {
  const keyOf = ({ salesNum, bill }: TableOrder) => salesNum || bill?.id;
  const keys = new Set(portions.map(({ order }) => keyOf(order)));
  return [...keys].flatMap((key) => {
    const own = portions.filter(({ order }) => keyOf(order) === key);
    const order = orders.find((each) => keyOf(each) === key) ?? own[0]?.order;
    return order ? [{ order, portions: own }] : [];
  });
}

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
