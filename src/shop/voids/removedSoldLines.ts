import { getDb } from "../../base/db/database";
import { isOpenSale } from "../../base/db/openSales";
import { dishKey, takePieces } from "../orders/cartPieces";
import { activeLines, type CartLines, withDiscount } from "../orders/lines";
import type { CartLine } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";
import { planRefundsWithVoucher, type RefundPart } from "./refunds";
import { loadSaleToVoid } from "./saleToVoid";
import { planVoid, type SaleToVoid, type VoidLine } from "./voidPlan";

/**
 * The dishes that a change of an order removes. Those in `pieces` were sold, so they have to be
 * voided in the stored sale.
 */
export type RemovedSoldLines = {
  pieces: readonly VoidLine[];
  /**
   * Dishes that are removed too, but that were ordered after the sale was stored. They need no
   * void.
   */
  added: CartLines;
  /** The amount by which the sale's total falls. */
  voided: number;
  /** How the guests get their money back. */
  back: readonly RefundPart[];
};

/** Whether nothing was paid for the sale yet. A used voucher counts as a payment. */
export const hasNoPayment = ({ paid, voucherCode }: Pick<SaleToVoid, "paid" | "voucherCode">) =>
  paid === 0 && voucherCode === "";

/**
 * Finds the dishes of the stored sale that a change of the order removes. Returns null if the order
 * has no open sale, or if the change removes none of the sale's dishes. Rejects if the database
 * fails.
 */
export async function findRemovedSoldLines(
  salesNum: string,
  before: CartLines,
  after: CartLines,
): Promise<RemovedSoldLines | null> {
  const sale = salesNum ? await loadSaleToVoid(salesNum) : null;
  if (!sale || !isOpenSale(sale)) return null;
  const lines = activeLines(before);
  const sold = (await readSoldLines(salesNum, getDb())).map(({ line }) => line);
  const added = takePieces(lines, sold).left;
  const removed = takePieces(lines, activeLines(after)).left;
  const removedSold = removeSameDishes(removed, added);
  if (removedSold.length === 0) return null;
  const pieces = removedSold.map((like) => ({ id: like.id, qty: like.qty, like }));
  const plan = planVoid(sale, pieces);
  return {
    pieces,
    added: takePieces(removed, removedSold).left,
    voided: plan.removed,
    back: planRefundsWithVoucher(sale, plan),
  };
}

/**
 * Removes `pieces` from `lines`, but only from lines with the same price, extras and note. A hot
 * tea that was ordered later doesn't count as a sold iced tea.
 */
function removeSameDishes(lines: CartLines, pieces: CartLines): CartLines {
  return [...new Set(lines.map(dishKey))].flatMap((key) => {
    const isSame = (line: CartLine) => dishKey(line) === key;
    return takePieces(lines.filter(isSame), pieces.filter(isSame)).left;
  });
}

/**
 * Restores the sold price and discount of a line once only its sold pieces are left. Otherwise, a
 * price that was entered for pieces that were added later would also apply to the sold ones, and
 * these couldn't be paid.
 */
export function keepSoldPrices(before: CartLines, after: CartLines, sold: CartLines): CartLines {
  return after.map((line) => {
    if (before.includes(line)) return line;
    const isSameLine = ({ id, qty, note }: CartLine) =>
      id === line.id && qty === line.qty && note === line.note;
    const otherLines = activeLines(after).filter((each) => each !== line);
    const soldLine = takePieces(sold, otherLines).left.find(isSameLine);
    if (!soldLine) return line;
    const { basePrice, modifiers, discount = 0 } = soldLine;
    return withDiscount({ ...line, basePrice, modifiers }, discount);
  });
}
