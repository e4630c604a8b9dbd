import { readCount } from "../../base/reading";
import { parseCustomerId } from "../members/memberIdentity";
import type { EarlierTender } from "../orders/params";
import { isCash } from "../sales/isCash";

/** Money that was taken before the tender that closes the bill. */
export type SplitTender = EarlierTender & {
  /** No two are called the same in one run of the app. */
  id: string;
  label: string;
};

let last = 0;

type NewTender = Omit<SplitTender, "id" | "method"> & { method?: string };

/** One of no amount changes nothing. */
export function addSplit(
  tenders: readonly SplitTender[],
  { label, method = label, amount, memberId, ...tender }: NewTender,
): readonly SplitTender[] {
  if (readCount(amount) === 0) return tenders;
  last += 1;
  const customerId = parseCustomerId(tender.customerId);
  const { approvalCode, voucherCode } = tender;
  return [
    ...tenders,
    {
      id: `split-${last}`,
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

/** What each of them pays of the sum due: the first ones count first. */
export function paidBySplits(tenders: readonly SplitTender[], due: number): readonly SplitTender[] {
  let left = due;
  return tenders.flatMap((tender) => {
    const amount = Math.min(tender.amount, left);
    left -= amount;
    return amount > 0 ? [{ ...tender, amount }] : [];
  });
}

/**
 * When the bill has become smaller, what was added last is cut first. Cash lies in the drawer already: it stays as it
 * was received, and what the bill doesn't need of it is change.
 */
export function clampSplits(
  tenders: readonly SplitTender[],
  limit: number,
): readonly SplitTender[] {
  const needed = paidBySplits(tenders, limit);
  return tenders.flatMap((tender) => {
    const kept = isCash(tender.method) ? tender : needed.find(({ id }) => id === tender.id);
    return kept ?? [];
  });
}

/** The notes and coins among them. */
export function cashOfSplits(tenders: readonly SplitTender[]): number {
  return sumOfSplits(tenders.filter(({ method }) => isCash(method)));
}

export function sumOfSplits(tenders: readonly Pick<SplitTender, "amount">[]): number {
  return tenders.reduce((sum, { amount }) => sum + amount, 0);
}
