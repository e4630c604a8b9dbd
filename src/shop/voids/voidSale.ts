import { initDb, withTransaction } from "../../base/db/database";
import { ignoreFailure } from "../../base/listeners";
import type { Bill } from "../orders/bill";
import { freeTable } from "../orders/freeTable";
import { followSavedBill, noteSavedBillGone } from "../orders/openBill";
import { matchVoidedBill } from "../orders/soldBills";
import { queueCredits } from "../sales/depositRefunds";
import { readSoldLines } from "../sales/storedOrder";
import { tellOfVoid } from "./tellBackend";
import type { VoidLine } from "./voidPlan";
import { type VoidOrder, type WrittenVoid, writeVoid } from "./writeVoid";

/**
 * Voids on the device, whole or not at all. Nobody waits for the backend: it is told behind the caller's
 * back, also of a sale that only it knows.
 */

/** Of its transaction: when it failed, nothing has changed. */
export type VoidOutcome = { ok: boolean };

/** The whole sale. `promptPin` is asked when the merchant wants a manager's PIN. */
export function persistVoidDb(
  salesNum: string,
  reason: string,
  approver?: string,
  promptPin?: () => Promise<string | null>,
): Promise<VoidOutcome> {
  return persist({ salesNum, reason, approver: approver?.trim() }, promptPin);
}

/** Some pieces of its dishes. With the last ones, the sale is void. */
export function persistVoid(
  salesNum: string,
  voidLines: readonly VoidLine[],
  reason: string,
  approver?: string,
): Promise<VoidOutcome> {
  return persist({ salesNum, voidLines, reason, approver: approver?.trim() });
}

async function persist(
  order: VoidOrder,
  promptPin?: () => Promise<string | null>,
): Promise<VoidOutcome> {
  try {
    await initDb();
    const { salesNum } = order;
    let followVoid = (bill: Bill) => bill;
    const written = await withTransaction(async (tx) => {
      const before = (await readSoldLines(salesNum, tx)).map(({ line }) => line);
      const done = await writeVoid(order, tx);
      // Whoever still owes a part of the sale pays for it as it is now.
      if (done && !done.plan.isFull) followVoid = await matchVoidedBill(salesNum, before, tx);
      return done;
    });
    ignoreFailure(() => followSavedBill(salesNum, followVoid));
    // What a sale gives back, it gives back once; the merchant may still have to hear of the void.
    const isFull = written?.plan.isFull ?? false;
    void tellOfVoid({ ...order, isFull }, promptPin);
    if (written) await follow(order.salesNum, written);
    return { ok: true };
  } catch {
    return { ok: false };
  }
}

/** The void is certain: a failure here must not look as if it weren't, and have it made again. */
async function follow(salesNum: string, { plan, notes, openTable }: WrittenVoid): Promise<void> {
  ignoreFailure(notes.queue);
  ignoreFailure(() => queueCredits(plan.deposits));
  if (!plan.isFull) return;
  ignoreFailure(() => noteSavedBillGone(salesNum));
  if (openTable) await freeTable(openTable).catch(() => {});
}
