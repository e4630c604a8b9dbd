import { lineSubtotal, unitPrice } from "../sales/cartLine";
import { isMarketplaceMode } from "../sales/saleNames";
import type { OpenSale } from "../sales/storedSales";
import { type TotalsResult, totals } from "../sales/totals";
import type { Bill } from "./bill";
import { activeLines } from "./lines";
import type { TillSettings } from "./tillSettings";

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

/**
 * What is still to be paid of an order that comes to `total`. Once a part is paid, the sale says what it comes
 * to, whatever voucher was put on the order since, unless that has other dishes.
 */
export function stillOwed(sale: OpenSale | undefined, order: Ordered, total: number): number {
  return sale ? Math.max(0, (totalOfSale(sale, order) ?? total) - sale.paid) : total;
}

export const isAsSold = (sale: OpenSale, order: Ordered) => totalOfSale(sale, order) !== null;

type Ordered = Pick<Bill, "lines" | "voucher">;

/** null with other dishes. As long as nothing was paid, also with fewer, or another voucher: the sale follows the bill. */
function totalOfSale(sale: OpenSale, { lines, voucher }: Ordered): number | null {
  const charged = activeLines(lines);
  const gone = sale.subtotal - charged.reduce((sum, line) => sum + lineSubtotal(line), 0);
  const isFewer = charged.reduce((sum, { qty }) => sum + qty, 0) < sale.pieces;
  const isSold =
    sale.paid > 0
      ? gone === 0 || (gone > 0 && isFewer)
      : gone === 0 && sale.voucherCode === (voucher?.code ?? "");
  return isSold ? sale.total : null;
}
