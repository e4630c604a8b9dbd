/**
 * Gives other screens access to the bill on the cashier screen. When that screen closes, unsaved
 * dishes are saved, unless the bill is being paid. So they aren't lost if the user is signed out.
 */

import { isSameTable } from "../tables/tableNumbers";
import { type Bill, createEmptyBill } from "./bill";
import type { EndPaying, OpenBillStore } from "./createOpenBillStore";
import { activeLines, type CartLines } from "./lines";

let billStore: OpenBillStore | null = null;

/**
 * Makes this bill the open one, which the other functions of this file use. Call it when the
 * cashier screen opens, and call the returned function when it closes.
 */
export function setOpenBill(bill: OpenBillStore): () => void {
  billStore = bill;
  return () => {
    if (billStore === bill) billStore = null;
    bill.close();
  };
}

/** The bill on the cashier screen; null while that screen is closed. */
export function getOpenBill(): Bill | null {
  return billStore?.get() ?? null;
}

/**
 * Whether a new order can replace the open bill without a loss: the open bill has no dishes, or is
 * saved. False while the cashier screen is closed.
 */
export function canReplaceOpenBill(): boolean {
  return !!billStore && (activeLines(billStore.get().lines).length === 0 || billStore.isStored());
}

/**
 * Saves the open bill if it has dishes and unsaved changes. Call it before a new order replaces
 * that bill. If this rejects, the bill isn't saved and must stay on the screen.
 */
export async function saveBeforeReplacing(): Promise<void> {
  if (!canReplaceOpenBill()) await billStore?.save();
}

/** Changes the bill on the cashier screen. Does nothing while that screen is closed. */
export function changeOpenBill(change: (bill: Bill) => Bill): void {
  billStore?.change(change);
}

/**
 * Marks the open bill as saved. Does nothing if the bill has other lines or another number by now.
 */
export function markBillSaved(lines: CartLines, salesNum: string | undefined): void {
  const bill = billStore?.get();
  if (bill?.lines === lines && bill.salesNum === (salesNum ?? "")) billStore?.noteStored(true);
}

/** Saves the open bill if it has this number and unsaved changes. Rejects if that fails. */
export async function saveOpenBillIf(salesNum: string): Promise<void> {
  if (billStore?.get().salesNum === salesNum && !billStore.isStored()) await billStore.save(true);
}

/**
 * The lines that the cashier screen shows for a saved order, with unsaved changes. null if the
 * order isn't open there. Also null if the screen has another table than the saved order: the
 * cashier may have chosen it by mistake, or for the next guests.
 */
export function findLinesOnCashierScreen(salesNum: string, table: string): CartLines | null {
  const shownBill = getOpenBill();
  const isSameOrder = salesNum !== "" && shownBill?.salesNum === salesNum;
  return isSameOrder && isSameTable(shownBill.table, table) ? shownBill.lines : null;
}

/**
 * Returns a function that returns false once another bill was opened on the cashier screen, or that
 * screen was closed. Use it for slow requests: the cashier may open another order before the answer
 * arrives. It doesn't notice a new order that begins after the cashier has removed all dishes.
 */
export function createStillOpenCheck(): () => boolean {
  const loadId = billStore?.getOrder();
  return () => billStore?.getOrder() === loadId;
}

/**
 * Repeats a change of the saved bill on the cashier screen, if that bill is open there. Without
 * this, guests would, for example, be charged twice for dishes that were moved to another bill.
 */
export function changeIfOpen(salesNum: string, change: (bill: Bill) => Bill): void {
  if (isOpenBill(salesNum)) billStore?.follow(change);
}

function isOpenBill(salesNum: string): boolean {
  const isSameOrder = () => salesNum !== "" && billStore?.get().salesNum === salesNum;
  if (isSameOrder()) billStore?.beginOrderIfForOthers();
  return isSameOrder();
}

/**
 * Clears the cashier screen if it shows the bill with this number. Call it when a saved bill is
 * deleted. Otherwise the till would save the bill again.
 */
export function clearIfOpen(salesNum = ""): void {
  if (billStore && isOpenBill(salesNum))
    billStore.load(createEmptyBill({ modes: [billStore.get().mode] }));
}

/**
 * Marks the open bill as being paid if it has this number. It then isn't saved when the cashier
 * screen closes. The returned function ends this. An empty number stands for a bill without one.
 */
export function markOpenBillPaying(salesNum = ""): EndPaying {
  const isSameOrder = billStore?.get().salesNum === salesNum.trim();
  return (isSameOrder && billStore?.release()) || (() => {});
}
