import { isOpenSale } from "../../base/db/openSales";
import { readCount } from "../../base/reading";
import { takePieces } from "../orders/cartPieces";
import { activeLines, type CartLines, countDish } from "../orders/lines";
import { loadSaleToVoid } from "./saleToVoid";
import { listDishes, planVoid, type SaleToVoid, type VoidLine } from "./voidPlan";
import { explainBack, type WayBack } from "./waysBack";

/** What a change of an order takes off its sale, of which guests have paid a part. */
export type SoldPieces = {
  pieces: readonly VoidLine[];
  /** What the sale comes to less, and how money goes back. */
  voided: number;
  back: readonly WayBack[];
};

/** A voucher that was used up for it has paid too. */
export const isUnpaid = ({ paid, voucherCode }: Pick<SaleToVoid, "paid" | "voucherCode">) =>
  paid === 0 && voucherCode === "";

/**
 * null as long as nobody has paid, or when only dishes go that were ordered since: these leave freely. Rejects when
 * the database can't tell.
 */
export async function findSoldPieces(
  salesNum: string,
  before: CartLines,
  after: CartLines,
): Promise<SoldPieces | null> {
  const sale = salesNum ? await loadSaleToVoid(salesNum) : null;
  if (!sale || !isOpenSale(sale) || isUnpaid(sale)) return null;
  const gone = takePieces(activeLines(before), activeLines(after)).left;
  const pieces = listDishes(sale.lines).flatMap(({ id, qty }) => {
    const had = Math.min(qty, countDish(before, id));
    let sold = readCount(had - countDish(after, id));
    return gone.flatMap((like): VoidLine[] => {
      const taken = like.id === id ? Math.min(sold, like.qty) : 0;
      sold -= taken;
      return taken > 0 ? [{ id, qty: taken, like }] : [];
    });
  });
  if (pieces.length === 0) return null;
  const plan = planVoid(sale, pieces);
  return { pieces, voided: plan.removed, back: explainBack(sale, plan) };
}
