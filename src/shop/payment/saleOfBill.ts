import { initDb, queryFirst } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { readCount, readText } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import type { Bill } from "../orders/bill";
import { activeLines, voidedLines } from "../orders/lines";
import type { ReceiptParams } from "../orders/params";
import { readStoredReceipt } from "../receipt/storedReceipt";
import { type PayBill, readPayBill } from "./payBill";
import { hasOnlySoldDishes } from "./sameDishes";
import { type ModeAndFees, type UnpaidOrder, updateUnpaidSale } from "./unpaidSale";

/** The total of a saved sale, and `sale`: its dishes, discounts and charges. */
type SoldTotals = { total: number; sale: ReceiptParams };

/**
 * Whether a bill has a stored sale already, and how much of that sale is paid. A bill has one, for
 * example, if guests pay their shares one after the other, or if the app ended right after a
 * payment.
 */
type SaleOfBill =
  | { state: "new" }
  /** The sale isn't fully paid, so the rest can be paid. */
  | ({ state: "open"; paid: number } & SoldTotals)
  /**
   * The bill doesn't fit its sale, for example because it has a dish that the sale lacks, or
   * because the sale is void.
   */
  | { state: "changed" }
  | ({ state: "paid"; paid: number; method: string } & SoldTotals);

type Head = Record<"paidAmount", number | null> & Record<"status" | "paymentMethod", string | null>;

type BillToPay = Pick<PayBill, "salesNum" | "items"> & Partial<PayBill>;

/**
 * Finds the sale that belongs to a bill. If nobody has paid yet, the sale is first changed to match
 * the bill. Rejects if the database can't be read.
 */
export function prepareSaleOfBill(bill: BillToPay): Promise<SaleOfBill> {
  const { salesNum, items: lines, orderVoucher: voucher = null } = bill;
  const { mode, delivery, isShare } = bill;
  // A share has only a part of the charges, so the sale keeps its own mode and fees.
  const modeAndFees: ModeAndFees | null =
    mode && delivery && !isShare ? { mode, ongkir: delivery.ongkir } : null;
  return runInOrder(taskKeyOf(bill), async () => {
    if (salesNum) await updateUnpaidSale(salesNum, { lines, voucher, ...modeAndFees });
    return readSaleOfBill(bill);
  });
}

/**
 * If a saved order has voided dishes, changes its sale to match the order, so that the kitchen
 * doesn't prepare them. Does nothing once guests have paid. Call it after the order is saved.
 * `order` needs all of its lines, voided ones too. Never rejects, because the order is saved
 * already.
 */
export async function voidDishesOfSavedOrder(
  order: Pick<Bill, "salesNum"> & UnpaidOrder,
): Promise<void> {
  const { salesNum, lines } = order;
  if (voidedLines(lines).length === 0) return;
  const updateSale = () => updateUnpaidSale(salesNum, order, true);
  await logIfItFails("void the dishes that were saved as voided", () =>
    runInOrder(taskKeyOf(order), updateSale),
  );
}

/**
 * Voids the sale of an order that is being deleted, if nobody has paid anything. Returns whether a
 * sale was voided.
 */
export function voidUnpaidSale(salesNum: string): Promise<boolean> {
  const emptyOrder = { lines: [], voucher: null };
  return runInOrder(taskKeyOf({ salesNum }), () => updateUnpaidSale(salesNum, emptyOrder, true));
}

/**
 * Calls for one sale run one after the other. So a payment that is opened while the order is being
 * saved finds the changed sale.
 */
const taskKeyOf = ({ salesNum }: { salesNum: string }) => `match ${salesNum}`;

async function readSaleOfBill({ salesNum, items }: BillToPay): Promise<SaleOfBill> {
  if (salesNum === "") return { state: "new" };
  await initDb();
  const head = await queryFirst<Head>(
    "SELECT paidAmount, status, paymentMethod FROM tr_saleshead WHERE salesNum = ?",
    [salesNum],
  );
  if (!head) return { state: "new" };
  const sale = await readStoredReceipt(salesNum);
  if (!sale) throw new Error(`${salesNum} can't be read`);
  const lines = activeLines(items);
  const isSold = lines.length > 0 && hasOnlySoldDishes(sale.items ?? [], lines);
  if (head.status === "void" || !isSold) return { state: "changed" };
  const sold = { sale, total: readCount(sale.total), paid: readCount(head.paidAmount) };
  // A sale with a total of 0 must still be closed.
  return head.status === "paid" || (sold.total > 0 && sold.paid >= sold.total)
    ? { state: "paid", ...sold, method: readText(head.paymentMethod) }
    : { state: "open", ...sold };
}

/**
 * The bill with the dishes and amounts of its stored sale, and with the unpaid rest as total. A
 * share keeps its own total, unless less is still due. The sale's voucher counts, even if the order
 * has another one by now. Returns the bill unchanged if it has no sale that fits, or if that sale's
 * total is 0.
 */
export function withUnpaidRest(bill: PayBill, stored: SaleOfBill): PayBill {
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
