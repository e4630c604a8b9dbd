/** Reads sales in the form in which the customer display shows them. */

import type { Statements } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import type { DisplayLine } from "../displays/displayEvents";
import { type CartLine, unitPrice } from "./cartLine";
import { readGuestsAndCharges, sumOfCharges } from "./guestsAndCharges";
import { querySaleHead, readSoldLines } from "./storedOrder";

/** The lines for the customer display. Their prices include extras, but not discounts. */
export function toDisplayLines(lines: readonly CartLine[]): DisplayLine[] {
  return lines.map((line) => ({
    name: line.name.trim() || "-",
    qty: line.qty,
    price: roundHalfUp(unitPrice(line)),
  }));
}

export type SaleForDisplay = {
  salesNum: string;
  clientId: string;
  lines: DisplayLine[];
  total: number;
  /** All discounts on dishes and delivery. */
  discount: number;
  /**
   * What guests still have to pay of an open sale. Right after a payment, it is the amount that was
   * just paid. If this is missing, displays show `total`.
   */
  due?: number | undefined;
  status: string;
};

/** Reads a stored sale for the customer display; null if there is no such sale. */
export async function readSaleForDisplay(
  salesNum: string,
  on: Statements,
): Promise<SaleForDisplay | null> {
  const head = await querySaleHead(salesNum, on);
  if (!head) return null;
  const lines = toDisplayLines((await readSoldLines(salesNum, on)).map(({ line }) => line));
  const total = readWhole(head.grandTotal);
  const status = readText(head.status) || "open";
  const { charges, delivery } = readGuestsAndCharges(head);
  const chargesAndTip = sumOfCharges(charges) + delivery.ongkir + readWhole(head.tip);
  const dishes = lines.reduce((sum, { qty, price }) => sum + qty * price, 0);
  return {
    salesNum,
    clientId: readText(head.client_id),
    lines,
    total,
    // The discount in the sale's header can't be used: it still includes discounts of dishes that
    // were voided or moved.
    discount: Math.max(0, dishes + chargesAndTip - total),
    due: status === "paid" ? undefined : Math.max(0, total - readWhole(head.paidAmount)),
    status,
  };
}
