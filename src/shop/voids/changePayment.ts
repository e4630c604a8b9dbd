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

/** Corrects how a sale was paid. As with a void, nobody waits for the backend, and `orderId` names one of its orders. */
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
      // The merchant has no name for a deposit or a transfer, and keeps the order unpaid until it was cash after all.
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
  // Only the backend knows it.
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
