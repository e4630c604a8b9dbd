import { getDb } from "../../base/db/database";
import { isOpenSale } from "../../base/db/openSales";
import { dishKey, takePieces } from "../orders/cartPieces";
import { activeLines, type CartLines, withDiscount } from "../orders/lines";
import type { CartLine } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";
import { loadSaleToVoid } from "./saleToVoid";
import { planVoid, type SaleToVoid, type VoidLine } from "./voidPlan";
import { explainBack, type WayBack } from "./waysBack";

/** What a change of an order takes off its sale. */
export type SoldPieces = {
  pieces: readonly VoidLine[];
  /** What was ordered since, and goes with them. */
  added: CartLines;
  /** What the sale comes to less, and how money goes back. */
  voided: number;
  back: readonly WayBack[];
};

/** A voucher that was used up for it has paid too. */
export const isUnpaid = ({ paid, voucherCode }: Pick<SaleToVoid, "paid" | "voucherCode">) =>
  paid === 0 && voucherCode === "";

/**
 * null as long as nothing was sold, or when only dishes go that were ordered since: these leave freely. Rejects when
 * the database can't tell.
 */
export async function findSoldPieces(
  salesNum: string,
  before: CartLines,
  after: CartLines,
): Promise<SoldPieces | null> {
  const sale = salesNum ? await loadSaleToVoid(salesNum) : null;
  if (!sale || !isOpenSale(sale)) return null;
  const lines = activeLines(before);
  const sold = (await readSoldLines(salesNum, getDb())).map(({ line }) => line);
  const added = takePieces(lines, sold).left;
  const gone = takePieces(lines, activeLines(after)).left;
  const goneSold = without(gone, added);
  if (goneSold.length === 0) return null;
  const pieces = goneSold.map((like) => ({ id: like.id, qty: like.qty, like }));
  const plan = planVoid(sale, pieces);
  return {
    pieces,
    added: takePieces(gone, goneSold).left,
    voided: plan.removed,
    back: explainBack(sale, plan),
  };
}

/** Another line of the dish is none of these: a hot tea that was ordered since frees no iced one. */
function without(lines: CartLines, pieces: CartLines): CartLines {
  return [...new Set(lines.map(dishKey))].flatMap((key) => {
    const isSame = (line: CartLine) => dishKey(line) === key;
    return takePieces(lines.filter(isSame), pieces.filter(isSame)).left;
  });
}

/**
 * With the last new piece of a line goes the price or discount that was typed for it: else it would stand on what was sold,
 * which can't be paid then.
 */
export function keepSoldPrices(before: CartLines, after: CartLines, sold: CartLines): CartLines {
  return after.map((line) => {
    if (before.includes(line)) return line;
    const isLeft = ({ id, qty, note }: CartLine) =>
      id === line.id && qty === line.qty && note === line.note;
    const others = activeLines(after).filter((each) => each !== line);
    const own = takePieces(sold, others).left.find(isLeft);
    if (!own) return line;
    const { basePrice, modifiers, discount = 0 } = own;
    return withDiscount({ ...line, basePrice, modifiers }, discount);
  });
}
