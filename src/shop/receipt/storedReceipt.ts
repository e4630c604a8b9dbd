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
 * What the dishes of a sale cost, after the discounts on single dishes. `ownDiscounts`: the sum of
 * these discounts.
 */
type DishSums = { price: number; ownDiscounts: number };

const sumLines = (items: readonly CartLine[]): DishSums => ({
  price: items.reduce((sum, line) => sum + itemTotal(line), 0),
  ownDiscounts: items.reduce((sum, { discount = 0 }) => sum + discount, 0),
});

/**
 * Reads the charges of a stored sale from its header row. Leaves out the tax, which the prices
 * contain. The discount is only included if it is another till's sale, and only with `dishes`.
 */
export function readChargesOfHead(
  head: Record<string, SqlValue>,
  dishes?: DishSums,
): ReceiptCharges {
  const { charges, delivery } = readGuestsAndCharges(head);
  const discount = dishes ? readSentDiscount(head, dishes) : 0;
  return withoutEmptyFields({
    ...charges,
    ...delivery,
    tax: 0,
    tip: readCount(head.tip),
    discount,
  });
}

/**
 * The discount on another till's whole sale, as the backend has sent it. It can't be calculated
 * from the total, because this device may lack some charges. Returns 0 for a sale of this device:
 * it has all charges, but its `discount` contains the discounts of single dishes, even of dishes
 * that were voided or moved later.
 */
function readSentDiscount(
  head: Record<string, SqlValue>,
  { price, ownDiscounts }: DishSums,
): number {
  // Only sales that were made on this device have a `createdAt`.
  if (head.createdAt) return 0;
  // If the sale was changed here, the dishes with these discounts may have been voided.
  const discount = head.updatedAt ? 0 : readCount(head.discount) - ownDiscounts;
  const sent = Math.max(readCount(head.voucherAmount), discount);
  return Math.min(sent, price || sent);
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
  const { price, ownDiscounts } = sumLines(items);
  const known = items.length > 0 ? price + sumOfReceiptCharges(charges) : total;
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
  const charges = readChargesOfHead(head, sumLines(items));
  return {
    items,
    total,
    ...charges,
    ...findDiscountAndOtherOfLines(items, total, charges),
    ...withoutEmptyFields({ tax: readCount(head.tax) }),
    ...withoutEmptyFields({
      voucherCode: readText(head.voucherCode),
      clientId: readText(head.client_id),
    }),
  };
}
