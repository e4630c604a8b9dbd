/**
 * Calculates the receipt of a stored sale, so that its amounts add up even after dishes were voided
 * or moved.
 */

import { getDb, initDb, type SqlValue } from "../../base/db/database";
import { readCount, readText, readWhole } from "../../base/reading";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import type { ReceiptParams } from "../orders/params";
import { type CartLine, itemTotal } from "../sales/cartLine";
import { readGuestsAndCharges } from "../sales/guestsAndCharges";
import { querySaleHead, readSoldLines } from "../sales/storedOrder";
import { type ReceiptCharges, sumOfReceiptCharges } from "./charges";

/**
 * Reads the charges of a stored sale from its header row. Leaves out the tax, which the prices
 * contain, and the header's discount: it contains the discounts of single dishes, even of dishes
 * that were voided or moved later.
 */
export function readChargesOfHead(head: Record<string, SqlValue>): ReceiptCharges {
  const { charges, delivery } = readGuestsAndCharges(head);
  return withoutEmptyFields({ ...charges, ...delivery, tax: 0, tip: readCount(head.tip) });
}

/**
 * Explains the difference between a total and `known`, the sum of the dishes and charges. If the
 * total is lower, the difference is a discount, and is added to `discount`. If it is higher, the
 * difference is `other`: this device doesn't know all charges of other tills' sales.
 */
export function findDiscountAndOther(total: number, known: number, discount = 0) {
  const difference = total - known;
  return {
    discount: discount + Math.max(0, -difference),
    ...withoutEmptyFields({ other: Math.max(0, difference) }),
  };
}

/**
 * Like `findDiscountAndOther`, for a receipt with these lines. The returned discount also contains
 * the discounts of the lines.
 */
export function findDiscountAndOtherOfLines(
  items: readonly CartLine[],
  total: number,
  charges: ReceiptCharges,
) {
  const gross = items.reduce((sum, line) => sum + itemTotal(line), 0);
  const ownDiscounts = items.reduce((sum, line) => sum + (line.discount ?? 0), 0);
  const known = items.length > 0 ? gross + sumOfReceiptCharges(charges) : total;
  const rest = findDiscountAndOther(total, known, charges.discount);
  return { ...rest, discount: ownDiscounts + rest.discount };
}

/**
 * Reads the present dishes and amounts of a stored sale for its receipt. The payments aren't
 * included. Returns null if there is no such sale or it can't be read.
 */
export async function readStoredReceipt(salesNum: string): Promise<ReceiptParams | null> {
  try {
    await initDb();
    const head = await querySaleHead(salesNum, getDb());
    if (!head) return null;
    const lines = await readSoldLines(salesNum, getDb());
    return toReceiptParams(
      head,
      lines.map(({ line }) => line),
    );
  } catch {
    return null;
  }
}

function toReceiptParams(
  head: Record<string, SqlValue>,
  items: readonly CartLine[],
): ReceiptParams {
  const total = readWhole(head.grandTotal);
  const charges = readChargesOfHead(head);
  return {
    items,
    total,
    ...findDiscountAndOtherOfLines(items, total, charges),
    ...charges,
    ...withoutEmptyFields({ tax: readCount(head.tax) }),
    ...withoutEmptyFields({
      voucherCode: readText(head.voucherCode),
      clientId: readText(head.client_id),
    }),
  };
}
