import { readWhole } from "../../base/reading";

/** What is sold, as it stands in the cart. */
export type CartLine = {
  /** The id of the menu item, or "custom-<ms>" for one that the cashier made up. */
  id: string;
  name: string;
  /** Of one unit, without its modifiers. */
  basePrice: number;
  qty: number;
  /** Priced per unit. */
  modifiers?: readonly { name: string; price: number }[];
  /** On the whole line. */
  discount?: number;
  /** The discount that was agreed on, while the line is worth less. Only `discount` counts. */
  agreedDiscount?: number;
  /** For the kitchen. */
  note?: string;
  /** The name of the station that makes it, for what the cashier made up. */
  station?: string;
  /** It is still shown, but counts for nothing. */
  voided?: boolean;
};

export function unitPrice({ basePrice, modifiers = [] }: CartLine): number {
  return modifiers.reduce((sum, { price }) => sum + price, basePrice);
}

/** What the line is stored and sent with; the discount may take it below 0. */
export function lineSubtotal(line: CartLine): number {
  return readWhole(unitPrice(line) * line.qty - (line.discount ?? 0));
}

/** What the line adds to the bill. */
export function itemTotal(line: CartLine): number {
  return line.voided ? 0 : unitPrice(line) * line.qty - (line.discount ?? 0);
}
