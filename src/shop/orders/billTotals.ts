import { type CartLine, lineSubtotal, unitPrice } from "../sales/cartLine";
import { cashierMode, isMarketplaceMode, normalizeSalesMode } from "../sales/saleNames";
import { dividePutOn, type SoldOrder } from "../sales/soldWith";
import type { OpenSale } from "../sales/storedSales";
import { type TotalsResult, totals } from "../sales/totals";
import type { Bill } from "./bill";
import { takePieces } from "./cartPieces";
import { activeLines, type CartLines, countCharged } from "./lines";
import { getTillSettings, type TillSettings } from "./tillSettings";

export type BillTotals = TotalsResult & {
  /** Pieces that are charged. */
  count: number;
  /** Lines that aren't. */
  voidedCount: number;
};

type Counted = Pick<Bill, "lines" | "mode" | "voucher" | "ongkir">;

/** What the bill comes to. Without a packaging fee of its own it has the one of its sales mode. */
export function billTotals(
  { lines, mode, voucher, ongkir }: Counted,
  settings: TillSettings,
  packaging = settings.packaging[mode] ?? 0,
): BillTotals {
  const active = activeLines(lines);
  const sum = (amountOf: (line: (typeof active)[number]) => number) =>
    active.reduce((total, line) => total + amountOf(line), 0);
  const { enabled, type, rate, fixed } = settings.service;
  return {
    ...totals({
      gross: sum((line) => unitPrice(line) * line.qty),
      discount: sum((line) => line.discount ?? 0),
      voucher,
      ongkir,
      packaging,
      qelOrder: isMarketplaceMode(mode),
      taxRate: settings.taxRate,
      serviceEnabled: enabled,
      serviceType: type,
      serviceRate: rate,
      serviceFixed: fixed,
      roundStep: settings.roundStep,
    }),
    count: sum(({ qty }) => qty),
    voidedCount: lines.length - active.length,
  };
}

/** By what a voucher is judged: it takes the place of the one that the bill has. */
export const worthBeforeVoucher = ({ subtotal, voucherAmt }: BillTotals) => subtotal + voucherAmt;

/** What of an order guests have begun to pay, as it was sold, and what was ordered since. The latter is paid apart. */
export function divideOrder<B extends Counted>(order: B, { lines, putOn }: SoldOrder) {
  const { left } = takePieces(order.lines, lines);
  const { sold, added } = dividePutOn(order, putOn);
  return {
    sold: { ...order, ...sold, lines: [...lines, ...left.filter(({ voided }) => voided)] },
    added: { ...order, ...added, lines: activeLines(left) },
  };
}

/** What the order comes to, as it will be paid: a voucher counts for what it was put on. */
export function orderTotals(
  order: Counted,
  sale: OpenSale | undefined,
  settings: TillSettings,
  packaging?: number,
): BillTotals {
  if (!sale?.sold) return billTotals(order, settings, packaging);
  const { sold, added } = divideOrder(order, sale.sold);
  const isSameMode = normalizeSalesMode(order.mode) === normalizeSalesMode(sale.salesMode);
  // Its charges stay those of the mode in which it was sold.
  const before = isSameMode
    ? billTotals(sold, settings, packaging)
    : billTotals({ ...sold, mode: cashierMode(sale.salesMode) }, settings);
  const isOther = sold.voucher?.code !== order.voucher?.code;
  const { discountTotal, voucherAmt } = before;
  const former = isOther
    ? { ...before, discountTotal: discountTotal + voucherAmt, voucherAmt: 0, ongkirCut: 0 }
    : before;
  return added.lines.length > 0 ? addTotals(former, billTotals(added, settings)) : former;
}

function addTotals(a: BillTotals, b: BillTotals): BillTotals {
  const sums = Object.entries(a).map(([name, value]) => {
    const other = b[name as keyof BillTotals];
    const isSum = typeof value === "number" && typeof other === "number" && name !== "taxRate";
    return [name, isSum ? value + other : other];
  });
  return Object.fromEntries(sums) as BillTotals;
}

/** What is still owed in all of an order that comes to `total`. */
export function stillOwed(sale: OpenSale | undefined, order: Counted, total: number): number {
  if (!sale) return total;
  if (!sale.sold) {
    const isSold = sale.paid > 0 || isAsSold(sale, order);
    return Math.max(0, (isSold ? sale.total : total) - sale.paid);
  }
  const { added } = divideOrder(order, sale.sold);
  return restOf(sale) + (added.lines.length > 0 ? billTotals(added, getTillSettings()).total : 0);
}

/** What is still owed of what was sold. */
export const restOf = ({ total, paid }: OpenSale): number => Math.max(0, total - paid);

/**
 * Whether the sale says what the order comes to. Once a part is paid only another price stands against that; before, the
 * sale follows its bill.
 */
export function isAsSold(sale: OpenSale, order: Counted): boolean {
  if (sale.sold) {
    const { taken, left } = takeSold(order.lines, sale.sold.lines);
    if (countCharged(taken) !== sale.pieces) return true;
    // A discount belongs to the new pieces of its line, and may be more than these come to.
    const isCut = discountOf([...taken, ...left]) < discountOf(order.lines);
    return worthOf(taken) === worthOf(sale.sold.lines) && !isCut;
  }
  return (
    worthOf(order.lines) === sale.subtotal &&
    sale.voucherCode === (order.voucher?.code ?? "") &&
    isSoldFor(sale, order)
  );
}

/** Of a line that has more pieces than were sold, another price is the one of the new ones. */
function takeSold(lines: CartLines, sold: CartLines) {
  let left = lines;
  const taken = sold.flatMap((line) => {
    const before = left;
    const found = takePieces(before, [line]);
    left = found.left;
    const { basePrice, modifiers } = line;
    const asSold = (part: CartLine) =>
      before.includes(part) ? part : { ...part, basePrice, modifiers };
    return found.taken.map(asSold);
  });
  return { taken, left };
}

const discountOf = (lines: CartLines) => lines.reduce((sum, { discount = 0 }) => sum + discount, 0);

const worthOf = (lines: CartLines) =>
  activeLines(lines).reduce((sum, line) => sum + lineSubtotal(line), 0);

/** Another sales mode has other charges. */
export const isSoldFor = (
  sale: Pick<OpenSale, "salesMode" | "ongkir">,
  { mode, ongkir }: Pick<Bill, "mode" | "ongkir">,
) => normalizeSalesMode(mode) === normalizeSalesMode(sale.salesMode) && ongkir === sale.ongkir;
