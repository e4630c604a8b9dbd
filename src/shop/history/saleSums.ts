import type { SqlValue } from "../../base/db/database";
import { readCount } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import { addedBy, type ReceiptCharges } from "../receipt/charges";
import { readHead } from "../sales/billRecords";
import type { HistoryLine, HistoryTxn } from "./historyTxn";

/**
 * What a stored sale has besides its dishes. Its header's discount isn't among it: that one contains those of
 * single dishes, also of dishes that were voided or have moved since.
 */
export function chargesOfHead(head: Record<string, SqlValue>): ReceiptCharges {
  const { charges, delivery } = readHead(head);
  return whatCounts({ ...charges, ...delivery, tax: 0, tip: readCount(head.tip) });
}

/**
 * What the total is less than dishes and charges is a discount. What it is more has a row of its own: of
 * other tills' sales, not all charges are known here.
 */
export function balance(total: number, known: number, discount = 0) {
  const open = total - known;
  return { discount: discount + Math.max(0, -open), ...whatCounts({ other: Math.max(0, open) }) };
}

export const lineAmount = ({ amount, qty, price }: HistoryLine) => amount ?? qty * price;

/** How the dishes of a sale come to its total. Of a void one, nothing is left to add up. */
export function saleSums(sale: HistoryTxn): { subtotal: number; charges: ReceiptCharges } {
  const { items, total, charges = { discount: sale.discount } } = sale;
  if (sale.status === "Void") return { subtotal: sale.subtotal, charges: {} };
  const added = addedBy(charges);
  const gross = items.reduce((sum, line) => sum + lineAmount(line), 0);
  const subtotal = items.length > 0 ? gross : total - added;
  const rest = balance(total, subtotal + added, charges.discount);
  return { subtotal, charges: whatCounts({ ...charges, ...rest }) };
}
