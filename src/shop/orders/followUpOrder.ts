import { getDb, initDb, type Transaction } from "../../base/db/database";
import { OPEN_SALE_CONDITION } from "../../base/db/openSales";
import {
  type PartlyPaidOrder,
  readPartlyPaidOrder,
  readVoucherAndFees,
} from "../sales/partlyPaidOrder";
import { findOpenSale } from "../sales/storedSales";
import { releaseVoucherOfOrder } from "../vouchers/voucherOperations";
import { divideOrderAtFirstPayment } from "./billTotals";
import { changeSavedBill, withItems, withVoucherAndFees } from "./changeBill";
import { countDish } from "./lines";
import { changeIfOpen, clearIfOpen, getOpenBill, saveOpenBillIf } from "./openBill";
import { readPricedOrder } from "./order";
import { drawSalesNumOrSubstitute, findSavedBillId, listSavedBills } from "./savedBills";

/**
 * Plans what becomes of the guests' order when its stored sale ends. Example: guests pay for one of
 * two teas, then order rice. Once the second tea is paid, voided or moved away, the rice becomes
 * their next order. The plan also exists if they have ordered nothing more: there is no next order
 * then, and `salesNum` is empty.
 */
export type FollowUpOrder = {
  /** The number of the stored sale. */
  former: string;
  table: string;
  /** The number of the next order; empty if there is none. */
  salesNum: string;
  /**
   * The code of a voucher that is given back, because neither the ended sale nor a next order uses
   * it. Empty if there is none.
   */
  unused: string;
  sold: PartlyPaidOrder;
};

/**
 * Plans the guests' next order. Also saves the bill on the cashier screen, if it is this order.
 * Call it before the transaction that pays, voids or moves the dishes of a sale. Returns null if
 * there is no sale with this number that still has to be paid. Rejects if the database fails.
 * `isPaid`: true if the sale has been paid on another device.
 */
export async function planFollowUpOrder(
  salesNum: string,
  isPaid = false,
): Promise<FollowUpOrder | null> {
  const sale = await findOpenSale(salesNum);
  if (!sale) return null;
  // The next order is made from the saved bill, so the open bill is saved first. Otherwise dishes
  // that the cashier has removed would come back.
  await saveOpenBillIf(salesNum);
  const sold = sale.sold ?? (await readPartlyPaidOrder(salesNum, getDb()));
  // If nothing was paid yet, the voucher and the typed fees aren't used up. The next order gets
  // them.
  if (!sale.sold && !isPaid) sold.putOn = readVoucherAndFees({});
  const order = (await listSavedBills()).find((each) => each.salesNum === salesNum);
  const { lines = [], voucher } = order
    ? divideOrderAtFirstPayment(readPricedOrder(order), sold).added
    : {};
  const hasAdded = lines.length > 0;
  const unused = (!hasAdded && voucher?.code) || "";
  // The number is drawn here, because `writeFollowUpOrder` runs in a transaction, where that isn't
  // possible.
  const nextNum = hasAdded ? await drawSalesNumOrSubstitute() : "";
  return { former: salesNum, table: order?.table ?? "", salesNum: nextNum, unused, sold };
}

/** The numbers of the next orders since the app started, by the number of the sale that has ended. */
const nextNumbers = new Map<string, string>();

/**
 * Returns the number of the guests' next order after a sale has ended; undefined if they have none.
 * It isn't always the number that the payment has planned: the backend may report the sale as paid
 * before the payment is stored, and then the next order exists already.
 */
export const getNextOrderNum = (former: string) => nextNumbers.get(former);

/**
 * Stores the guests' next order if the sale is now fully paid, void or without dishes. If they have
 * ordered nothing since their first payment, the saved bill is deleted instead. Returns whether the
 * sale has ended in this way. Call it right after the change of the sale, in the same transaction.
 */
export async function writeFollowUpOrder(next: FollowUpOrder, tx: Transaction): Promise<boolean> {
  const { former, salesNum, sold } = next;
  const isOpen = await tx.queryFirst(
    `SELECT 1 FROM tr_saleshead WHERE salesNum = ?1 AND ${OPEN_SALE_CONDITION}
     AND EXISTS (SELECT 1 FROM tr_salesmenu WHERE salesNum = ?1 AND qty > 0)`,
    [former],
  );
  const id = isOpen ? null : await findSavedBillId(former, tx);
  if (id) {
    await changeSavedBill(
      id,
      (bill) => {
        const { lines, ...added } = divideOrderAtFirstPayment(readPricedOrder(bill), sold).added;
        if (lines.length === 0) return null;
        tx.afterCommit(() => nextNumbers.set(former, salesNum));
        // `isKeptByTill`: no cashier has saved this order. So it is deleted if all its dishes are
        // removed.
        const nextBill = { ...bill, salesNum, isKeptByTill: true };
        return withItems(withVoucherAndFees(nextBill, readVoucherAndFees(added)), lines);
      },
      tx,
    );
  }
  return !isOpen;
}

/**
 * If the former order is open on the cashier screen, shows the guests' next order there, or clears
 * the screen if they have none. Also releases the voucher in `unused`. Call it after the
 * transaction in which `writeFollowUpOrder` has stored the next order.
 */
export function showFollowUpOrder({ former, salesNum, unused, sold }: FollowUpOrder): void {
  const openBill = getOpenBill();
  const added =
    openBill?.salesNum === former ? divideOrderAtFirstPayment(openBill, sold).added : null;
  if (added && added.lines.length > 0) {
    changeIfOpen(former, (bill) => ({ ...divideOrderAtFirstPayment(bill, sold).added, salesNum }));
  } else {
    // Removes the voucher first. Otherwise it would be given back a second time when the bill is
    // cleared.
    changeIfOpen(former, (bill) => ({ ...bill, voucher: null }));
    clearIfOpen(former);
    if (unused) void releaseVoucherOfOrder(unused);
  }
}

/**
 * How many pieces of a dish the order's partly paid sale has; 0 if nothing is paid yet. Their note
 * can't be changed any more, because the kitchen wouldn't get the change.
 */
export async function countSoldPieces(salesNum: string, id: string): Promise<number> {
  await initDb();
  return countDish((await findOpenSale(salesNum))?.sold?.lines ?? [], id);
}
