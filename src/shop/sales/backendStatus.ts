/** Reads the backend's statuses of sales, and stores those that it sends by live messages. */

import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { initDb, type Transaction, withTransaction } from "../../base/db/database";
import { OPEN_SALE_CONDITION } from "../../base/db/openSales";
import { returnVouchersOfSale } from "./voucherReturns";

/**
 * How much of an order was refunded, as far as the backend's statuses tell. "unclear": all of it,
 * or only some dishes.
 */
export type BackendRefund = "all" | "some" | "unclear" | "none";

/**
 * Reads how much of an order was refunded. Backends have several words for it. A plain "REFUNDED"
 * may also mean that only some dishes were refunded, unless nothing is left of the order's `total`.
 * A cancelled order wasn't refunded: its guests may have paid at a till since.
 */
export function readRefund(statuses: readonly string[], total?: number): BackendRefund {
  const hasStatus = (words: RegExp) => statuses.some((status) => words.test(status.trim()));
  if (hasStatus(/^(?!.*PARTIAL).*VOID/i) || hasStatus(/^FULLY?[ _-]*REFUND(ED)?$/i)) return "all";
  if (hasStatus(/PARTIAL.*(VOID|REFUND)|(VOID|REFUND).*PARTIAL/i)) return "some";
  if (!hasStatus(/^REFUND(ED)?$/i)) return "none";
  return total === 0 ? "all" : "unclear";
}

/**
 * Whether another till has refunded all of a sale. `hasRefund`: whether this device knows that some
 * of its dishes were refunded. An unclear status may then mean only that refund.
 */
export const isAllRefunded = (refund: BackendRefund, hasRefund = false) =>
  refund === "all" || (refund === "unclear" && !hasRefund);

/**
 * Returns "paid" or "void" if a status that the backend has sent ends the sale; otherwise the
 * status itself. The app recognises only these two words.
 */
export function readSaleStatus(sentStatus: string): string {
  if (readRefund([sentStatus]) === "all") return "void";
  return /^paid$/i.test(sentStatus.trim()) ? "paid" : sentStatus;
}

/**
 * Stores an order status that the backend has sent. A paid sale only changes to "void": any other
 * status would take it out of the takings, which count paid sales. A void sale stays void. If this
 * makes the sale void, its vouchers can be used again. `writeAlso` runs in the same transaction.
 * Returns whether the status has changed.
 */
export async function storeBackendStatus(
  salesNum: string,
  status: string,
  writeAlso?: (tx: Transaction) => Promise<unknown>,
): Promise<boolean> {
  await initDb();
  return withTransaction(async (tx) => {
    const { changes } = await tx.run(
      `UPDATE tr_saleshead SET status = ?1 WHERE salesNum = ?2 AND status IS NOT ?1
       AND (?1 = 'void' OR ${OPEN_SALE_CONDITION})`,
      [status, salesNum],
    );
    if (status === "void" && changes > 0)
      await returnVouchersOfSale(salesNum, createTransactionOutbox(tx), tx);
    await writeAlso?.(tx);
    return changes > 0;
  });
}
