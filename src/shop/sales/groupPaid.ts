import { initDb, query, queryFirst } from "../../base/db/database";
import { readCount } from "../../base/reading";

/** How far a sale is paid. */
export type GroupPaid = {
  paidTotal: number;
  grandTotal: number;
  fullyPaid: boolean;
  payCount: number;
  /** Of the payments, the oldest first. */
  amounts: number[];
  /** The same by guest: whoever pays with two tenders pays once. */
  visits: number[];
};

/** Never fails: of a sale that it can't find, nothing is paid. */
export async function getGroupPaid(salesNum: string): Promise<GroupPaid> {
  const nothing = {
    paidTotal: 0,
    grandTotal: 0,
    fullyPaid: false,
    payCount: 0,
    amounts: [],
    visits: [],
  };
  const number = salesNum.trim();
  if (number === "") return nothing;
  try {
    await initDb();
    const head = await queryFirst<{
      grandTotal: number | null;
      paidAmount: number | null;
      status: string | null;
    }>("SELECT grandTotal, paidAmount, status FROM tr_saleshead WHERE salesNum = ?", [number]);
    if (!head) return nothing;
    const payments = await query<{ amount: number | null; createdAt: string | null }>(
      "SELECT amount, createdAt FROM tr_salespayment WHERE salesNum = ? ORDER BY createdAt, rowid",
      [number],
    );
    const paidTotal = readCount(head.paidAmount);
    const grandTotal = readCount(head.grandTotal);
    // All payments of one visit are written together.
    const visits = new Map<string | null, number>();
    for (const { amount, createdAt } of payments) {
      visits.set(createdAt, (visits.get(createdAt) ?? 0) + readCount(amount));
    }
    return {
      paidTotal,
      grandTotal,
      fullyPaid: head.status === "paid" || (grandTotal > 0 && paidTotal >= grandTotal),
      payCount: payments.length,
      amounts: payments.map(({ amount }) => readCount(amount)),
      visits: [...visits.values()],
    };
  } catch {
    return nothing;
  }
}
