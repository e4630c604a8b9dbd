import { initDb, queryFirst } from "../../base/db/database";
import { readCount, readText, readWhole } from "../../base/reading";
import { lineSubtotal } from "../sales/cartLine";
import type { PayBill } from "./payBill";

/**
 * What has been paid of a bill before: guests pay their shares one after the other, and the app may have
 * ended between a sale and its success screen.
 */
export type StoredBill =
  | { state: "new" }
  /** The rest can be paid. */
  | { state: "open"; paid: number; total: number }
  /** It was paid in part, and has other dishes since. */
  | { state: "changed" }
  | { state: "paid"; total: number; method: string };

type Head = Record<"subtotal" | "grandTotal" | "paidAmount", number | null> &
  Record<"status" | "paymentMethod", string | null>;

/** Rejects when the database can't tell. */
export async function findStoredBill({
  salesNum,
  items,
}: Pick<PayBill, "salesNum" | "items">): Promise<StoredBill> {
  if (salesNum === "") return { state: "new" };
  await initDb();
  const head = await queryFirst<Head>(
    `SELECT subtotal, grandTotal, paidAmount, status, paymentMethod FROM tr_saleshead
     WHERE salesNum = ?`,
    [salesNum],
  );
  if (!head) return { state: "new" };
  const ordered = items.reduce((sum, line) => sum + lineSubtotal(line), 0);
  if (ordered !== readWhole(head.subtotal) || head.status === "void") return { state: "changed" };
  const total = readCount(head.grandTotal);
  const paid = readCount(head.paidAmount);
  return head.status === "paid" || paid >= total
    ? { state: "paid", total, method: readText(head.paymentMethod) }
    : { state: "open", paid, total };
}

/** The bill as it is still owed. */
export function withRest(bill: PayBill, stored: StoredBill): PayBill {
  if (stored.state !== "open") return bill;
  const { paid, total: orderTotal } = stored;
  const rest = orderTotal - paid;
  const total = bill.isShare ? Math.min(bill.total, rest) : rest;
  return { ...bill, isShare: true, orderTotal, total };
}
