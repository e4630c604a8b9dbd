/**
 * A sale of which a part is paid is opened through its saved bill. So when lines leave a sale, by a move or a
 * void, its saved bill has to say the same; and so has that of the sale that they have joined.
 */

import type { Statements } from "../../base/db/database";
import { readCount, readText } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import { readHead } from "../sales/billRecords";
import { cashierMode } from "../sales/saleNames";
import { readSoldLines } from "../sales/storedOrder";
import { replaceLines } from "./bill";
import { dropStruck, findStruck, takePieces } from "./cartPieces";
import { atTable, changeSavedBill, withItems } from "./changeBill";
import { billTitle } from "./handOn";
import { activeLines, type CartLines } from "./lines";
import { followNext, type NextOrder, writeNext } from "./nextOrder";
import { followSavedBill } from "./openBill";
import { toOrderFields } from "./order";
import { findSavedBill, insertBill, type SavedBill } from "./savedBills";

export type MovedItems = {
  fromSalesNum: string;
  toSalesNum: string;
  /** The lines as they now stand on the other bill. */
  movedIds: string[];
};

export type GoneLines = {
  gone: CartLines;
  /** What the sale still has. */
  left: CartLines;
  /** They were voided, and somebody may have taken them off the bill before. Else they have moved. */
  isVoid: boolean;
  /** Of a sale that has ended with them. */
  next: NextOrder | null;
};

/** The open cashier goes along, once it is certain. */
export function followSoldBill(salesNum: string, { gone, left, isVoid, next }: GoneLines): void {
  if (next) followNext(next);
  // Nothing where that has given it another number.
  followSavedBill(salesNum, (bill) => {
    const mayGo = isVoid ? takePieces(bill.lines, left).left : bill.lines;
    const { taken } = takePieces(mayGo, gone);
    const kept = takePieces(bill.lines, taken).left;
    return replaceLines(bill, isVoid ? dropStruck(kept, gone) : kept);
  });
}

/** `before`: the lines that the sale had. An order that another device has taken gets no saved bill here. */
export async function matchVoided(
  salesNum: string,
  before: CartLines,
  planned: NextOrder,
  tx: Statements,
): Promise<GoneLines> {
  // Another void may have come between.
  const next = { ...planned, sold: { ...planned.sold, lines: before } };
  const left = (await readSoldLines(salesNum, tx)).map(({ line }) => line);
  const gone = takePieces(before, left).left;
  const hasEnded = await writeNext(next, tx);
  const isHere = (await findSavedBill(salesNum, tx)) !== null;
  if (isHere && !hasEnded) await matchBill(salesNum, left, before, tx, gone);
  return { gone, left, isVoid: true, next: hasEnded ? next : null };
}

export async function matchSavedBills(
  { fromSalesNum, toSalesNum, movedIds }: MovedItems,
  next: NextOrder,
  tx: Statements,
): Promise<GoneLines> {
  const left = (await readSoldLines(fromSalesNum, tx)).map(({ line }) => line);
  const joined = await readSoldLines(toSalesNum, tx);
  const hasMoved = ({ rowId }: (typeof joined)[number]) => movedIds.includes(rowId);
  const moved = joined.filter(hasMoved).map(({ line }) => line);
  const before = joined.filter((each) => !hasMoved(each)).map(({ line }) => line);
  const hasEnded = await writeNext(next, tx);
  if (!hasEnded) await matchBill(fromSalesNum, left, [...left, ...moved], tx);
  await matchBill(
    toSalesNum,
    joined.map(({ line }) => line),
    before,
    tx,
  );
  return { gone: moved, left, isVoid: false, next: hasEnded ? next : null };
}

type Head = Record<
  "status" | "salesMode" | "tableNo" | "customerName" | "memberId" | "branchId",
  string | null
> &
  Record<"customerId" | "grandTotal" | "ongkir", number | null>;

/** What was saved with the bill and is no part of the sale stays on it, and what was voided on it doesn't come back. */
async function matchBill(
  salesNum: string,
  lines: CartLines,
  before: CartLines,
  tx: Statements,
  voided: CartLines = [],
): Promise<void> {
  const head = await tx.queryFirst<Head>("SELECT * FROM tr_saleshead WHERE salesNum = ?", [
    salesNum,
  ]);
  const id = await findSavedBill(salesNum, tx);
  if (id === null) {
    if (head) await insertBill({ ...toBill(salesNum, head), items: lines }, tx);
    return;
  }
  await changeSavedBill(
    id,
    (bill) => {
      const added = dropStruck(takePieces(bill.items, before).left, voided);
      const next = atTable(bill, readText(head?.tableNo).trim());
      const off = takePieces(findStruck(before, bill.items), voided).left;
      const items = [...takePieces(lines, off).left, ...added];
      if (isAnyLeft(added) || off.length > 0) return withItems(next, items);
      return { ...next, items, total: readCount(head?.grandTotal) };
    },
    tx,
  );
}

const isAnyLeft = (lines: CartLines) => activeLines(lines).length > 0;

function toBill(salesNum: string, head: Head): Omit<SavedBill, "items"> {
  const mode = cashierMode(readText(head.salesMode));
  const table = readText(head.tableNo).trim();
  const { guests, delivery } = readHead(head);
  const { ongkir, ongkirCut } = delivery;
  return {
    ...toOrderFields({ mode, table, guests, salesNum, voucher: null, ongkir }),
    title: billTitle({ mode, table }, guests.customer),
    mode,
    ...whatCounts({ ongkirCut }),
    total: readCount(head.grandTotal),
    branchId: readText(head.branchId),
    ts: Date.now(),
  };
}
