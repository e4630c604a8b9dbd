import { readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { chargeColumns, eachCharge, readHead, sumOfCharges } from "../sales/billRecords";

/** What a bill comes to, with its charges, by the columns of its header. */
export type BillMoney = { grandTotal: number } & Readonly<Record<string, number>>;

/** What isn't there is 0. */
type StoredMoney = Readonly<Record<string, unknown>>;

/**
 * Lines worth `moved`, of lines worth `all`, go from one bill to another, and take their share of the
 * charges along. Both bills together come to what they came to before, whatever a voucher has taken off. `toPay` makes
 * a sum that guests can pay of what the lines are worth.
 */
export function divideBill(
  source: StoredMoney,
  target: StoredMoney,
  { moved, all }: { moved: number; all: number },
  toPay: (worth: number) => number,
): { source: BillMoney; target: BillMoney } {
  const share = all > 0 ? Math.min(1, Math.max(0, moved / all)) : 0;
  const { charges } = readHead(source);
  // The packaging stays with those who stay.
  const shares = eachCharge((name) =>
    name === "packaging" ? 0 : roundHalfUp(charges[name] * share),
  );
  const worth = moved + sumOfCharges(shares);
  const known = Math.max(0, Math.min(worth, readWhole(source.grandTotal)));
  const grandTotal = toPay(known);
  shares.rounding += grandTotal - roundHalfUp(known);
  const after = (bill: StoredMoney, sign: 1 | -1): BillMoney => {
    const own = readHead(bill).charges;
    return {
      ...chargeColumns(eachCharge((name) => own[name] + sign * shares[name])),
      grandTotal: readWhole(bill.grandTotal) + sign * grandTotal,
    };
  };
  return { source: after(source, -1), target: after(target, 1) };
}
