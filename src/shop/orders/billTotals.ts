import { lineSubtotal, unitPrice } from "../sales/cartLine";
import { isMarketplaceMode } from "../sales/saleNames";
import type { OpenSale } from "../sales/storedSales";
import { type TotalsResult, totals } from "../sales/totals";
import type { Bill } from "./bill";
import { activeLines, countCharged } from "./lines";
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
 * What can be paid now of an order that comes to `total`. Once a part is paid, that is the rest of its sale, whatever was
 * ordered since, or whatever voucher put on it.
 */
export function stillOwed(sale: OpenSale | undefined, order: Ordered, total: number): number {
  if (!sale) return total;
  return Math.max(0, (sale.paid > 0 || isAsSold(sale, order) ? sale.total : total) - sale.paid);
}

type Ordered = Pick<Bill, "lines" | "voucher">;

/**
 * Whether the sale says what the order comes to. Once a part is paid only another price stands against that; before, the
 * sale follows its bill.
 */
export function isAsSold(sale: OpenSale, { lines, voucher }: Ordered): boolean {
  const charged = activeLines(lines);
  const isWorthAsMuch =
    charged.reduce((sum, line) => sum + lineSubtotal(line), 0) === sale.subtotal;
  if (sale.paid === 0) return isWorthAsMuch && sale.voucherCode === (voucher?.code ?? "");
  return isWorthAsMuch || countCharged(lines) !== sale.pieces;
}
