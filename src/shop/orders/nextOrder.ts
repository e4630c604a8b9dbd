import { getDb, initDb, type Statements } from "../../base/db/database";
import { IS_OPEN_SALE } from "../../base/db/openSales";
import { readPutOn, readSold, type SoldOrder } from "../sales/soldWith";
import { findOpenSale } from "../sales/storedSales";
import { giveBackVoucher } from "../vouchers/voucherOperations";
import { divideOrder } from "./billTotals";
import { changeSavedBill, withItems, withPutOn } from "./changeBill";
import { countDish } from "./lines";
import { followSavedBill, getOpenBill, noteSavedBillGone, storeInFront } from "./openBill";
import { findSavedBill, listSavedBills, needSalesNum, type SavedBill } from "./savedBills";

/**
 * Guests who have begun to pay go on ordering, and theirs stays one order as long as its sale is open. Whatever ends the
 * sale makes what they have ordered since their next order, in the same transaction.
 */
export type NextOrder = {
  /** The number of the order whose sale ends. */
  former: string;
  table: string;
  /** Its own; empty where nothing was ordered. */
  salesNum: string;
  /** The code of a voucher that was put on since, and has nothing to count for. */
  unused: string;
  sold: SoldOrder;
};

/**
 * Before anything that may end the sale. null without an open one. Rejects when the database can't tell. `isPaid`: with a
 * payment that this device hasn't taken.
 */
export async function planNext(salesNum: string, isPaid = false): Promise<NextOrder | null> {
  const sale = await findOpenSale(salesNum);
  if (!sale) return null;
  // Only the stored order says what was ordered since: else a dish that was taken off in front would come back.
  await storeInFront(salesNum);
  const sold = sale.sold ?? (await readSold(salesNum, getDb()));
  // What was put on it is used up with the first payment.
  if (!sale.sold && !isPaid) sold.putOn = readPutOn({});
  const order = (await listSavedBills()).find((each) => each.salesNum === salesNum);
  const { lines = [], voucher } = order ? divideOrder(toCounted(order), sold).added : {};
  const hasAdded = lines.length > 0;
  const unused = (!hasAdded && voucher?.code) || "";
  // The transaction can't draw one.
  const nextNum = hasAdded ? await needSalesNum() : "";
  return { former: salesNum, table: order?.table ?? "", salesNum: nextNum, unused, sold };
}

/** In the transaction, once what may end the sale is written. Gives whether it has ended. */
export async function writeNext(next: NextOrder, tx: Statements): Promise<boolean> {
  const { former, salesNum, sold } = next;
  const isOpen = await tx.queryFirst(
    `SELECT 1 FROM tr_saleshead WHERE salesNum = ? AND ${IS_OPEN_SALE}
     AND salesNum IN (SELECT salesNum FROM tr_salesmenu WHERE qty > 0)`,
    [former],
  );
  const id = isOpen ? null : await findSavedBill(former, tx);
  if (id) {
    await changeSavedBill(
      id,
      (bill) => {
        const { lines, ...added } = divideOrder(toCounted(bill), sold).added;
        if (lines.length === 0) return null;
        // Nobody has saved it under its new number: once it is emptied, it goes.
        const begun = { ...bill, salesNum, isKeptByTill: true };
        return withItems(withPutOn(begun, readPutOn(added)), lines);
      },
      tx,
    );
  }
  return !isOpen;
}

type Stored = Pick<SavedBill, "items" | "mode" | "voucher" | "ongkir">;

const toCounted = ({ items: lines, mode, ...bill }: Stored) => ({
  ...readPutOn(bill),
  lines,
  mode,
});

/** The open cashier goes along, once it is certain that the sale has ended. */
export function followNext({ former, salesNum, unused, sold }: NextOrder): void {
  const front = getOpenBill();
  const added = front?.salesNum === former ? divideOrder(front, sold).added : null;
  if (added && added.lines.length > 0) {
    followSavedBill(former, (bill) => ({ ...divideOrder(bill, sold).added, salesNum }));
  } else {
    // Else the cart would give its voucher back a second time.
    followSavedBill(former, (bill) => ({ ...bill, voucher: null }));
    noteSavedBillGone(former);
    if (unused) void giveBackVoucher(unused);
  }
}

/** How many pieces of a dish were sold with what guests have paid in part. The kitchen hears no more of these. */
export async function countSold(salesNum: string, id: string): Promise<number> {
  await initDb();
  return countDish((await findOpenSale(salesNum))?.sold?.lines ?? [], id);
}
