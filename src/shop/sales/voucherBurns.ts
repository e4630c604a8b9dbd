/**
 * Reports to the backend which vouchers a sale has used, so that no other till accepts them again.
 * If that fails, the next push repeats it. The report of the payment isn't enough: it names the
 * voucher that lowers the bill, but not the vouchers that guests have paid with. A device that has
 * only claimed its terminal by its code can't report them.
 */

import { lockForDirectSend } from "../../backend/outbox/directSends";
import { enqueueSync, removeOutboxItem } from "../../backend/outbox/outbox";
import { type StoredEntry, storeEntry } from "../../backend/outbox/storedEntries";
import type { Transaction } from "../../base/db/database";
import { getBinding } from "../../session/binding";
import { dropQueuedBurn } from "../vouchers/voucherOperations";
import { burnItemId, burnVoucherAtTerminal, markVoucherSynced } from "./burn";
import type { VoucherUse } from "./vouchers";

/**
 * The outbox entry for a used voucher. Returns null if the device isn't bound to a terminal
 * (`getBinding`). Load the binding first.
 */
function toOutboxEntry(code: string, orderClientId: string): StoredEntry | null {
  const terminalId = getBinding()?.terminalId;
  if (!terminalId) return null;
  return {
    id: burnItemId(orderClientId, code),
    kind: "other",
    payload: { op: "voucher-use", terminalId, voucherCode: code.trim(), orderClientId },
  };
}

/**
 * Reports the used vouchers to the backend once the transaction that writes the sale has succeeded.
 * Each report is stored in that transaction, so that none is lost if the app ends.
 */
export async function reportUsedVouchers(
  uses: readonly VoucherUse[],
  orderClientId: string,
  tx: Transaction,
): Promise<void> {
  for (const use of uses) {
    const item = use.ok && toOutboxEntry(use.code, orderClientId);
    if (!item) continue;
    await storeEntry(item, tx);
    tx.afterCommit(() => sendVoucherUse(use, orderClientId, item));
  }
}

async function sendVoucherUse(
  { code, wasBurned }: VoucherUse,
  orderClientId: string,
  item: StoredEntry,
): Promise<void> {
  const { id } = enqueueSync(item.kind, item.payload, item.id);
  const unlock = lockForDirectSend(id);
  if (wasBurned) await dropQueuedBurn(code);
  const { posted } = await burnVoucherAtTerminal({ code, orderClientId });
  if (posted) {
    removeOutboxItem(id);
    await markVoucherSynced(code);
  }
  unlock();
}
