import { type Statements, withTransaction } from "../../base/db/database";
import { readCount, readText } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import { emptyBill, replaceLines } from "../orders/bill";
import { dropStruck, findStruck, takePieces } from "../orders/cartPieces";
import { atTable, changeSavedBill, withItems, withPutOn } from "../orders/changeBill";
import { billTitle } from "../orders/handOn";
import { activeLines, type CartLines } from "../orders/lines";
import { followSavedBill } from "../orders/openBill";
import { toOrderFields } from "../orders/order";
import { drawSalesNum, findSavedBill, insertBill, type SavedBill } from "../orders/savedBills";
import { dividePutOn, type PutOn, readPutOn, readSoldWith } from "../orders/soldWith";
import { readHead } from "../sales/billRecords";
import { readSoldLines } from "../sales/storedOrder";
import type { MovedItems } from "./moveItems";

/**
 * A sale of which a part is paid is opened through its saved bill. So when lines leave a sale, by a move or a
 * void, its saved bill has to say the same; and so has that of the sale that they have joined.
 */

export type GoneLines = {
  gone: CartLines;
  /** What the sale still has. */
  left: CartLines;
  /** Nothing more will be paid of it. */
  isPaidOff: boolean;
  /** They were voided, and somebody may have taken them off the bill before. Else they have moved. */
  isVoid: boolean;
  /** The id of the saved bill that has only what was ordered since; empty without any. */
  restId: string;
  /** Beside its dishes, what a sale that is paid by now has kept. */
  soldWith?: PutOn;
};

/** The open cashier goes along, once it is certain. */
export async function followSoldBill(salesNum: string, goneLines: GoneLines): Promise<void> {
  const { gone, left, isPaidOff, isVoid, restId, soldWith } = goneLines;
  const number = restId ? await numberBill(restId) : "";
  followSavedBill(salesNum, (bill) => {
    const mayGo = isVoid ? takePieces(bill.lines, left).left : bill.lines;
    const { taken } = takePieces(mayGo, gone);
    const kept = takePieces(bill.lines, isPaidOff ? [...taken, ...left] : taken).left;
    const lines = isVoid ? dropStruck(kept, gone) : kept;
    // The next guests sit elsewhere.
    if (isPaidOff && lines.length === 0) return emptyBill({ modes: [bill.mode] });
    const since = soldWith && dividePutOn(bill, soldWith).added;
    return replaceLines(isPaidOff ? { ...bill, ...since, salesNum: number } : bill, lines);
  });
}

/** Without a number of its own, nobody would find it when it is paid, and its guests were asked again. */
async function numberBill(id: string): Promise<string> {
  // The transaction can't draw one.
  const salesNum = await drawSalesNum();
  await withTransaction((tx) => changeSavedBill(id, (bill) => ({ ...bill, salesNum }), tx));
  return salesNum;
}

/** `before`: the lines that the sale had. An order that another device has taken gets no saved bill here. */
export async function matchVoided(
  salesNum: string,
  before: CartLines,
  tx: Statements,
): Promise<GoneLines> {
  const left = (await readSoldLines(salesNum, tx)).map(({ line }) => line);
  const isHere = (await findSavedBill(salesNum, tx)) !== null;
  const gone = takePieces(before, left).left;
  const matched = isHere
    ? await matchBill(salesNum, left, before, tx, gone)
    : { isPaidOff: left.length === 0, restId: "" };
  return { gone, left, isVoid: true, ...matched };
}

export async function matchSavedBills(
  { fromSalesNum, toSalesNum, movedIds }: MovedItems,
  tx: Statements,
): Promise<GoneLines> {
  const left = (await readSoldLines(fromSalesNum, tx)).map(({ line }) => line);
  const joined = await readSoldLines(toSalesNum, tx);
  const hasMoved = ({ rowId }: (typeof joined)[number]) => movedIds.includes(rowId);
  const moved = joined.filter(hasMoved).map(({ line }) => line);
  const before = joined.filter((each) => !hasMoved(each)).map(({ line }) => line);
  const matched = await matchBill(fromSalesNum, left, [...left, ...moved], tx);
  await matchBill(
    toSalesNum,
    joined.map(({ line }) => line),
    before,
    tx,
  );
  return { gone: moved, left, isVoid: false, ...matched };
}

type Head = Record<
  "status" | "salesMode" | "tableNo" | "customerName" | "memberId" | "branchId",
  string | null
> &
  Record<"customerId" | "grandTotal" | "ongkir", number | null>;

/**
 * `isPaidOff`: the sale is paid, or has no dishes left to pay for. What was saved with the bill and is no part
 * of the sale stays on it, and what was voided on it doesn't come back.
 */
async function matchBill(
  salesNum: string,
  lines: CartLines,
  before: CartLines,
  tx: Statements,
  voided: CartLines = [],
): Promise<Pick<GoneLines, "isPaidOff" | "restId" | "soldWith">> {
  const head = await tx.queryFirst<Head>("SELECT * FROM tr_saleshead WHERE salesNum = ?", [
    salesNum,
  ]);
  const isPaidOff = head?.status === "paid" || lines.length === 0;
  const soldWith = isPaidOff && lines.length > 0 ? await readSoldWith(salesNum, tx) : undefined;
  const id = await findSavedBill(salesNum, tx);
  if (id === null) {
    if (head && !isPaidOff) {
      await insertBill({ ...toBill(salesNum, head), items: lines }, tx);
    }
    return { isPaidOff, restId: "" };
  }
  let restId = "";
  await changeSavedBill(
    id,
    (bill) => {
      const added = dropStruck(takePieces(bill.items, before).left, voided);
      // Nobody has paid for what was added since.
      if (isPaidOff) {
        if (!isAnyLeft(added)) return null;
        restId = id;
        const since = soldWith && dividePutOn(readPutOn(bill), soldWith).added;
        return withItems({ ...(since ? withPutOn(bill, since) : bill), salesNum: "" }, added);
      }
      const next = atTable(bill, readText(head?.tableNo).trim());
      const off = takePieces(findStruck(before, bill.items), voided).left;
      const items = [...takePieces(lines, off).left, ...added];
      if (isAnyLeft(added) || off.length > 0) return withItems(next, items);
      return { ...next, items, total: readCount(head?.grandTotal) };
    },
    tx,
  );
  return { isPaidOff, restId, ...(soldWith && { soldWith }) };
}

const isAnyLeft = (lines: CartLines) => activeLines(lines).length > 0;

function toBill(salesNum: string, head: Head): Omit<SavedBill, "items"> {
  const mode = readText(head.salesMode || "DINE IN").replace(/_/g, " ");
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
