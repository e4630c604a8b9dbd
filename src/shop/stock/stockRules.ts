import type { StockOptions } from "./stockOptions";

type Counted = { stock: number; online: boolean; track: boolean };
/** null: nobody has counted it. */
type Stocked = { stock: number | null };

/** Whether a dish is off sale once it has been counted. Where nobody tracks it, that stays as it was. */
export function isSoldOut(
  { stock, online, track }: Counted,
  { trackStock, allowSellEmpty }: Pick<StockOptions, "trackStock" | "allowSellEmpty">,
  before: boolean,
): boolean {
  if (!trackStock || !track) return before;
  return !allowSellEmpty && stock === 0 && !online;
}

/** What is said about how much there is left; null for enough, and for what nobody has counted. */
export function stockMark(
  { stock }: Stocked,
  { lowWarn, lowLimit }: Pick<StockOptions, "lowWarn" | "lowLimit">,
): "empty" | "low" | null {
  if (stock === null) return null;
  if (stock === 0) return "empty";
  return lowWarn && stock <= (Number(lowLimit) || 0) ? "low" : null;
}

/** How many dishes should be bought or made again. */
export function countLow(
  items: readonly Stocked[],
  options: Pick<StockOptions, "lowWarn" | "lowLimit">,
): number {
  return options.lowWarn ? items.filter((item) => stockMark(item, options) !== null).length : 0;
}
