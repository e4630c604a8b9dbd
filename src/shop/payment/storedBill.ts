import { initDb, queryFirst } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { readCount, readText } from "../../base/reading";
import { inTurn } from "../../base/turns";
import type { Bill } from "../orders/bill";
import { activeLines, struckLines } from "../orders/lines";
import type { ReceiptParams } from "../orders/params";
import { readStoredBill } from "../receipt/storedReceipt";
import { type PayBill, readPayBill } from "./payBill";
import { hasOnly } from "./sameDishes";
import { matchUnpaidSale, type UnpaidOrder } from "./unpaidSale";

/** `sale`: its dishes, with all that was taken off and added. */
type Sold = { total: number; sale: ReceiptParams };

/**
 * What has been paid of a bill before: guests pay their shares one after the other, and the app may have
 * ended between a sale and its success screen.
 */
type StoredBill =
  | { state: "new" }
  /** The rest can be paid. */
  | ({ state: "open"; paid: number } & Sold)
  /** It was paid in part, and has other dishes since. */
  | { state: "changed" }
  | ({ state: "paid"; paid: number; method: string } & Sold);

type Head = Record<"paidAmount", number | null> & Record<"status" | "paymentMethod", string | null>;

type AskedBill = Pick<PayBill, "salesNum" | "items"> &
  Partial<Pick<PayBill, "orderVoucher" | "mode" | "delivery" | "isShare">>;

/** A sale of which nobody has paid anything follows the bill first. Rejects when the database can't tell. */
export function findStoredBill(bill: AskedBill): Promise<StoredBill> {
  const { salesNum, items: lines, orderVoucher: voucher = null } = bill;
  const { mode, delivery, isShare } = bill;
  // A share has its own part of the charges.
  const charged = mode && delivery && !isShare ? { mode, ongkir: delivery.ongkir } : {};
  return inTurn(turnOf(bill), async () => {
    if (salesNum) await matchUnpaidSale(salesNum, { lines, voucher, ...charged });
    return readStored(bill);
  });
}

/**
 * To be called once an order has been saved, with all of its lines. A sale of which nobody has paid anything loses what
 * was voided, so that the kitchen doesn't go on with it. Never fails: the order is saved.
 */
export async function matchSavedOrder(order: Pick<Bill, "salesNum"> & UnpaidOrder): Promise<void> {
  const { salesNum, lines } = order;
  if (struckLines(lines).length === 0) return;
  const match = () => matchUnpaidSale(salesNum, order, true);
  await ignoreFailure("void what was saved as voided", () => inTurn(turnOf(order), match));
}

/** Of an order that is thrown away. Gives whether there was one that nobody had begun to pay, and has gone. */
export function voidUnpaidSale(salesNum: string): Promise<boolean> {
  const nothing = { lines: [], voucher: null };
  return inTurn(turnOf({ salesNum }), () => matchUnpaidSale(salesNum, nothing, true));
}

/** A payment that is opened while the order is being saved finds the sale as it is then. */
const turnOf = ({ salesNum }: { salesNum: string }) => `match ${salesNum}`;

async function readStored({ salesNum, items }: AskedBill): Promise<StoredBill> {
  if (salesNum === "") return { state: "new" };
  await initDb();
  const head = await queryFirst<Head>(
    "SELECT paidAmount, status, paymentMethod FROM tr_saleshead WHERE salesNum = ?",
    [salesNum],
  );
  if (!head) return { state: "new" };
  const sale = await readStoredBill(salesNum);
  if (!sale) throw new Error(`${salesNum} can't be read`);
  const lines = activeLines(items);
  const isSold = lines.length > 0 && hasOnly(sale.items ?? [], lines);
  if (head.status === "void" || !isSold) return { state: "changed" };
  const sold = { sale, total: readCount(sale.total), paid: readCount(head.paidAmount) };
  // A bill that costs nothing has still to be closed.
  return head.status === "paid" || (sold.total > 0 && sold.paid >= sold.total)
    ? { state: "paid", ...sold, method: readText(head.paymentMethod) }
    : { state: "open", ...sold };
}

/** The bill as it was sold, whatever voucher was put on the order since, with what is still owed of it. */
export function withRest(bill: PayBill, stored: StoredBill): PayBill {
  if (stored.state !== "open" && stored.state !== "paid") return bill;
  if (stored.total === 0) return bill;
  const { paid, total: orderTotal, sale } = stored;
  const { items, discount, voucher, delivery, charges } = readPayBill(sale);
  const rest = orderTotal - paid;
  const total = bill.isShare ? Math.min(bill.total, rest) : rest;
  return {
    ...bill,
    items,
    discount,
    voucher,
    delivery,
    charges,
    orderCharges: charges,
    isShare: true,
    orderTotal,
    total,
  };
}
