/**
 * Voids sales on this device, each in one transaction. The void is then reported to the backend in
 * the background. That also works for a sale that only the backend has.
 */

import { whenRestored } from "../../backend/outbox/outbox";
import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { initDb, withTransaction } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { reportIfServed } from "../kitchen/reportProgress";
import { removeFromOpenBill } from "../orders/billsOfSales";
import { planFollowUpOrder } from "../orders/followUpOrder";
import { clearIfOpen } from "../orders/openBill";
import { reportFreedTables } from "../orders/tableUse";
import { loadTillSettingsOnce } from "../orders/tillSettings";
import { settleSale } from "../sales/settlement";
import { reportSaleChange, type VoidReport, writeVoidReport } from "./reportSaleChange";
import type { VoidLine } from "./voidPlan";
import { type VoidInput, type WrittenVoid, writeVoid } from "./writeVoid";

/**
 * `ok`: whether the void or the correction was stored. If not, the sale hasn't changed. `wasVoid`:
 * true if the whole sale was already void on this device. Then nothing is refunded.
 */
export type VoidOutcome = { ok: boolean; wasVoid?: true };

/**
 * Voids a whole sale. `promptPin` is called if the backend asks for a manager's PIN. `orderId`: the
 * backend's id of the order. Pass it if the order isn't stored on this device, and several orders
 * have its sales number. Then only the order in the backend is voided. `soldAt`: the time of the
 * sale that the user has chosen. If another sale has its number by now, nothing is voided.
 */
export function persistVoidDb(
  salesNum: string,
  reason: string,
  approver?: string,
  promptPin?: () => Promise<string | null>,
  orderId?: number,
  soldAt?: number,
): Promise<VoidOutcome> {
  return storeVoid({ salesNum, orderId, soldAt, reason, approver: approver?.trim() }, promptPin);
}

/**
 * Voids some dishes of a sale. If no dish is left, the sale is void. `soldAt`: the time of the sale
 * that the user has chosen. If another sale has its number by now, nothing is voided.
 */
export function persistVoid(
  salesNum: string,
  voidLines: readonly VoidLine[],
  reason: string,
  approver?: string,
  soldAt?: number,
): Promise<VoidOutcome> {
  return storeVoid({ salesNum, soldAt, voidLines, reason, approver: approver?.trim() });
}

async function storeVoid(
  order: VoidInput & Pick<VoidReport, "orderId">,
  promptPin?: () => Promise<string | null>,
): Promise<VoidOutcome> {
  try {
    await Promise.all([loadTillSettingsOnce(), initDb(), whenRestored()]);
    const followUpOrder = order.orderId ? null : await planFollowUpOrder(order.salesNum);
    const { wasVoid, written } = await withTransaction(async (tx) => {
      const outbox = createTransactionOutbox(tx);
      const result = order.orderId ? null : await writeVoid(order, followUpOrder, outbox, tx);
      const wasVoid = result === "wasVoid";
      const written = wasVoid ? null : result;
      // If the sale is already void on this device, nothing is refunded again. But the void is
      // still reported, because the backend may not have it yet.
      const change = await writeVoidReport(order, written?.endsOrder === true, outbox, tx);
      if (written?.isPaidOff) await settleSale(order.salesNum, tx);
      tx.afterCommit(() => reportSaleChange(change, promptPin));
      return { wasVoid, written };
    });
    if (written) await updateAfterVoid(order.salesNum, written);
    return wasVoid ? { ok: true, wasVoid } : { ok: true };
  } catch {
    return { ok: false };
  }
}

/**
 * Updates the open bill, the kitchen and the tables after a void. An error here is only logged: the
 * void is already stored, and staff would repeat it if it seemed to have failed.
 */
async function updateAfterVoid(
  salesNum: string,
  { isFull, removed, freed }: WrittenVoid,
): Promise<void> {
  logIfItFails("void on the open bill", () => {
    if (removed) removeFromOpenBill(salesNum, removed);
    else if (isFull) clearIfOpen(salesNum);
  });
  if (!isFull) void reportIfServed(salesNum);
  await reportFreedTables(freed);
}
