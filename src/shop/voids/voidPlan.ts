/**
 * Calculates the result of a void: the remaining lines, the new total and the refund. The screen
 * shows the result before the void, and the void calculates it in the same way.
 */

import { isOpenSale } from "../../base/db/openSales";
import { readCount } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { type BillAmounts, divideBillAmounts } from "../orders/divideBillAmounts";
import { getTillSettings } from "../orders/tillSettings";
import type { MethodAmount } from "../sales/backendMethod";
import { type CartLine, itemTotal } from "../sales/cartLine";
import type { DepositPayment } from "../sales/depositRefunds";
import { type Charges, chargeColumns, sumOfCharges } from "../sales/guestsAndCharges";

export type SoldDish = {
  id: string;
  menuId: string | null;
  menuName: string | null;
  qty: number;
  /** The price of one piece, without extras. */
  price: number;
  discount: number;
  /** The price of the whole line, with extras and discount. */
  subtotal: number;
  note?: string | undefined;
};

/**
 * A stored sale. Dishes that were voided one by one have a lower `qty` in `lines`, or 0. If the
 * whole sale was voided in one step, `lines` is unchanged.
 */
export type SaleToVoid = {
  salesNum: string;
  status: string;
  /** The time of the sale in milliseconds since 1970; missing if it isn't known. */
  soldAt?: number;
  branchId: string;
  table: string;
  total: number;
  charges: Charges;
  lines: readonly SoldDish[];
  /** The sum of all payments, minus refunds. */
  paid: number;
  /** All payments. Refunds have a negative amount. */
  tenders: readonly MethodAmount[];
  /**
   * How many times guests have paid or got a refund, as far as this device has stored it. Payments
   * that were made together count once.
   */
  visits: number;
  /**
   * The code of the used voucher that has reduced the price of the dishes; empty if there is none.
   */
  voucherCode: string;
  /** The amounts that members have paid from their deposits. The first one is refunded first. */
  deposits: readonly DepositPayment[];
};

/** Whether this device has stored a refund of the sale, by this till or another one. */
export const hasRefund = ({ tenders }: Pick<SaleToVoid, "tenders">) =>
  tenders.some(({ amount }) => amount < 0);

/**
 * Pieces of one dish that are to be voided. `id`: the dish's `menuDishId`. `like`: the line on the
 * bill. The sale's line that is most like it is voided first.
 */
export type VoidLine = { id: string; qty: number; like?: CartLine };

/** A line after the void. `taken`: the number of voided pieces. */
export type LineAfterVoid = SoldDish & { taken: number };

export type VoidPlan = {
  lines: LineAfterVoid[];
  /** The amount by which the sale's total falls. */
  removed: number;
  newTotal: number;
  /** The new amounts for the sale's row in `tr_saleshead`. Not used if the sale is void. */
  money: BillAmounts;
  /**
   * The amount by which the payments exceed the new total. It includes deposits, and also payments
   * by voucher that aren't refunded.
   */
  refund: number;
  /** The part of the refund that goes back to members' deposits. */
  deposits: DepositPayment[];
  /** Whether no dish is left, so that the sale is void. */
  isFull: boolean;
};

/**
 * Calculates the void of these pieces, or of the whole sale if `pieces` is missing. For a sale that
 * is already void, nothing is refunded. Call `loadTillSettingsOnce` first.
 */
export function planVoid(stored: SaleToVoid, pieces?: readonly VoidLine[]): VoidPlan {
  // A sale that a live message has made void still has its amounts.
  const sale = stored.status === "void" ? { ...stored, total: 0, paid: 0 } : stored;
  const lines = pieces ? voidPieces(sale.lines, pieces) : sale.lines.map(voidWholeLine);
  const isFull = !pieces || (lines.some(({ taken }) => taken > 0) && lines.every(isFullyVoided));
  const money = lowerTaxWithTotal(sale, calculateRemainingAmounts(sale, lines));
  const newTotal = isFull ? 0 : money.grandTotal;
  return {
    lines,
    removed: sale.total - newTotal,
    newTotal,
    money,
    refund: Math.max(0, sale.paid - newTotal),
    deposits: listDepositRefunds(sale, newTotal),
    isFull,
  };
}

/**
 * The sale's total and charges after the void. If the sale is fully paid, the tax is the only
 * charge that falls with the dishes. If it isn't, the same charges fall as when dishes move to
 * another table (`divideBillAmounts`).
 */
function calculateRemainingAmounts(sale: SaleToVoid, lines: readonly SoldDish[]): BillAmounts {
  const { total, paid, visits, charges } = sale;
  const left = sumSubtotals(lines);
  const all = sumSubtotals(sale.lines);
  const worth = { moved: all - left, all };
  if (!isOpenSale(sale)) {
    // The prices contain the tax, so it falls with the dishes.
    const tax = roundHalfUp((charges.tax * left) / (all || 1));
    return { tax, grandTotal: Math.max(0, total - worth.moved) };
  }
  const before = { ...chargeColumns(charges), grandTotal: total };
  const { roundStep } = getTillSettings();
  const rest = total - paid;
  // The bill and each guest's share were rounded separately. A difference that comes from this is
  // neither due nor refunded. Half a step is rounded down: with a step of 1, each difference is a
  // real amount.
  const rounding = Math.floor(roundStep / 2) * (1 + Math.max(1, visits));
  const prices = lines.map(({ subtotal, qty }) => subtotal / qty).filter((price) => price > 0);
  return divideBillAmounts(before, {}, worth, (removed) => {
    const amountDue = rest - removed;
    // A difference as large as a dish isn't from rounding.
    if (Math.abs(amountDue) < rounding && amountDue < Math.min(...prices)) return rest;
    return Math.min(total, roundHalfUp(removed / roundStep) * roundStep);
  }).source;
}

