/** What guests read of an order on their display. */

import type { Statements } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import type { DisplayLine } from "../displays/displayEvents";
import { readHead, sumOfCharges } from "./billRecords";
import { type CartLine, unitPrice } from "./cartLine";
import { queryHead, readSoldLines } from "./storedOrder";

/** With extras in the prices. Discounts stand below them. */
export function shownLines(lines: readonly CartLine[]): DisplayLine[] {
  return lines.map((line) => ({
    name: line.name.trim() || "-",
    qty: line.qty,
    price: roundHalfUp(unitPrice(line)),
  }));
}

export type ShownSale = {
  salesNum: string;
  clientId: string;
  lines: DisplayLine[];
  total: number;
  /** All that was taken off dishes and delivery. */
  discount: number;
  /** What guests still have to pay of an open sale, or what one of them has just paid. */
  due?: number | undefined;
  status: string;
};

/** A sale as it now stands in the database; null when it isn't there. */
export async function readShownSale(salesNum: string, on: Statements): Promise<ShownSale | null> {
  const head = await queryHead(salesNum, on);
  if (!head) return null;
  const lines = shownLines((await readSoldLines(salesNum, on)).map(({ line }) => line));
  const total = readWhole(head.grandTotal);
  const status = readText(head.status) || "open";
  const { charges, delivery } = readHead(head);
  const added = sumOfCharges(charges) + delivery.ongkir + readWhole(head.tip);
  const dishes = lines.reduce((sum, { qty, price }) => sum + qty * price, 0);
  return {
    salesNum,
    clientId: readText(head.client_id),
    lines,
    total,
    // The header's own discount still has in it those of dishes that were voided or have moved.
    discount: Math.max(0, dishes + added - total),
    due: status === "paid" ? undefined : Math.max(0, total - readWhole(head.paidAmount)),
    status,
  };
}
