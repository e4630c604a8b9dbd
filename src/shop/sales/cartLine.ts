import { readWhole } from "../../base/reading";

/** A line of a bill: a dish with its quantity and extras. */
export type CartLine = {
  /** Usually the id of the menu item. "custom-<ms>" for a dish that the cashier typed in. */
  id: string;
  name: string;
  /** The price of one piece, without `modifiers`. */
  basePrice: number;
  qty: number;
  /** The extras. Each price is for one piece. */
  modifiers?: readonly { name: string; price: number }[];
  /** The discount on the whole line. */
  discount?: number;
  /**
   * The full discount that the cashier has set, while the line costs less than that. Only
   * `discount` is subtracted.
   */
  agreedDiscount?: number;
  /** A note for the kitchen. */
  note?: string;
  /** The name of the station that prepares the dish. Only for dishes that the cashier typed in. */
  station?: string;
  /** A voided line is still shown, but costs nothing. */
  voided?: boolean;
};

export function unitPrice({ basePrice, modifiers = [] }: CartLine): number {
  return modifiers.reduce((sum, { price }) => sum + price, basePrice);
}

/**
 * The price of the line as it is stored. Negative if the discount is more than the dishes cost. A
 * voided line still has its price here; `itemTotal` returns 0 for it.
 */
export function lineSubtotal(line: CartLine): number {
  return readWhole(unitPrice(line) * line.qty - (line.discount ?? 0));
}

/** What the line adds to the bill: nothing if it is voided. */
export function itemTotal(line: CartLine): number {
  return line.voided ? 0 : unitPrice(line) * line.qty - (line.discount ?? 0);
}
