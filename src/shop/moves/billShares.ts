import { readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";

/** What a bill comes to, with its charges. The tax is contained in the prices, the others are added. */
export type BillMoney = Record<
  "grandTotal" | "tax" | "serviceCharge" | "platformFee" | "rounding",
  number
>;

/** As it stands in a bill's header; what isn't there is 0. */
type StoredMoney = Readonly<Partial<Record<keyof BillMoney, unknown>>>;

/**
 * Lines worth `moved`, of lines worth `all`, go from one bill to another, and take their share of the
 * charges along. Both bills together come to what they came to before, whatever a voucher has taken off.
 */
export function divideBill(
  source: StoredMoney,
  target: StoredMoney,
  { moved, all }: { moved: number; all: number },
): { source: BillMoney; target: BillMoney } {
  const share = all > 0 ? Math.min(1, Math.max(0, moved / all)) : 0;
  const shareOf = (charge: unknown) => roundHalfUp(readWhole(charge) * share);
  const tax = shareOf(source.tax);
  const serviceCharge = shareOf(source.serviceCharge);
  const platformFee = shareOf(source.platformFee);
  const rounding = shareOf(source.rounding);
  const worth = moved + serviceCharge + platformFee + rounding;
  const grandTotal = Math.max(0, Math.min(worth, readWhole(source.grandTotal)));
  const after = (bill: StoredMoney, sign: 1 | -1): BillMoney => ({
    tax: readWhole(bill.tax) + sign * tax,
    serviceCharge: readWhole(bill.serviceCharge) + sign * serviceCharge,
    platformFee: readWhole(bill.platformFee) + sign * platformFee,
    rounding: readWhole(bill.rounding) + sign * rounding,
    grandTotal: readWhole(bill.grandTotal) + sign * grandTotal,
  });
  return { source: after(source, -1), target: after(target, 1) };
}
