import { type CartLine, lineSubtotal, unitPrice } from "../sales/cartLine";
import {
  divideVoucherAndFees,
  type PartlyPaidOrder,
  type VoucherAndFees,
} from "../sales/partlyPaidOrder";
import { isMarketplaceMode, normalizeSalesMode, toCashierMode } from "../sales/saleNames";
import type { OpenSale } from "../sales/storedSales";
import { type TotalsResult, totals } from "../sales/totals";
import { takePieces } from "./cartPieces";
import { activeLines, type CartLines, countActivePieces } from "./lines";
import type { PricedOrder } from "./order";
import { getTillSettings, type TillSettings } from "./tillSettings";

export type BillTotals = TotalsResult & {
  /** The number of pieces, without voided ones: 3 for two teas and one rice. */
  count: number;
  /** The number of voided lines. */
  voidedCount: number;
};

/** Calculates the order's total, discounts and charges. */
export function billTotals(order: PricedOrder, settings: TillSettings): BillTotals {
  const { lines, mode } = order;
  const active = activeLines(lines);
  const sum = (amountOf: (line: (typeof active)[number]) => number) =>
    active.reduce((total, line) => total + amountOf(line), 0);
  const { enabled, type, rate, fixed } = settings.service;
  return {
    ...totals({
      ...order,
      gross: sum((line) => unitPrice(line) * line.qty),
      discount: sum((line) => line.discount ?? 0),
      packaging: order.packaging ?? settings.packaging[mode] ?? 0,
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

/** The price of the dishes after their own discounts, but without the bill's voucher. */
export const worthBeforeVoucher = ({ subtotal, voucherAmt }: BillTotals) => subtotal + voucherAmt;

/**
 * Splits an order that is stored as a sale. `sold`: the dishes in that sale. `added`: the dishes
 * that were ordered later. Guests pay the two parts separately.
 */
export function divideOrderAtFirstPayment<B extends PricedOrder>(
  order: B,
  { lines, putOn }: PartlyPaidOrder,
) {
  const { left } = takePieces(order.lines, lines);
  const { sold, added } = divideVoucherAndFees(order, putOn);
  return {
    sold: { ...order, ...sold, lines: [...lines, ...left.filter(({ voided }) => voided)] },
    // A given packaging fee is that of the sold dishes.
    added: { ...order, ...added, packaging: undefined, lines: activeLines(left) },
  };
}

/**
 * Calculates the totals of the whole order. Payments aren't subtracted: for the amount that is
 * still due, use `amountDueFor`. After the first payment, a voucher reduces only one part: either
 * the dishes that were sold then, or those ordered later.
 */
export function orderTotals(
  order: PricedOrder,
  sale: OpenSale | undefined,
  settings: TillSettings,
): BillTotals {
  if (!sale?.sold) return billTotals(order, settings);
  const { sold, added } = divideOrderAtFirstPayment(order, sale.sold);
  const isSameMode = normalizeSalesMode(order.mode) === normalizeSalesMode(sale.salesMode);
  // The cashier may have changed the sales mode since the first payment. The sold dishes keep the
  // charges of the former mode.
  const before = isSameMode
    ? billTotals(sold, settings)
    : billTotals({ ...sold, mode: toCashierMode(sale.salesMode), packaging: undefined }, settings);
  const hasOtherVoucher = sold.voucher?.code !== order.voucher?.code;
  const { discountTotal, voucherAmt } = before;
  const soldTotals = hasOtherVoucher
    ? { ...before, discountTotal: discountTotal + voucherAmt, voucherAmt: 0, ongkirCut: 0 }
    : before;
  return added.lines.length > 0 ? addTotals(soldTotals, billTotals(added, settings)) : soldTotals;
}

function addTotals(a: BillTotals, b: BillTotals): BillTotals {
  const sums = Object.entries(a).map(([name, value]) => {
    const other = b[name as keyof BillTotals];
    const isSum = typeof value === "number" && typeof other === "number" && name !== "taxRate";
    return [name, isSum ? value + other : other];
  });
  return Object.fromEntries(sums) as BillTotals;
}

/** The amount that guests still have to pay for an order. `total`: the total of the whole order. */
export function amountDueFor(
  sale: OpenSale | undefined,
  order: PricedOrder,
  total: number,
): number {
  if (!sale) return total;
  if (!sale.sold) {
    const hasValidTotal = sale.paid > 0 || isSaleTotalValid(sale, order);
    return Math.max(0, (hasValidTotal ? sale.total : total) - sale.paid);
  }
  const { added } = divideOrderAtFirstPayment(order, sale.sold);
  return (
    unpaidAmountOf(sale) + (added.lines.length > 0 ? billTotals(added, getTillSettings()).total : 0)
  );
}

/**
 * The amount that guests still have to pay for a sale. Dishes that were ordered after the first
 * payment don't count.
 */
export const unpaidAmountOf = ({ total, paid }: OpenSale): number => Math.max(0, total - paid);

/**
 * Whether the total of the stored sale is still right for the order. Before the first payment, it
 * is wrong if the price of the dishes, the voucher, the sales mode or a typed fee has changed.
 * After that payment, it is wrong only if the order still has all sold dishes, and the price or
 * discount of one has changed.
 */
export function isSaleTotalValid(sale: OpenSale, order: PricedOrder): boolean {
  if (sale.sold) {
    const { taken, left } = takeSoldPieces(order.lines, sale.sold.lines);
    if (countActivePieces(taken) !== sale.pieces) return true;
    // A line can have sold pieces and new ones. A higher discount is taken off the new pieces. If
    // it is more than their price, the sold pieces would get cheaper too.
    const isDiscountTooHigh = discountOf([...taken, ...left]) < discountOf(order.lines);
    return priceOfLines(taken) === priceOfLines(sale.sold.lines) && !isDiscountTooHigh;
  }
  return priceOfLines(order.lines) === sale.subtotal && hasSameCharges(sale, order);
}

/**
 * Finds the sold pieces in the order's lines. If a line also has new pieces, a changed price
 * applies only to the new ones.
 */
function takeSoldPieces(lines: CartLines, sold: CartLines) {
  let left = lines;
  const taken = sold.flatMap((line) => {
    const before = left;
    const found = takePieces(before, [line]);
    left = found.left;
    const { basePrice, modifiers } = line;
    const withSoldPrice = (part: CartLine) =>
      before.includes(part) ? part : { ...part, basePrice, modifiers };
    return found.taken.map(withSoldPrice);
  });
  return { taken, left };
}

const discountOf = (lines: CartLines) => lines.reduce((sum, { discount = 0 }) => sum + discount, 0);

const priceOfLines = (lines: CartLines) =>
  activeLines(lines).reduce((sum, line) => sum + lineSubtotal(line), 0);

/**
 * Whether the order has the same voucher, typed fees and sales mode as its stored sale. Another
 * mode may have other charges.
 */
export function hasSameCharges(sale: OpenSale, { voucher, ongkir, mode }: PricedOrder): boolean {
  const isSame: Record<keyof VoucherAndFees | "mode", boolean> = {
    voucher: sale.voucherCode === (voucher?.code ?? ""),
    ongkir: sale.ongkir === ongkir,
    mode: normalizeSalesMode(sale.salesMode) === normalizeSalesMode(mode),
  };
  return Object.values(isSame).every(Boolean);
}
