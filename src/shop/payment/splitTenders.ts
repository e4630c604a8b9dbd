import { readCount } from "../../base/reading";
import { parseCustomerId } from "../members/memberIdentity";
import type { EarlierTender } from "../orders/params";
import { isCash } from "../sales/isCash";

/** An amount that was taken before the payment that completes the bill. */
export type SplitTender = EarlierTender & {
  /** Unique as long as the app runs. */
  id: string;
  label: string;
};

let lastId = 0;

type NewTender = Omit<SplitTender, "id" | "method"> & { method?: string };

/** Adds a tender to the list. Returns the list unchanged if the amount is 0. */
export function addSplit(
  tenders: readonly SplitTender[],
  { label, method = label, amount, memberId, ...tender }: NewTender,
): readonly SplitTender[] {
  if (readCount(amount) === 0) return tenders;
  lastId += 1;
  const customerId = parseCustomerId(tender.customerId);
  const { approvalCode, voucherCode } = tender;
  return [
    ...tenders,
    {
      id: `split-${lastId}`,
      label,
      method,
      amount,
      ...(approvalCode && { approvalCode }),
      ...(voucherCode && { voucherCode }),
      ...(memberId && { memberId }),
      ...(customerId && { customerId }),
    },
  ];
}

/**
 * How much of each tender is needed to pay `due`. The first ones are used first. Tenders that
 * aren't needed are left out.
 */
export function tendersNeededFor(
  tenders: readonly SplitTender[],
  due: number,
): readonly SplitTender[] {
  let left = due;
  return tenders.flatMap((tender) => {
    const amount = Math.min(tender.amount, left);
    left -= amount;
    return amount > 0 ? [{ ...tender, amount }] : [];
  });
}

/**
 * Lowers the tenders after the bill has become smaller, the last ones first. Cash keeps its full
 * amount, because it is in the drawer already. The part of it that the bill doesn't need is given
 * back as change.
 */
export function clampSplits(
  tenders: readonly SplitTender[],
  limit: number,
): readonly SplitTender[] {
  const needed = tendersNeededFor(tenders, limit);
  return tenders.flatMap((tender) => {
    const limited = isCash(tender.method) ? tender : needed.find(({ id }) => id === tender.id);
    return limited ?? [];
  });
}

/** The sum of what was taken in cash. */
export function cashOfSplits(tenders: readonly SplitTender[]): number {
  return sumOfSplits(tenders.filter(({ method }) => isCash(method)));
}

export function sumOfSplits(tenders: readonly Pick<SplitTender, "amount">[]): number {
  return tenders.reduce((sum, { amount }) => sum + amount, 0);
}
