import { settlementItemId } from "../../backend/outbox/entries";
import { enqueueSync } from "../../backend/outbox/outbox";
import { createRowNotes, type RowNotes } from "../../backend/outbox/rowNotes";
import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { ignoreFailure } from "../../base/failures";
import { creditDeposits, forgetDepositShares } from "../sales/depositRefunds";
import { isDeposit } from "../sales/deposits";
import { oweSettlement, readSettlement } from "../sales/settlement";
import { isOneKind, methodsPaid, payOtherwise } from "./payOtherwise";
import { loadSaleToVoid } from "./saleToVoid";
import { owePayChange, tellOfChange } from "./tellBackend";
import type { VoidOutcome } from "./voidSale";
import { actingUser } from "./writeVoid";

/**
 * Corrects the payment method of a sale on this device, and reports the correction in the
 * background. `orderId`: the backend's id of an order that isn't stored on this device, although
 * another sale here has its number. Then only the backend gets the correction.
 */
export async function persistPayChangeDb(
  salesNum: string,
  method: string,
  orderId?: number,
): Promise<VoidOutcome> {
  try {
    await initDb();
    const { notes, change, settlement } = await withTransaction(async (tx) => {
      const notes = createRowNotes(tx);
      const wasSettled = (await readSettlement(salesNum, tx)) !== null;
      if (!orderId) await writeChange(salesNum, method, notes, tx);
      // The backend has no payment method for a deposit or a bank transfer, so such an order stays
      // unpaid there. If it is corrected to a method that the backend has, it must now be settled
      // there.
      const settlement = orderId || wasSettled ? null : await oweSettlement(salesNum, tx);
      const change = await owePayChange(salesNum, method, notes, orderId);
      return { notes, settlement, change };
    });
    ignoreFailure("queue a changed payment", () => {
      if (settlement) enqueueSync("other", settlement, settlementItemId(salesNum));
      notes.queue();
    });
    void tellOfChange(change);
    return { ok: true };
  } catch {
    return { ok: false };
  }
}

async function writeChange(
  salesNum: string,
  method: string,
  notes: RowNotes,
  tx: Statements,
): Promise<void> {
  const sale = await loadSaleToVoid(salesNum, tx);
  // The sale isn't stored on this device. Only the backend has it.
  if (!sale) return;
  const at = new Date().toISOString();
  if (isOneKind(methodsPaid(sale)) && !isDeposit({ method })) {
    const by = { ...sale, userId: actingUser(), at };
    await creditDeposits(sale.deposits, by, notes, tx);
    await forgetDepositShares(salesNum, tx);
  }
  await payOtherwise(sale, { method, syncDate: null }, tx);
  await tx.run("UPDATE tr_saleshead SET updatedAt = ? WHERE salesNum = ?", [at, salesNum]);
  await notes.add("tr_saleshead", salesNum, "update");
}
