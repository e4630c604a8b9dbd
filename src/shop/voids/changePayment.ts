import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { initDb, type Transaction, withTransaction } from "../../base/db/database";
import { creditDeposits, deleteDepositPaymentNotes } from "../sales/depositRefunds";
import { isDeposit } from "../sales/deposits";
import { readSettlement, settleSale } from "../sales/settlement";
import { reportSaleChange, writePaymentCorrectionReport } from "./reportSaleChange";
import { type ChosenSale, loadChosenSale } from "./saleToVoid";
import type { VoidOutcome } from "./voidSale";
import { haveSameKind, listPaymentMethods, writePaymentMethod } from "./writePaymentMethod";
import { getApproverOrUserId } from "./writeVoid";

/**
 * Corrects the payment method of a sale, and reports the correction to the backend in the
 * background. `orderId`: the backend's id of the order. Pass it if the order isn't stored on this
 * device, and several orders have its sales number. Then only the backend gets the correction.
 * `soldAt`: the time of the sale that the user has chosen. If another sale has its number by now,
 * nothing changes.
 */
export async function persistPayChangeDb(
  salesNum: string,
  method: string,
  orderId?: number,
  soldAt?: number,
): Promise<VoidOutcome> {
  try {
    await initDb();
    await withTransaction(async (tx) => {
      const wasSettled = (await readSettlement(salesNum, tx)) !== null;
      if (!orderId) await writePaymentChange({ salesNum, soldAt }, method, tx);
      // The backend has no payment method for a deposit or a bank transfer, so such an order stays
      // unpaid there. If it is corrected to a method that the backend has, it must now be settled
      // there, before the backend gets the correction.
      if (!orderId && !wasSettled) await settleSale(salesNum, tx);
      const outbox = createTransactionOutbox(tx);
      const change = await writePaymentCorrectionReport(salesNum, method, outbox, orderId);
      tx.afterCommit(() => reportSaleChange(change));
    });
    return { ok: true };
  } catch {
    return { ok: false };
  }
}

async function writePaymentChange(
  chosen: ChosenSale,
  method: string,
  tx: Transaction,
): Promise<void> {
  const { salesNum } = chosen;
  const outbox = createTransactionOutbox(tx);
  const sale = await loadChosenSale(chosen, tx);
  // The sale isn't stored on this device. Only the backend has it.
  if (!sale) return;
  const at = new Date().toISOString();
  if (haveSameKind(listPaymentMethods(sale)) && !isDeposit({ method })) {
    const refund = { ...sale, userId: getApproverOrUserId(), at };
    await creditDeposits(sale.deposits, refund, outbox, tx);
    await deleteDepositPaymentNotes(salesNum, tx);
  }
  await writePaymentMethod(sale, { method, syncDate: null }, tx);
  await tx.run("UPDATE tr_saleshead SET updatedAt = ? WHERE salesNum = ?", [at, salesNum]);
  await outbox.add("tr_saleshead", salesNum, "update");
}
