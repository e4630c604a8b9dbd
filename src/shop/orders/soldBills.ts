import type { Statements } from "../../base/db/database";
import { readCount, readText } from "../../base/reading";
import { parseCustomerId } from "../members/memberIdentity";
import type { CartLine } from "../sales/cartLine";
import type { MovedItems } from "../sales/moveItems";
import { readSoldLines } from "../sales/storedOrder";
import { takePieces } from "./cartPieces";
import { atTable, changeSavedBill, withItems } from "./changeBill";
import { billTitle, whatCounts } from "./handOn";
import { activeLines, type CartLines } from "./lines";
import { findSavedBill, insertBill, type SavedBill } from "./savedBills";

/**
 * A sale of which a part is paid is opened through its saved bill. So when lines go from one sale to another,
 * the saved bills of both have to say the same.
 */

export type MovedLines = {
  /** As they stand on the other sale. */
  moved: CartLine[];
  /** All that is left of the first sale has been paid: these lines. */
  paidOff: CartLine[] | null;
};

export async function matchSavedBills(
  { fromSalesNum, toSalesNum, movedIds }: MovedItems,
  tx: Statements,
): Promise<MovedLines> {
  const left = (await readSoldLines(fromSalesNum, tx)).map(({ line }) => line);
  const joined = await readSoldLines(toSalesNum, tx);
  const hasMoved = ({ rowId }: (typeof joined)[number]) => movedIds.includes(rowId);
  const moved = joined.filter(hasMoved).map(({ line }) => line);
  const before = joined.filter((each) => !hasMoved(each)).map(({ line }) => line);
  const isPaid = await matchBill(fromSalesNum, left, [...left, ...moved], tx);
  await matchBill(
    toSalesNum,
    joined.map(({ line }) => line),
    before,
    tx,
  );
  return { moved, paidOff: isPaid ? left : null };
}

type Head = Record<
  "status" | "salesMode" | "tableNo" | "customerName" | "memberId" | "branchId",
  string | null
> &
  Record<"customerId" | "grandTotal" | "ongkir", number | null>;

/** Tells whether the sale is paid. What was saved with the bill and is no part of the sale stays on it. */
async function matchBill(
  salesNum: string,
  lines: CartLines,
  before: CartLines,
  tx: Statements,
): Promise<boolean> {
  const head = await tx.queryFirst<Head>("SELECT * FROM tr_saleshead WHERE salesNum = ?", [
    salesNum,
  ]);
  const isPaid = head?.status === "paid";
  const id = await findSavedBill(salesNum, tx);
  if (id === null) {
    if (head && !isPaid && lines.length > 0) {
      await insertBill({ ...toBill(salesNum, head), items: lines }, tx);
    }
    return isPaid;
  }
  await changeSavedBill(
    id,
    (bill) => {
      const added = takePieces(bill.items, before).left;
      // Nobody has paid for what was added since.
      if (isPaid) return isAnyLeft(added) ? withItems({ ...bill, salesNum: "" }, added) : null;
      const items = [...lines, ...added];
      if (items.length === 0) return null;
      const total = readCount(head?.grandTotal);
      return { ...atTable(bill, readText(head?.tableNo).trim()), items, total };
    },
    tx,
  );
  return isPaid;
}

const isAnyLeft = (lines: CartLines) => activeLines(lines).length > 0;

function toBill(salesNum: string, head: Head): Omit<SavedBill, "items"> {
  const mode = readText(head.salesMode || "DINE IN").replace(/_/g, " ");
  const table = readText(head.tableNo).trim();
  const customer = readText(head.customerName).trim();
  const customerId = parseCustomerId(head.customerId);
  return {
    ...{ title: billTitle({ mode, table, customer }), mode, salesNum, table },
    ...whatCounts({ customer, memberId: readText(head.memberId), ongkir: readCount(head.ongkir) }),
    ...(customerId && { customerId }),
    ...{ total: readCount(head.grandTotal), branchId: readText(head.branchId), ts: Date.now() },
  };
}