/**
 * Lowers the tax with the total if a voucher has reduced the price of the dishes. The voucher isn't
 * divided among them, so the total falls faster than their price.
 */
function lowerTaxWithTotal(
  { total, charges, lines }: SaleToVoid,
  remaining: BillAmounts,
): BillAmounts {
  const isReduced = total - sumOfCharges(charges) < sumSubtotals(lines);
  if (!isReduced) return remaining;
  const { tax = 0, grandTotal } = remaining;
  return {
    ...remaining,
    tax: Math.min(tax, roundHalfUp((charges.tax * grandTotal) / (total || 1))),
  };
}

/**
 * The amounts that members get back on their deposits if only `paid` of the sale stays paid. Other
 * payments are refunded before deposits.
 */
export function listDepositRefunds(
  { deposits, paid: paidBefore }: Pick<SaleToVoid, "deposits" | "paid">,
  paid: number,
): DepositPayment[] {
  const all = deposits.reduce((sum, { amount }) => sum + amount, 0);
  let returned = Math.max(0, all - paidBefore);
  let due = Math.max(0, all - Math.min(paid, paidBefore)) - returned;
  const refunds: DepositPayment[] = [];
  for (const share of deposits) {
    const { amount } = share;
    const alreadyRefunded = Math.min(amount, returned);
    const newRefund = Math.min(amount - alreadyRefunded, due);
    returned -= alreadyRefunded;
    due -= newRefund;
    if (newRefund > 0) refunds.push({ ...share, amount: newRefund });
  }
  return refunds;
}

/**
 * The id by which a dish is voided. All lines of a dish on the menu have the same one, even if
 * their extras differ.
 */
export const menuDishId = ({ id, menuId }: Pick<SoldDish, "id" | "menuId">) => menuId || id;

export type DishToVoid = { id: string; name: string; price: number; qty: number };

/** Lists the dishes that can still be voided, in the sequence in which they were sold. */
export function listVoidableDishes(lines: readonly SoldDish[]): DishToVoid[] {
  const dishes = new Map<string, DishToVoid>();
  for (const line of lines) {
    const qty = readCount(line.qty);
    if (qty === 0) continue;
    const id = menuDishId(line);
    const dish = dishes.get(id) ?? {
      id,
      name: line.menuName ?? "-",
      price: roundHalfUp(line.price),
      qty: 0,
    };
    dishes.set(id, { ...dish, qty: dish.qty + qty });
  }
  return [...dishes.values()];
}

/**
 * Lists the voided lines with the price of one piece. The prices add up to `plan.removed`. So they
 * may include charges, or be lower because of a voucher.
 */
export function listVoidedLines(
  { lines }: Pick<SaleToVoid, "lines">,
  plan: VoidPlan,
): { name: string; qty: number; price: number }[] {
  const worth = sumSubtotals(lines) - sumSubtotals(plan.lines);
  const share = worth > 0 ? plan.removed / worth : 0;
  let removedSoFar = 0;
  let listed = 0;
  return plan.lines.flatMap(({ menuName, taken, subtotal }, index) => {
    removedSoFar += ((lines[index]?.subtotal ?? 0) - subtotal) * share;
    // Rounds each line to whole units in such a way that their sum is exactly the removed amount.
    const amount = roundHalfUp(removedSoFar) - listed;
    listed += amount;
    return taken > 0 ? [{ name: menuName ?? "-", qty: taken, price: amount / taken }] : [];
  });
}

function voidPieces(lines: readonly SoldDish[], pieces: readonly VoidLine[]): LineAfterVoid[] {
  const taken = new Map<SoldDish, number>();
  for (const { id, qty, like } of pieces) {
    let wanted = readCount(qty);
    for (const line of sortByLikeness(lines, like)) {
      const before = taken.get(line) ?? 0;
      const more = menuDishId(line) === id ? Math.min(wanted, readCount(line.qty) - before) : 0;
      taken.set(line, before + more);
      wanted -= more;
    }
  }
  return lines.map((line) => {
    const removed = taken.get(line) ?? 0;
    if (removed === 0) return { ...line, taken: 0 };
    const qty = readCount(line.qty) - removed;
    const left = qty / readCount(line.qty);
    const discount = roundHalfUp(line.discount * left);
    const subtotal = roundHalfUp(line.subtotal * left);
    return { ...line, taken: removed, qty, discount, subtotal };
  });
}

function sortByLikeness(lines: readonly SoldDish[], like?: CartLine): readonly SoldDish[] {
  if (!like) return lines;
  const { note = "", qty } = like;
  const worth = itemTotal(like) / qty;
  const distance = (line: SoldDish) => Math.abs(line.subtotal / (line.qty || 1) - worth);
  const hasOtherNote = (line: SoldDish) => Number((line.note ?? "") !== note);
  return [...lines].sort((a, b) => hasOtherNote(a) - hasOtherNote(b) || distance(a) - distance(b));
}

const voidWholeLine = (line: SoldDish): LineAfterVoid => {
  return { ...line, taken: line.qty, qty: 0, discount: 0, subtotal: 0 };
};

const isFullyVoided = ({ qty }: SoldDish) => qty === 0;

const sumSubtotals = (lines: readonly SoldDish[]) =>
  lines.reduce((sum, { subtotal }) => sum + subtotal, 0);
