/**
 * Gives other screens access to the bill on the cashier screen. When that screen closes, an unpaid
 * bill is saved, so that it isn't lost if the user is signed out.
 */

import { canonTableNo } from "../tables/floorPlan";
import { type Bill, emptyBill } from "./bill";
import type { OpenBill, TakeBack } from "./createOpenBill";
import { activeLines, type CartLines } from "./lines";

let open: OpenBill | null = null;

/**
 * Makes this bill the open one, which the other functions of this file use. Call it when the
 * cashier screen opens, and call the returned function when it closes.
 */
export function holdOpenBill(bill: OpenBill): () => void {
  open = bill;
  return () => {
    if (open === bill) open = null;
    bill.close();
  };
}

/** null without an open cashier. */
export function getOpenBill(): Bill | null {
  return open?.get() ?? null;
}

/** Whether a new order may take the place of the open one: it has no dish, or stands among the saved ones as it is. */
export function mayMakeWay(): boolean {
  return !!open && (activeLines(open.get().lines).length === 0 || open.isStored());
}

/** Before a new order takes the place of the open one. Rejects when that couldn't be saved, and must stay. */
export async function makeWay(): Promise<void> {
  if (!mayMakeWay()) await open?.save();
}

/** Takes over what the change gives back. Without an open cashier nothing happens. */
export function changeOpenBill(change: (bill: Bill) => Bill): void {
  open?.change(change);
}

/** The open bill stands among the saved ones now, if these are its lines and its number. */
export function noteBillStored(lines: CartLines, salesNum: string | undefined): void {
  const bill = open?.get();
  if (bill?.lines === lines && bill.salesNum === (salesNum ?? "")) open?.noteStored(true);
}

/** The order with this number, if it is in front, is stored as it is now. Rejects when it couldn't be. */
export async function storeInFront(salesNum: string): Promise<void> {
  if (open?.get().salesNum === salesNum && !open.isStored()) await open.save(true);
}

/**
 * The lines of a saved order as the cashier has them now; null where it isn't in front. With another table there than it was saved
 * with, that may be a slip, or others are about to order.
 */
export function findLinesInFront(salesNum: string, table: string): CartLines | null {
  const front = getOpenBill();
  const isMeant = salesNum !== "" && front?.salesNum === salesNum;
  return isMeant && canonTableNo(front.table) === canonTableNo(table) ? front.lines : null;
}

/** For answers that take a while: gives the way to ask whether the same order is still being taken. */
export function holdOrder(): () => boolean {
  const order = open?.getOrder();
  return () => open?.getOrder() === order;
}

/**
 * The saved bill with this number has been changed elsewhere, and the open cashier goes along: what it has
 * moved to another table must not be charged here as well.
 */
export function followSavedBill(salesNum: string, change: (bill: Bill) => Bill): void {
  if (isInFront(salesNum)) open?.follow(change);
}

function isInFront(salesNum: string): boolean {
  const isMeant = () => salesNum !== "" && open?.get().salesNum === salesNum;
  if (isMeant()) open?.turnToOthers();
  return isMeant();
}

/**
 * Clears the cashier screen if it shows the bill with this number. Call it when a saved bill is
 * deleted. Otherwise the till would save the bill again.
 */
export function noteSavedBillGone(salesNum = ""): void {
  if (open && isInFront(salesNum)) open.load(emptyBill({ modes: [open.get().mode] }));
}

/**
 * Marks the open bill as being paid if it has this number. It then isn't saved when the cashier
 * screen closes. The returned function ends this. An empty number stands for a bill without one.
 */
export function releaseOpenBill(salesNum = ""): TakeBack {
  const isMeant = open?.get().salesNum === salesNum.trim();
  return (isMeant && open?.release()) || (() => {});
}
