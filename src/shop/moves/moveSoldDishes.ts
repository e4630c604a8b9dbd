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
  takings: readonly OrderPortions[],
  toSalesNum: string,
  toTableNo: string,
): Promise<void> {
  for (const taking of takings) await checkSaleMove(toRequest(taking, toSalesNum, toTableNo));
}

function toRequest(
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
 * moves is refused. The dishes of the orders before it in `takings` then stay moved.
 */
export async function moveSoldDishes(
  takings: readonly OrderPortions[],
  joined: string,
  toTableNo: string,
  writeAlso: ExtraWrites,
): Promise<void> {
  let toSalesNum = joined;
  for (const taking of takings) {
    const { salesNum: fromSalesNum } = taking.order;
    const next = await planFollowUpOrder(fromSalesNum);
    let lines: RemovedLines = { gone: [], left: [], isVoid: false, next: null };
    const request = toRequest(taking, toSalesNum, toTableNo);
    const sales = await moveSaleItems(request, async (both, tx) => {
      if (next) lines = await updateBillsAfterMove(both, next, tx);
      await writeAlso(tx);
    });
    toSalesNum = sales.toSalesNum;
    const { gone, left } = lines;
    if (left.length === 0) await joinCollected(fromSalesNum, toSalesNum);
    removeFromOpenBill(fromSalesNum, lines);
    changeIfOpen(toSalesNum, (bill) => ({ ...bill, lines: addPieces(bill.lines, gone) }));
  }
}
