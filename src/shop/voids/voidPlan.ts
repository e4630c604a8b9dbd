/** What a void comes to. The screen shows it before, and the void writes the same. */

import { isOpenSale } from "../../base/db/openSales";
import { readCount } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { type BillMoney, divideBill } from "../orders/billShares";
import { getTillSettings } from "../orders/tillSettings";
import type { PaidWith } from "../sales/backendMethod";
import { type Charges, chargeColumns } from "../sales/billRecords";
import { type CartLine, itemTotal } from "../sales/cartLine";
import type { DepositShare } from "../sales/depositRefunds";

export type SoldDish = {
  id: string;
  menuId: string | null;
  menuName: string | null;
  qty: number;
  /** Of one piece, without its extras. */
  price: number;
  discount: number;
  /** What the line comes to, with extras and discount. */
  subtotal: number;
  note?: string | undefined;
};

/** A stored sale as it now stands. */
export type SaleToVoid = {
  salesNum: string;
  status: string;
  branchId: string;
  table: string;
  total: number;
  charges: Charges;
  lines: readonly SoldDish[];
  /** All tenders, less what has been given back. */
  paid: number;
  /** The same one by one, and below 0 what has been given back. */
  tenders: readonly PaidWith[];
  /** How many guests have paid. */
  visits: number;
  /** That has taken something off it; else empty. */
  voucherCode: string;
  /** What members have paid of it from their deposits, in the order in which they get it back. */
  deposits: readonly DepositShare[];
};

/** Pieces of one dish, by its `menuDishId`. `like`: of the line that is most like this one. */
export type VoidLine = { id: string; qty: number; like?: CartLine };

/** A line as it stands after the void, and how much of it was taken off. */
export type VoidedDish = SoldDish & { taken: number };

export type VoidPlan = {
  lines: VoidedDish[];
  /** What the sale comes to less than before. */
  removed: number;
  newTotal: number;
  /** The columns of the sale's header that change with it. */
  money: BillMoney;
  /** What guests get back in all, deposits included. */
  refund: number;
  /** What of it goes back to deposits. */
  deposits: DepositShare[];
  /** Nothing is left of the sale. */
  isFull: boolean;
};

/** Without pieces, the whole sale is voided. The settings of the till have been read by then. */
export function planVoid(sale: SaleToVoid, pieces?: readonly VoidLine[]): VoidPlan {
  const lines = pieces ? voidPieces(sale.lines, pieces) : sale.lines.map(takeAll);
  const isFull = !pieces || (lines.some(({ taken }) => taken > 0) && lines.every(isGone));
  const money = moneyLeft(sale, lines);
  const newTotal = isFull ? 0 : money.grandTotal;
  return {
    lines,
    removed: sale.total - newTotal,
    newTotal,
    money,
    refund: Math.max(0, sale.paid - newTotal),
    deposits: depositsBack(sale, newTotal),
    isFull,
  };
}

/** Once all is paid, the charges stay. Until then they follow the dishes, as they do to another table. */
function moneyLeft(sale: SaleToVoid, lines: readonly SoldDish[]): BillMoney {
  const { total, paid, visits, charges } = sale;
  const left = sumOf(lines);
  const all = sumOf(sale.lines);
  const worth = { moved: all - left, all };
  if (!isOpenSale(sale)) {
    // Each dish takes the tax along that its price contains.
    const tax = roundHalfUp((charges.tax * left) / (all || 1));
    return { tax, grandTotal: Math.max(0, total - worth.moved) };
  }
  const before = { ...chargeColumns(charges), grandTotal: total };
  const { roundStep } = getTillSettings();
  const rest = total - paid;
  // The bill and each guest's share were rounded for themselves: nobody owes or gets back what that makes. Of a step that
  // is the smallest unit, half is nothing: a dollar off is a dollar.
  const rounding = Math.floor(roundStep / 2) * (1 + Math.max(1, visits));
  const prices = lines.map(({ subtotal, qty }) => subtotal / qty).filter((price) => price > 0);
  return divideBill(before, {}, worth, (gone) => {
    const owed = rest - gone;
    // Never a whole dish.
    if (Math.abs(owed) < rounding && owed < Math.min(...prices)) return rest;
    return Math.min(total, roundHalfUp(gone / roundStep) * roundStep);
  }).source;
}

/** What members get back when no more than `paid` stays paid: deposits are the last to go back. */
export function depositsBack(
  { deposits, paid: paidBefore }: Pick<SaleToVoid, "deposits" | "paid">,
  paid: number,
): DepositShare[] {
  const all = deposits.reduce((sum, { amount }) => sum + amount, 0);
  let returned = Math.max(0, all - paidBefore);
  let due = Math.max(0, all - Math.min(paid, paidBefore)) - returned;
  const back: DepositShare[] = [];
  for (const share of deposits) {
    const { amount } = share;
    const had = Math.min(amount, returned);
    const gets = Math.min(amount - had, due);
    returned -= had;
    due -= gets;
    if (gets > 0) back.push({ ...share, amount: gets });
  }
  return back;
}

/** Lines of one dish are voided together, whatever their extras. */
export const menuDishId = ({ id, menuId }: Pick<SoldDish, "id" | "menuId">) => menuId || id;

export type DishToVoid = { id: string; name: string; price: number; qty: number };

/** The dishes of which there are pieces to void, in the order in which they were sold. */
export function listDishes(lines: readonly SoldDish[]): DishToVoid[] {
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

/** What a void takes off, line by line. Charges that go back with the last dish are shared among them. */
export function listTaken(
  { lines }: Pick<SaleToVoid, "lines">,
  plan: VoidPlan,
): { name: string; qty: number; price: number }[] {
  const worth = sumOf(lines) - sumOf(plan.lines);
  const share = worth > 0 ? plan.removed / worth : 0;
  let takenOff = 0;
  let listed = 0;
  return plan.lines.flatMap(({ menuName, taken, subtotal }, index) => {
    takenOff += ((lines[index]?.subtotal ?? 0) - subtotal) * share;
    // Each line in whole units, and all of them as much as was taken off.
    const amount = roundHalfUp(takenOff) - listed;
    listed += amount;
    return taken > 0 ? [{ name: menuName ?? "-", qty: taken, price: amount / taken }] : [];
  });
}

function voidPieces(lines: readonly SoldDish[], pieces: readonly VoidLine[]): VoidedDish[] {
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
    const gone = taken.get(line) ?? 0;
    if (gone === 0) return { ...line, taken: 0 };
    const qty = readCount(line.qty) - gone;
    const left = qty / readCount(line.qty);
    const discount = roundHalfUp(line.discount * left);
    const subtotal = roundHalfUp(line.subtotal * left);
    return { ...line, taken: gone, qty, discount, subtotal };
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

const takeAll = (line: SoldDish): VoidedDish => {
  return { ...line, taken: line.qty, qty: 0, discount: 0, subtotal: 0 };
};

const isGone = ({ qty }: SoldDish) => qty === 0;

const sumOf = (lines: readonly SoldDish[]) =>
  lines.reduce((sum, { subtotal }) => sum + subtotal, 0);
