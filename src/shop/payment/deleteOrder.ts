import { logIfItFails } from "../../base/failures";
import type { OpenBillStore } from "../orders/createOpenBillStore";
import { clearIfOpen } from "../orders/openBill";
import { findSavedBillFacts, listSavedBills, type SavedBillEntry } from "../orders/savedBills";
import { deleteSavedBill } from "../orders/storeBill";
import { findOpenSale } from "../sales/storedSales";
import { releaseVoucherOfOrder } from "../vouchers/voucherOperations";
import { deleteCollected, loadCollected } from "./collected";
import { voidUnpaidSale } from "./saleOfBill";

/**
 * Deletes a saved order, and voids its sale if nobody has paid anything. If the order is on the
 * cashier screen, that screen is cleared. Rejects if the order can't be deleted, for example
 * because a part of it is paid. Cash that was taken but isn't booked yet doesn't prevent the
 * deletion, so tell the cashier first to give it back (`cashToReturnText`).
 */
export async function deleteOrder(order: SavedBillEntry): Promise<void> {
  const { id, salesNum = "" } = order;
  const createUnpaidError = () => new Error(`${salesNum} is still owed`);
  if ((await findOpenSale(salesNum))?.sold) throw createUnpaidError();
  // Clears the cashier screen before the sale is voided. Otherwise dishes that the cashier has
  // added there, but not saved, would stay.
  clearIfOpen(salesNum);
  // The void also deletes the saved order. If it fails, the sale and the order both stay.
  const isVoid = await voidUnpaidSale(salesNum);
  if (!isVoid && (await findOpenSale(salesNum))) throw createUnpaidError();
  // If the void has deleted the order, it has also released the order's voucher.
  const remainingOrder = isVoid ? (await listSavedBills()).find((bill) => bill.id === id) : order;
  await deleteSavedBill(order);
  void deleteCollected(salesNum);
  const voucher = remainingOrder?.voucher;
  if (voucher) void releaseVoucherOfOrder(voucher.code);
}

/** The saved order with this number; undefined if there is none. */
export async function findSavedOrder(salesNum: string): Promise<SavedBillEntry | undefined> {
  if (salesNum === "") return undefined;
  return (await listSavedBills()).find((bill) => bill.salesNum === salesNum);
}

/**
 * From now on, deletes an order when the cashier leaves it without any dishes. Keeps it if the
 * cashier has saved it, if money was taken for it, or if it has an unpaid sale. Returns a function
 * that ends this.
 */
export function deleteOrdersLeftEmpty(open: OpenBillStore): () => void {
  return open.subscribeLeft((salesNum) => {
    void logIfItFails("delete an order without dishes", () => deleteEmptyOrder(salesNum));
  });
}

/**
 * Deletes the saved order with this number, if the till has saved it by itself, not the cashier.
 * Keeps it if money was taken for it or if it has an open sale. Call it only if the cashier has
 * removed all dishes: the saved order may still have them. Rejects if the database can't be read.
 */
export async function deleteEmptyOrder(salesNum: string): Promise<void> {
  // An order that is saved from now on gets a new id, so it isn't deleted by mistake.
  const stored = await findSavedBillFacts(salesNum);
  if (!stored?.isKeptByTill) return;
  const hasTenders = (await loadCollected(salesNum))?.tenders.length;
  if (hasTenders || (await findOpenSale(salesNum))) return;
  await deleteSavedBill(stored);
  if (stored.voucherCode) void releaseVoucherOfOrder(stored.voucherCode);
}
