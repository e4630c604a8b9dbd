import { withTransaction } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { replaceLines } from "../orders/bill";
import { addPieces, takePieces } from "../orders/cartPieces";
import { changeSavedBill, createBillForSameGuests, withItems } from "../orders/changeBill";
import { activeLines, type CartLines } from "../orders/lines";
import { changeIfOpen } from "../orders/openBill";
import { drawSalesNum, insertBill, type SavedBill } from "../orders/savedBills";
import type { TableOrder } from "../orders/tableOrders";
import { joinCollected } from "../payment/collected";
import type { ExtraWrites } from "../sales/saleWriter";
import { readSoldLines } from "../sales/storedOrder";
import { releaseVoucherOfOrder } from "../vouchers/voucherOperations";
import type { OrderPortions } from "./dishRows";

/**
 * Moves dishes of saved bills to another table, in one transaction. `joined`: the order there that
 * gets them; undefined for a new order. Returns that order's number. If the move fails, rejects
 * with a message for the user, and nothing is moved.
 */
export async function moveSavedDishes(
  portionsByOrder: readonly OrderPortions[],
  joined: TableOrder | undefined,
  table: string,
  writeAlso: ExtraWrites = async () => {},
): Promise<string> {
  // The number is drawn here, because that isn't possible inside the transaction.
  const salesNum = joined ? joined.salesNum : await drawSalesNum();
  const removedByOrder: { salesNum: string; lines: CartLines }[] = [];
  const deletedBills: { from: string; code: string | undefined }[] = [];
  await withTransaction(async (tx) => {
    const bills: SavedBill[] = [];
    for (const { order, portions } of portionsByOrder) {
      const pieces = portions.map(({ line }) => line);
      const sold = order.isSale ? await readSoldLines(order.salesNum, tx) : [];
      const removePieces = (bill: SavedBill) => {
        const { left, taken: lines } = takePieces(bill.items, pieces);
        removedByOrder.push({ salesNum: order.salesNum, lines });
        bills.push(bill);
        // A partly paid order keeps its saved bill, because the rest of the sale can't be paid
        // without it. Any other order is deleted if only voided lines are left.
        const isBillKept = (order.isSale ? left : activeLines(left)).length > 0;
        const rest = isBillKept ? left : sold.map(({ line }) => line);
        if (rest.length > 0) return withItems(bill, rest);
        deletedBills.push({ from: order.salesNum, code: bill.voucher?.code });
        return null;
      };
      await changeSavedBill(order.bill?.id ?? "", removePieces, tx);
    }
    const moved = removedByOrder.flatMap(({ lines }) => lines);
    const [first] = bills;
    if (!first || moved.length === 0) return;
    const addMovedDishes = (bill: SavedBill) => withItems(bill, addPieces(bill.items, moved));
    // The till may delete a bill that it has saved by itself (`isKeptByTill`). This one now has
    // dishes of other guests, so it must stay.
    const addToStoredBill = ({ isKeptByTill, ...bill }: SavedBill) => addMovedDishes(bill);
    if (joined?.bill) await changeSavedBill(joined.bill.id, addToStoredBill, tx);
    else await insertBill(addMovedDishes(createBillForSameGuests(first, salesNum, table)), tx);
    await writeAlso(tx);
  }).catch(() => {
    throw new Error(tr("shift_db_error"));
  });
  const moved = removedByOrder.flatMap(({ lines }) => lines);
  if (moved.length === 0) throw new Error(tr("mov_not_there"));

  for (const { from, code } of deletedBills) {
    if (!code) continue;
    void releaseVoucherOfOrder(code);
    // Otherwise the next guests would get this voucher.
    changeIfOpen(from, (bill) => (bill.voucher?.code === code ? { ...bill, voucher: null } : bill));
  }
  for (const { salesNum: from, lines } of removedByOrder) {
    changeIfOpen(from, (bill) => replaceLines(bill, takePieces(bill.lines, lines).left));
  }
  changeIfOpen(salesNum, (bill) => ({ ...bill, lines: addPieces(bill.lines, moved) }));
  for (const { from } of deletedBills) await joinCollected(from, salesNum);
  return salesNum;
}
