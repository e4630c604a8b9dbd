import { readCount } from "../../base/reading";
import { parseCustomerId } from "../members/memberIdentity";
import type { EarlierTender } from "../orders/params";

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

/** When the bill has become smaller, what was taken last is cut first. */
export function clampSplits(
  tenders: readonly SplitTender[],
  limit: number,
): readonly SplitTender[] {
  let left = limit;
  return tenders.flatMap((tender) => {
    const amount = Math.min(tender.amount, left);
    left -= amount;
    return amount > 0 ? [{ ...tender, amount }] : [];
  });
}

export function sumOfSplits(tenders: readonly Pick<SplitTender, "amount">[]): number {
  return tenders.reduce((sum, { amount }) => sum + amount, 0);
}
