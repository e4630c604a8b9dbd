import { ignoreFailure } from "../../base/failures";
import type { OpenBill } from "../orders/createOpenBill";
import { noteSavedBillGone } from "../orders/openBill";
import { findStored, listSavedBills, type SavedBillEntry } from "../orders/savedBills";
import { deleteSavedBill } from "../orders/storeBill";
import { findOpenSale } from "../sales/storedSales";
import { giveBackVoucher } from "../vouchers/voucherOperations";
import { forgetCollected, loadCollected } from "./collected";
import { voidUnpaidSale } from "./storedBill";

/**
 * Somebody has thrown the order away, with its sale where nobody has paid anything. Rejects when it is still there, as
 * one is that guests have begun to pay.
 */
export async function deleteOrder(order: SavedBillEntry): Promise<void> {
  const { id, salesNum = "" } = order;
  const owe = () => new Error(`${salesNum} is still owed`);
  if ((await findOpenSale(salesNum))?.sold) throw owe();
  // Before its sale is void, which would leave what was ordered since in front.
  noteSavedBillGone(salesNum);
  // The void takes the saved order along, or both stay.
  const isVoid = await voidUnpaidSale(salesNum);
  if (!isVoid && (await findOpenSale(salesNum))) throw owe();
  // The void has given back the voucher of an order that it took along.
  const left = isVoid ? (await listSavedBills()).find((bill) => bill.id === id) : order;
  await deleteSavedBill(order);
  void forgetCollected(salesNum);
  const voucher = left?.voucher;
  if (voucher) void giveBackVoucher(voucher.code);
}

/** An order that has a number, with what was stored of it. */
export async function findStoredOrder(salesNum: string): Promise<SavedBillEntry | undefined> {
  if (salesNum === "") return undefined;
  return (await listSavedBills()).find((bill) => bill.salesNum === salesNum);
}

/**
 * What nobody but the till has stored goes once the cashier leaves it without a dish, unless money was taken for it.
 * Gives the way to stop.
 */
export function dropWhenEmptied(open: OpenBill): () => void {
  return open.subscribeLeft((salesNum) => {
    void ignoreFailure("drop an emptied order", () => dropEmptied(salesNum));
  });
}

/** Rejects when the database can't tell. */
export async function dropEmptied(salesNum: string): Promise<void> {
  // Whatever is stored from now on has an id of its own.
  const stored = await findStored(salesNum);
  if (!stored?.isKeptByTill) return;
  const hasTaken = (await loadCollected(salesNum))?.tenders.length;
  if (hasTaken || (await findOpenSale(salesNum))) return;
  await deleteSavedBill(stored);
  if (stored.voucherCode) void giveBackVoucher(stored.voucherCode);
}
