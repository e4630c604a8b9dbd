import { initDb, queryFirst } from "../../base/db/database";
import { readCount, readText } from "../../base/reading";
import { readStoredBill } from "../history/reprint";
import { activeLines, type CartLines } from "../orders/lines";
import type { ReceiptParams } from "../orders/params";
import { lineSubtotal } from "../sales/cartLine";
import { type PayBill, readPayBill } from "./payBill";

/** What the device has of a sale that is paid, or of which guests have paid their shares. */
export type StoredSale = {
  status: string;
  method: string;
  paid: number;
  total: number;
  /** Its dishes, with all that was taken off and added. */
  bill: ReceiptParams;
};

/**
 * What has been paid of a bill before: guests pay their shares one after the other, and the app may have
 * ended between a sale and its success screen.
 */
export type StoredBill =
  | { state: "new" }
  /** The rest can be paid. */
  | ({ state: "open" } & StoredSale)
  /** It was paid in part, and has other dishes since. */
  | { state: "changed" }
  | ({ state: "paid" } & StoredSale);

/** null when nobody has paid for the bill. Rejects when the database can't tell. */
export async function readPaidSale(salesNum: string): Promise<StoredSale | null> {
  if (salesNum === "") return null;
  await initDb();
  const head = await queryFirst<
    Record<"paidAmount", number | null> & Record<"status" | "paymentMethod", string | null>
  >("SELECT paidAmount, status, paymentMethod FROM tr_saleshead WHERE salesNum = ?", [salesNum]);
  if (!head) return null;
  const bill = await readStoredBill(salesNum);
  if (!bill) throw new Error(`${salesNum} can't be read`);
  return {
    ...{ bill, total: readCount(bill.total), paid: readCount(head.paidAmount) },
    ...{ status: readText(head.status), method: readText(head.paymentMethod) },
  };
}

/** Rejects when the database can't tell. */
export async function findStoredBill({
  salesNum,
  items,
}: Pick<PayBill, "salesNum" | "items">): Promise<StoredBill> {
  const sale = await readPaidSale(salesNum);
  if (!sale) return { state: "new" };
  if (!hasSameDishes(sale, items) || sale.status === "void") return { state: "changed" };
  return { state: sale.status === "paid" || sale.paid >= sale.total ? "paid" : "open", ...sale };
}

/** However they stand in lines: a dish for which another of its price was taken is another dish. */
function hasSameDishes({ bill }: StoredSale, lines: CartLines): boolean {
  return listDishes(bill.items ?? []) === listDishes(activeLines(lines));
}

function listDishes(lines: CartLines): string {
  const dishes = new Map<string, { qty: number; amount: number }>();
  for (const line of lines) {
    const dish = JSON.stringify([
      line.id,
      ...(line.modifiers ?? []).map(({ name }) => name).sort(),
    ]);
    const { qty, amount } = dishes.get(dish) ?? { qty: 0, amount: 0 };
    dishes.set(dish, { qty: qty + line.qty, amount: amount + lineSubtotal(line) });
  }
  return JSON.stringify([...dishes].sort(([a], [b]) => (a < b ? -1 : 1)));
}

/** What guests still owe of a bill that comes to `total` by its own figures. */
export function stillOwed(sale: StoredSale | null, lines: CartLines, total: number): number {
  if (!sale) return total;
  return Math.max(0, (hasSameDishes(sale, lines) ? sale.total : total) - sale.paid);
}

/** The bill as it was sold, whatever was put on the order since, and what is still owed of it. */
export function withRest(bill: PayBill, stored: StoredBill): PayBill {
  if (stored.state !== "open" && stored.state !== "paid") return bill;
  const { paid, total: orderTotal } = stored;
  const { items, discount, voucher, ongkir, ongkirCut, charges } = readPayBill(stored.bill);
  const rest = orderTotal - paid;
  const total = bill.isShare ? Math.min(bill.total, rest) : rest;
  return {
    ...{ ...bill, items, discount, voucher, ongkir, ongkirCut, charges, orderCharges: charges },
    ...{ isShare: true, orderTotal, total },
  };
}
