import { moveSaleItems } from "../sales/moveItems";
import { withLines } from "./bill";
import { addPieces, takePieces } from "./cartPieces";
import type { Taking } from "./dishRows";
import { followSavedBill } from "./openBill";
import { type MovedLines, matchSavedBills } from "./soldBills";
import type { TableOrder } from "./tableOrders";

/** Dishes of orders of which a part is paid: one move for each. Rejects when one is refused. */
export async function moveSold(
  takings: readonly Taking[],
  joined: TableOrder | undefined,
  toTableNo: string,
): Promise<void> {
  let toSalesNum = joined?.salesNum ?? "";
  for (const { order, portions } of takings) {
    const { salesNum: fromSalesNum } = order;
    const moves = portions.map(({ rowId, line }) => ({ id: rowId, qty: line.qty }));
    let lines: MovedLines = { moved: [], paidOff: null };
    const sales = await moveSaleItems(
      { fromSalesNum, toSalesNum, toTableNo, moves },
      async (both, tx) => {
        lines = await matchSavedBills(both, tx);
      },
    );
    toSalesNum = sales.toSalesNum;
    const { moved, paidOff } = lines;
    followSavedBill(fromSalesNum, (bill) => {
      const { left } = takePieces(bill.lines, [...moved, ...(paidOff ?? [])]);
      return { ...withLines(bill, left), ...(paidOff && { salesNum: "" }) };
    });
    followSavedBill(toSalesNum, (bill) => ({ ...bill, lines: addPieces(bill.lines, moved) }));
  }
}
