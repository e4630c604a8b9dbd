/**
 * Keeps saved bills up to date with their sales. The rest of a partly paid sale is paid through its
 * saved bill. So if dishes are voided in a sale, or move from one sale to another, the saved bills
 * are changed in the same way.
 */

import type { Statements, Transaction } from "../../base/db/database";
import { readCount, readText } from "../../base/reading";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { readGuestsAndCharges } from "../sales/guestsAndCharges";
import { toCashierMode } from "../sales/saleNames";
import { readSoldLines } from "../sales/storedOrder";
import { replaceLines } from "./bill";
import { billTitle } from "./billParams";
import { findVoidedPieces, removeVoidedPieces, takePieces } from "./cartPieces";
import { changeSavedBill, withItems, withTable } from "./changeBill";
import { type FollowUpOrder, showFollowUpOrder, writeFollowUpOrder } from "./followUpOrder";
import { activeLines, type CartLines } from "./lines";
import { changeIfOpen } from "./openBill";
import { toOrderFields } from "./order";
import { findSavedBillId, insertBill, type SavedBill } from "./savedBills";

export type MovedItems = {
  fromSalesNum: string;
  toSalesNum: string;
  /** The ids of the moved lines in `tr_salesmenu`, as lines of the sale `toSalesNum`. */
  movedIds: string[];
};

/**
 * Lines that were removed from a sale, because they were voided or moved. The sale wasn't fully
 * paid before.
 */
export type RemovedLines = {
  removed: CartLines;
  /** The lines that the sale still has. */
  left: CartLines;
  /**
   * True if the lines were voided, false if they were moved. The cashier may already have removed
   * voided ones from the bill.
   */
  isVoid: boolean;
  /** What becomes of the guests' order, if the sale has ended; null if it is still open. */
  next: FollowUpOrder | null;
};

/**
 * Removes voided or moved dishes from the bill on the cashier screen, if this order is open there.
 * If the sale has ended, the screen shows the guests' next order instead, or an empty bill if they
 * have none. Call it after the transaction that has changed the sale.
 */
export function removeFromOpenBill(
  salesNum: string,
  { removed, left, isVoid, next }: RemovedLines,
): void {
  if (next) showFollowUpOrder(next);
  // Does nothing if `showFollowUpOrder` has just given the open bill another number.
  changeIfOpen(salesNum, (bill) => {
    const removableLines = isVoid ? takePieces(bill.lines, left).left : bill.lines;
    const { taken } = takePieces(removableLines, removed);
    const remainingLines = takePieces(bill.lines, taken).left;
    return replaceLines(
      bill,
      isVoid ? removeVoidedPieces(remainingLines, removed) : remainingLines,
    );
  });
}

/**
 * Updates the saved bill after dishes of its sale were voided. If the sale has ended, the bill
 * becomes the guests' next order, or is deleted if they have none. If this device has no bill for
 * the sale, for example because another device has entered the order, none is created. `before`:
 * the lines of the sale before the void. `planned`: the result of `planFollowUpOrder`.
 */
export async function updateBillAfterVoid(
  salesNum: string,
  before: CartLines,
  planned: FollowUpOrder,
  tx: Transaction,
): Promise<RemovedLines> {
  // Another void may have changed the sale since `planFollowUpOrder`. So `before` replaces the
  // older lines in `planned`.
  const next = { ...planned, sold: { ...planned.sold, lines: before } };
  const left = (await readSoldLines(salesNum, tx)).map(({ line }) => line);
  const removed = takePieces(before, left).left;
  const hasEnded = await writeFollowUpOrder(next, tx);
  const hasSavedBill = (await findSavedBillId(salesNum, tx)) !== null;
  if (hasSavedBill && !hasEnded) await updateBillOfSale(salesNum, left, before, tx, removed);
  return { removed, left, isVoid: true, next: hasEnded ? next : null };
}

/**
 * Updates the saved bills of both sales after dishes have moved from one to the other. Creates a
 * missing bill. If the first sale has no dishes left or is fully paid now, its bill becomes the
 * guests' next order, or is deleted if they have none. `next`: the result of `planFollowUpOrder`
 * for the first sale.
 */
export async function updateBillsAfterMove(
  { fromSalesNum, toSalesNum, movedIds }: MovedItems,
  next: FollowUpOrder,
  tx: Transaction,
): Promise<RemovedLines> {
  const left = (await readSoldLines(fromSalesNum, tx)).map(({ line }) => line);
  const targetLines = await readSoldLines(toSalesNum, tx);
  const hasMoved = ({ rowId }: (typeof targetLines)[number]) => movedIds.includes(rowId);
  const moved = targetLines.filter(hasMoved).map(({ line }) => line);
  const before = targetLines.filter((each) => !hasMoved(each)).map(({ line }) => line);
  const hasEnded = await writeFollowUpOrder(next, tx);
  if (!hasEnded) await updateBillOfSale(fromSalesNum, left, [...left, ...moved], tx);
  await updateBillOfSale(
    toSalesNum,
    targetLines.map(({ line }) => line),
    before,
    tx,
  );
  return { removed: moved, left, isVoid: false, next: hasEnded ? next : null };
}

type SaleHead = Record<
  "status" | "salesMode" | "tableNo" | "customerName" | "memberId" | "branchId",
  string | null
> &
  Record<"customerId" | "grandTotal" | "ongkir", number | null>;

/**
 * Gives the saved bill the present lines of its sale, or creates the bill if there is none. Dishes
 * that were ordered after the first payment stay on the bill. Dishes that the cashier has voided on
 * the bill don't come back. `before`: the lines of the sale before the change. `voided`: the lines
 * that this change has voided in the sale.
 */
async function updateBillOfSale(
  salesNum: string,
  lines: CartLines,
  before: CartLines,
  tx: Statements,
  voided: CartLines = [],
): Promise<void> {
  const head = await tx.queryFirst<SaleHead>("SELECT * FROM tr_saleshead WHERE salesNum = ?", [
    salesNum,
  ]);
  const id = await findSavedBillId(salesNum, tx);
  if (id === null) {
    if (head) await insertBill({ ...createBillOfSale(salesNum, head), items: lines }, tx);
    return;
  }
  await changeSavedBill(
    id,
    (bill) => {
      const added = removeVoidedPieces(takePieces(bill.items, before).left, voided);
      const next = withTable(bill, readText(head?.tableNo).trim());
      const voidedOnBill = takePieces(findVoidedPieces(before, bill.items), voided).left;
      const items = [...takePieces(lines, voidedOnBill).left, ...added];
      if (hasActiveLines(added) || voidedOnBill.length > 0) return withItems(next, items);
      return { ...next, items, total: readCount(head?.grandTotal) };
    },
    tx,
  );
}

const hasActiveLines = (lines: CartLines) => activeLines(lines).length > 0;

function createBillOfSale(salesNum: string, head: SaleHead): Omit<SavedBill, "items"> {
  const mode = toCashierMode(readText(head.salesMode));
  const table = readText(head.tableNo).trim();
  const { guests, delivery } = readGuestsAndCharges(head);
  const { ongkir, ongkirCut } = delivery;
  return {
    ...toOrderFields({ mode, table, guests, salesNum, voucher: null, ongkir }),
    title: billTitle({ mode, table }, guests.customer),
    mode,
    ...withoutEmptyFields({ ongkirCut }),
    total: readCount(head.grandTotal),
    branchId: readText(head.branchId),
    ts: Date.now(),
  };
}
