import type { StockOptions } from "./stockOptions";

type CountedDish = { stock: number; online: boolean; track: boolean };
/** `stock`: null if it isn't counted. */
type DishStock = { stock: number | null };

/**
 * Whether a counted dish is sold out. If its stock isn't tracked, its mark stays as it was
 * (`before`). A tracked dish is sold out if no piece is left, unless its switch for the online menu
 * is on, or dishes may be sold when empty.
 */
export function isSoldOut(
  { stock, online, track }: CountedDish,
  { trackStock, allowSellEmpty }: Pick<StockOptions, "trackStock" | "allowSellEmpty">,
  before: boolean,
): boolean {
  if (!trackStock || !track) return before;
  return !allowSellEmpty && stock === 0 && !online;
}

/**
 * The warning for a dish's stock: "empty" if no piece is left, "low" if few are left and the user
 * wants such warnings. null if there are enough, or if the stock isn't counted.
 */
export function stockWarning(
  { stock }: DishStock,
  { lowWarn, lowLimit }: Pick<StockOptions, "lowWarn" | "lowLimit">,
): "empty" | "low" | null {
  if (stock === null) return null;
  if (stock === 0) return "empty";
  return lowWarn && stock <= (Number(lowLimit) || 0) ? "low" : null;
}

/** The number of dishes with a warning; 0 if warnings are switched off. */
export function countStockWarnings(
  items: readonly DishStock[],
  options: Pick<StockOptions, "lowWarn" | "lowLimit">,
): number {
  return options.lowWarn ? items.filter((item) => stockWarning(item, options) !== null).length : 0;
}
