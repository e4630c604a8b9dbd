import { readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import {
  type Charges,
  chargeColumns,
  mapCharges,
  readGuestsAndCharges,
  sumOfCharges,
} from "../sales/guestsAndCharges";

/** A bill's total and charges, by the names of their columns in `tr_saleshead`. */
export type BillAmounts = { grandTotal: number } & Readonly<Record<string, number>>;

/** Whether moved dishes take their share of a charge with them. If not, all of it stays. */
const MOVES_WITH_DISHES: Readonly<Record<keyof Charges, boolean>> = {
  service: true,
  tax: true,
  feeQEL: true,
  packaging: false,
  rounding: true,
};

/** The columns of a sale in `tr_saleshead`. A missing column counts as 0. */
type SaleColumns = Readonly<Record<string, unknown>>;

/**
 * Calculates the totals and charges of two bills after dishes have moved from `source` to `target`.
 * For a void, `target` is empty. `MOVES_WITH_DISHES` says of which charges the dishes take their
 * share with them; all other fees stay on `source`. Both totals together are as high as before, even
 * if a voucher reduces one of them. `moved`: the price of the moved dishes. `all`: the price of all
 * dishes of `source`. `toPay`: rounds the moved amount to one that guests can pay.
 */
export function divideBillAmounts(
  source: SaleColumns,
  target: SaleColumns,
  { moved, all }: { moved: number; all: number },
  toPay: (worth: number) => number,
): { source: BillAmounts; target: BillAmounts } {
  const share = all > 0 ? Math.min(1, Math.max(0, moved / all)) : 0;
  const { charges } = readGuestsAndCharges(source);
  const shares = mapCharges((name) =>
    MOVES_WITH_DISHES[name] ? roundHalfUp(charges[name] * share) : 0,
  );
  const worth = moved + sumOfCharges(shares);
  const movedTotal = Math.max(0, Math.min(worth, readWhole(source.grandTotal)));
  const grandTotal = toPay(movedTotal);
  shares.rounding += grandTotal - roundHalfUp(movedTotal);
  const changeAmounts = (bill: SaleColumns, sign: 1 | -1): BillAmounts => {
    const own = readGuestsAndCharges(bill).charges;
    return {
      ...chargeColumns(mapCharges((name) => own[name] + sign * shares[name])),
      grandTotal: readWhole(bill.grandTotal) + sign * grandTotal,
    };
  };
  return { source: changeAmounts(source, -1), target: changeAmounts(target, 1) };
}
