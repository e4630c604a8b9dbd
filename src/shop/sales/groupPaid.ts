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
};

/** Never fails: of a sale that it can't find, nothing is paid. */
export async function getGroupPaid(salesNum: string): Promise<GroupPaid> {
  const nothing = { paidTotal: 0, grandTotal: 0, fullyPaid: false, payCount: 0, amounts: [] };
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
    const payments = await query<{ amount: number | null }>(
      "SELECT amount FROM tr_salespayment WHERE salesNum = ? ORDER BY createdAt, rowid",
      [number],
    );
    const paidTotal = readCount(head.paidAmount);
    const grandTotal = readCount(head.grandTotal);
    return {
      paidTotal,
      grandTotal,
      fullyPaid: head.status === "paid" || (grandTotal > 0 && paidTotal >= grandTotal),
      payCount: payments.length,
      amounts: payments.map(({ amount }) => readCount(amount)),
    };
  } catch {
    return nothing;
  }
}
