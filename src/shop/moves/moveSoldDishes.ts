import {
  type RemovedLines,
  removeFromOpenBill,
  updateBillsAfterMove,
} from "../orders/billsOfSales";
import { addPieces } from "../orders/cartPieces";
import { planFollowUpOrder } from "../orders/followUpOrder";
import { changeIfOpen } from "../orders/openBill";
import { joinCollected } from "../payment/collected";
import type { ExtraWrites } from "../sales/saleWriter";
import type { OrderPortions } from "./dishRows";
import { checkSaleMove, type MoveRequest, moveSaleItems } from "./moveSaleItems";

/**
 * Checks whether the sold dishes can be moved. Rejects if one of the moves would be refused.
 * `toSalesNum`: the number of the order that gets them; empty if it doesn't have one yet.
 */
export async function checkMoveOfSoldDishes(
  portionsByOrder: readonly OrderPortions[],
  toSalesNum: string,
  toTableNo: string,
): Promise<void> {
  for (const portionsOfOrder of portionsByOrder)
    await checkSaleMove(toMoveRequest(portionsOfOrder, toSalesNum, toTableNo));
}

function toMoveRequest(
  { order, portions }: OrderPortions,
  toSalesNum: string,
  toTableNo: string,
): MoveRequest {
  const moves = portions.map(({ rowId, line }) => ({ id: rowId, qty: line.qty }));
  return { fromSalesNum: order.salesNum, toSalesNum, toTableNo, moves };
}

/**
 * Moves dishes of orders that are stored as sales, each order in a transaction of its own.
 * `joined`: the number of the order that gets them; empty for a new order. Rejects if one of the
 * moves is refused. The dishes of the orders before it in `portionsByOrder` then stay moved.
 */
export async function moveSoldDishes(
  portionsByOrder: readonly OrderPortions[],
  joined: string,
  toTableNo: string,
  writeAlso: ExtraWrites,
): Promise<void> {
  let toSalesNum = joined;
  for (const portionsOfOrder of portionsByOrder) {
    const { salesNum: fromSalesNum } = portionsOfOrder.order;
    const next = await planFollowUpOrder(fromSalesNum);
    let removedLines: RemovedLines = { removed: [], left: [], isVoid: false, next: null };
    const request = toMoveRequest(portionsOfOrder, toSalesNum, toTableNo);
    const result = await moveSaleItems(request, async (movedItems, tx) => {
      if (next) removedLines = await updateBillsAfterMove(movedItems, next, tx);
      await writeAlso(tx);
    });
    toSalesNum = result.toSalesNum;
    const { removed, left } = removedLines;
    if (left.length === 0) await joinCollected(fromSalesNum, toSalesNum);
    removeFromOpenBill(fromSalesNum, removedLines);
    changeIfOpen(toSalesNum, (bill) => ({ ...bill, lines: addPieces(bill.lines, removed) }));
  }
}
