/**
 * Voids on the device, whole or not at all. Nobody waits for the backend: it is told behind the caller's
 * back, also of a sale that only it knows.
 */

import { settlementItemId } from "../../backend/outbox/entries";
import { enqueueSync, whenRestored } from "../../backend/outbox/outbox";
import { createRowNotes } from "../../backend/outbox/rowNotes";
import { initDb, withTransaction } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { tellIfServed } from "../kitchen/tellProgress";
import { planNext } from "../orders/nextOrder";
import { noteSavedBillGone } from "../orders/openBill";
import { followSoldBill } from "../orders/soldBills";
import { tellFreed } from "../orders/tableUse";
import { provideTillSettings } from "../orders/tillSettings";
import { oweSettlement } from "../sales/settlement";
import { oweVoid, tellOfChange, type VoidTold } from "./tellBackend";
import type { VoidLine } from "./voidPlan";
import { type VoidOrder, type WrittenVoid, writeVoid } from "./writeVoid";

/** Of its transaction: when it failed, nothing has changed. */
export type VoidOutcome = { ok: boolean };

/**
 * The whole sale. `promptPin` is asked when the merchant wants a manager's PIN. `orderId` names an order that this
 * device doesn't have, where others have its number too.
 */
export function persistVoidDb(
  salesNum: string,
  reason: string,
  approver?: string,
  promptPin?: () => Promise<string | null>,
  orderId?: number,
): Promise<VoidOutcome> {
  return persist({ salesNum, orderId, reason, approver: approver?.trim() }, promptPin);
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
  order: VoidOrder & Pick<VoidTold, "orderId">,
  promptPin?: () => Promise<string | null>,
): Promise<VoidOutcome> {
  try {
    await Promise.all([provideTillSettings(), initDb(), whenRestored()]);
    const next = order.orderId ? null : await planNext(order.salesNum);
    const { written, notes, change, settlement } = await withTransaction(async (tx) => {
      const notes = createRowNotes(tx);
      const written = order.orderId ? null : await writeVoid(order, next, notes, tx);
      // What a sale gives back, it gives back once; the merchant may still have to hear of the void.
      const change = await oweVoid(order, written?.endsOrder === true, notes, tx);
      const settlement = written?.isPaidOff ? await oweSettlement(order.salesNum, tx) : null;
      return { written, notes, change, settlement };
    });
    ignoreFailure("queue a void", () => {
      notes.queue();
      if (settlement) enqueueSync("other", settlement, settlementItemId(order.salesNum));
    });
    void tellOfChange(change, promptPin);
    if (written) await follow(order.salesNum, written);
    return { ok: true };
  } catch {
    return { ok: false };
  }
}

/** The void is certain: a failure here must not look as if it weren't, and have it made again. */
async function follow(salesNum: string, { isFull, gone, freed }: WrittenVoid): Promise<void> {
  ignoreFailure("void on the open bill", () => {
    if (gone) followSoldBill(salesNum, gone);
    else if (isFull) noteSavedBillGone(salesNum);
  });
  if (!isFull) void tellIfServed(salesNum);
  await tellFreed(freed);
}
