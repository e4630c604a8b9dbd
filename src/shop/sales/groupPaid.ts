import { initDb, query, queryFirst } from "../../base/db/database";
import { readCount } from "../../base/reading";

/** How much of a sale is paid. */
export type GroupPaid = {
  paidTotal: number;
  grandTotal: number;
  fullyPaid: boolean;
  /** How many payments and refunds of the sale are stored on this device. */
  payCount: number;
  /**
   * The amounts of the payments that are stored on this device, the oldest first. A refund is
   * listed as 0.
   */
  amounts: number[];
  /**
   * The amounts of the stored payments, one for each time that a guest paid. Payments that were
   * made together, such as cash and card, are one amount. A refund is listed as 0.
   */
  visits: number[];
};

/**
 * Reads how much of a sale is paid. Never rejects: if the sale can't be read, nothing counts as
 * paid.
 */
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
    // Payments that a guest made together have the same `createdAt`.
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
