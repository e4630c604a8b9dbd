/**
 * Moves chosen dishes to another table. There they usually join an order that is stored like them,
 * as a saved bill or as a sale. If there is none, they become a new order. If all dishes of an
 * order are moved and there is no order to join, the order only changes its table. Dishes that were
 * added to a partly paid order aren't part of its sale, so they move like those of a saved bill.
 */

import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { takePieces } from "../orders/cartPieces";
import { saveUnsavedDishesAtTables } from "../orders/openTables";
import { listTableOrders, ordersAt, type TableOrder } from "../orders/tableOrders";
import {
  freeTablesInTransaction,
  freeTablesWithoutOrders,
  occupyIfOrdered,
} from "../orders/tableUse";
import { refreshTillSettings } from "../orders/tillSettings";
import { isSold, type LinePortion, listMovablePieces, type OrderPortions } from "./dishRows";
import { moveOrdersToTable } from "./moveOrders";
import { moveSavedDishes } from "./moveSavedDishes";
import { checkMoveOfSoldDishes, moveSoldDishes } from "./moveSoldDishes";

/**
 * Moves the chosen pieces to the table `to`. Pieces that are no longer on their order are left out.
 * If it rejects, some pieces may have been moved already.
 */
export async function moveDishes(portions: readonly LinePortion[], to: string): Promise<void> {
  await Promise.all([initDb(), refreshTillSettings()]);
  await saveUnsavedDishesAtTables([to, ...portions.map(({ order }) => order.table)]);
  const orders = await listTableOrders();
  const portionsByOrder = groupByOrder(portions, orders);
  const findOrderToJoin = (isSale: boolean) =>
    ordersAt(orders, to).findLast((order) => order.isSale === isSale);
  const wholeOrders = (await findWholeOrders(portionsByOrder, orders)).filter(
    ({ isSale }) => !findOrderToJoin(isSale),
  );
  const parts = portionsByOrder.filter(({ order }) => !wholeOrders.includes(order));
  const sold = filterPieces(parts, isSold);
  const unsold = filterPieces(parts, (portion) => !isSold(portion));

  // Refuses an impossible move before anything is moved.
  await checkMoveOfSoldDishes(sold, findOrderToJoin(true)?.salesNum ?? "", to);
  if (unsold.some(({ order }) => !orders.includes(order))) throw new Error(tr("mov_not_there"));
  if (wholeOrders.length > 0) {
    await withTransaction(async (tx) => {
      await moveOrdersToTable(wholeOrders, to, tx);
      await freeTablesInTransaction(tablesOf(wholeOrders), tx);
    });
  }
  const findTarget = (isSale: boolean) =>
    findOrderToJoin(isSale) ?? wholeOrders.findLast((order) => order.isSale === isSale);
  const formerTables = tablesOf(portionsByOrder.map(({ order }) => order));
  const freeFormerTables = async (tx: Statements) =>
    void (await freeTablesInTransaction(formerTables, tx));
  const [saved, sale] = [findTarget(false), findTarget(true)];
  // New dishes join a saved bill at the table. If there is none, new and sold dishes that move
  // together become one order: they join a partly paid order at the table, or else begin a new one.
  const joined = saved ?? (sold.length > 0 && sale?.bill ? sale : undefined);
  const added =
    unsold.length > 0 ? await moveSavedDishes(unsold, joined, to, freeFormerTables) : "";
  if (sold.length > 0)
    await moveSoldDishes(sold, sale?.salesNum ?? (saved ? "" : added), to, freeFormerTables);
  await occupyIfOrdered(to).catch(logAndReturn("occupy a table"));
  await freeTablesWithoutOrders(formerTables).catch(logAndReturn("free a table"));
}

const tablesOf = (orders: readonly TableOrder[]) => orders.map(({ table }) => table);

function filterPieces(
  portionsByOrder: readonly OrderPortions[],
  isWanted: (portion: LinePortion) => boolean,
): OrderPortions[] {
  return portionsByOrder
    .map(({ order, portions }) => ({ order, portions: portions.filter(isWanted) }))
    .filter(({ portions }) => portions.length > 0);
}

/**
 * Groups the chosen pieces by their order. If an order has been stored as a sale since the cashier
 * chose the dishes, it counts as missing, and the move is refused.
 */
function groupByOrder(
  portions: readonly LinePortion[],
  orders: readonly TableOrder[],
): OrderPortions[] {
  const keyOf = ({ isSale, salesNum, bill }: TableOrder) => `${isSale} ${salesNum || bill?.id}`;
  const keys = new Set(portions.map(({ order }) => keyOf(order)));
  return [...keys].flatMap((key) => {
    const own = portions.filter(({ order }) => keyOf(order) === key);
    const order = orders.find((each) => keyOf(each) === key) ?? own[0]?.order;
    return order ? [{ order, portions: own }] : [];
  });
}

/** Finds the orders of which all dishes are moved. */
async function findWholeOrders(
  portionsByOrder: readonly OrderPortions[],
  orders: readonly TableOrder[],
): Promise<TableOrder[]> {
  const wholeOrders: TableOrder[] = [];
  for (const { order, portions } of portionsByOrder) {
    if (!orders.includes(order)) continue;
    const lines = (await listMovablePieces(order)).map(({ line }) => line);
    const pieces = portions.map(({ line }) => line);
    if (takePieces(lines, pieces).left.length === 0) wholeOrders.push(order);
  }
  return wholeOrders;
}
