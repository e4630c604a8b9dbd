/** What a stored sale comes to, so that its receipt adds up also after dishes were voided or have moved. */

import { getDb, initDb, type SqlValue } from "../../base/db/database";
import { readCount, readText, readWhole } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import type { ReceiptParams } from "../orders/params";
import { readHead } from "../sales/billRecords";
import { type CartLine, itemTotal } from "../sales/cartLine";
import { queryHead, readSoldLines } from "../sales/storedOrder";
import { addedBy, type ReceiptCharges } from "./charges";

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

/** On a receipt, the discount contains those of the dishes. */
export function balanceLines(items: readonly CartLine[], total: number, charges: ReceiptCharges) {
  const gross = items.reduce((sum, line) => sum + itemTotal(line), 0);
  const ownDiscounts = items.reduce((sum, line) => sum + (line.discount ?? 0), 0);
  const known = items.length > 0 ? gross + addedBy(charges) : total;
  const rest = balance(total, known, charges.discount);
  return { ...rest, discount: ownDiscounts + rest.discount };
}

/** What the sale comes to, as it stands now; null also when the database can't tell. */
export async function readStoredBill(salesNum: string): Promise<ReceiptParams | null> {
  try {
    await initDb();
    const head = await queryHead(salesNum, getDb());
    if (!head) return null;
    const lines = await readSoldLines(salesNum, getDb());
    return billOf(
      head,
      lines.map(({ line }) => line),
    );
  } catch {
    return null;
  }
}

function billOf(head: Record<string, SqlValue>, items: readonly CartLine[]): ReceiptParams {
  const total = readWhole(head.grandTotal);
  const charges = chargesOfHead(head);
  return {
    // What the header calls discount no longer fits once a dish was voided or has moved.
    items,
    total,
    ...balanceLines(items, total, charges),
    ...charges,
    ...whatCounts({ tax: readCount(head.tax) }),
    ...whatCounts({ voucherCode: readText(head.voucherCode), clientId: readText(head.client_id) }),
  };
}
