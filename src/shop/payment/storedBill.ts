import { initDb, queryFirst } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { readCount, readText } from "../../base/reading";
import { inTurn } from "../../base/turns";
import type { Bill } from "../orders/bill";
import { activeLines, type CartLines, struckLines } from "../orders/lines";
import type { ReceiptParams } from "../orders/params";
import { readStoredBill } from "../receipt/storedReceipt";
import { lineSubtotal } from "../sales/cartLine";
import type { WayBack } from "../voids/waysBack";
import { giveBackVoucher } from "../vouchers/voucherOperations";
import { matchSale } from "./matchSale";
import { type PayBill, readPayBill } from "./payBill";

/** `sale`: its dishes, with all that was taken off and added. */
type Sold = { total: number; sale: ReceiptParams };

/**
 * What has been paid of a bill before: guests pay their shares one after the other, and the app may have
 * ended between a sale and its success screen.
 */
type StoredBill = {
  /** What goes back to guests who had paid for a dish that was taken off. */
  back?: readonly WayBack[];
} & (
  | { state: "new" }
  /** The rest can be paid. */
  | ({ state: "open"; paid: number } & Sold)
  /** It was paid in part, and has other dishes since. */
  | { state: "changed" }
  /** The same with fewer dishes, which can be voided once a supervisor agrees. */
  | { state: "fewer" }
  | ({ state: "paid"; paid: number; method: string } & Sold)
);

type Head = Record<"paidAmount", number | null> & Record<"status" | "paymentMethod", string | null>;

/**
 * What was sold follows the bill first, where it may (`matchSale`). Rejects when the database can't tell.
 */
export function findStoredBill(
  bill: Pick<PayBill, "salesNum" | "items">,
  isApproved = false,
): Promise<StoredBill> {
  return inTurn(turnOf(bill), async () => {
    const stored = await readStored(bill);
    if (stored.state !== "changed") return stored;
    const match = await matchSale(bill.salesNum, bill.items, { isApproved });
    if (match === "unapproved") return { state: "fewer" };
    return match === "refused" ? stored : { ...(await readStored(bill)), ...match };
  });
}

/**
 * To be called once an order has been saved, with all of its lines. What was voided on it is voided in its sale at
 * once, so that the kitchen doesn't go on with it until the next guest pays. Whatever has to wait for that payment is
 * left to it. Never fails: the order is saved.
 */
export async function matchSavedOrder(
  order: Pick<Bill, "salesNum" | "lines" | "voucher">,
): Promise<void> {
  const { salesNum, lines, voucher } = order;
  if (struckLines(lines).length === 0) return;
  const match = async () => {
    const { state } = await readStored({ salesNum, items: lines });
    if (state !== "changed") return;
    const match = await matchSale(salesNum, lines, { isSaved: true });
    const isVoid = typeof match === "object" && activeLines(lines).length === 0;
    if (isVoid && voucher) void giveBackVoucher(voucher.code);
  };
  await ignoreFailure("void what was saved as voided", () => inTurn(turnOf(order), match));
}

/** A payment that is opened while the order is being saved finds the sale as it is then. */
const turnOf = ({ salesNum }: { salesNum: string }) => `match ${salesNum}`;

async function readStored({
  salesNum,
  items,
}: Pick<PayBill, "salesNum" | "items">): Promise<StoredBill> {
  if (salesNum === "") return { state: "new" };
  await initDb();
  const head = await queryFirst<Head>(
    "SELECT paidAmount, status, paymentMethod FROM tr_saleshead WHERE salesNum = ?",
    [salesNum],
  );
  if (!head) return { state: "new" };
  const sale = await readStoredBill(salesNum);
  if (!sale) throw new Error(`${salesNum} can't be read`);
  const isSame = listDishes(sale.items ?? []) === listDishes(activeLines(items));
  if (!isSame || head.status === "void") return { state: "changed" };
  const sold = { sale, total: readCount(sale.total), paid: readCount(head.paidAmount) };
  return head.status === "paid" || sold.paid >= sold.total
    ? { state: "paid", ...sold, method: readText(head.paymentMethod) }
    : { state: "open", ...sold };
}

/** The same for the same dishes, however they stand in lines. Others may come to as much. */
function listDishes(lines: CartLines): string {
  const dishes = new Map<string, { qty: number; amount: number }>();
  for (const line of lines) {
    const extras = (line.modifiers ?? []).map(({ name }) => name).sort();
    const dish = JSON.stringify([line.id, extras]);
    const { qty, amount } = dishes.get(dish) ?? { qty: 0, amount: 0 };
    dishes.set(dish, { qty: qty + line.qty, amount: amount + lineSubtotal(line) });
  }
  return JSON.stringify([...dishes].sort(([a], [b]) => (a < b ? -1 : 1)));
}

/** The bill as it was sold, whatever voucher was put on the order since, with what is still owed of it. */
export function withRest(bill: PayBill, stored: StoredBill): PayBill {
  if (stored.state !== "open" && stored.state !== "paid") return bill;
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
