/**
 * Reports to the backend which vouchers a sale has used, so that no other till accepts them again.
 * If that fails, the next push repeats it. The report of the payment isn't enough: it names the
 * voucher that lowers the bill, but not the vouchers that guests have paid with. A device that has
 * only claimed its terminal by its code can't report them.
 */

import { lockForDirectSend } from "../../backend/outbox/directSends";
import { enqueueSync, removeOutboxItem } from "../../backend/outbox/outbox";
import { type StoredEntry, storeEntry } from "../../backend/outbox/storedEntries";
import type { Statements } from "../../base/db/database";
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
 * Stores an outbox entry for each used voucher, so that none is lost if the app ends. Call it
 * inside the transaction that writes the sale, and `reportUsedVouchers` after that.
 */
export async function storeVoucherReports(
  uses: readonly VoucherUse[],
  orderClientId: string,
  tx: Statements,
): Promise<void> {
  for (const { ok, code } of uses) {
    const item = ok && toOutboxEntry(code, orderClientId);
    if (item) await storeEntry(item, tx);
  }
}

/** Reports the used vouchers to the backend, without waiting for the response. */
export function reportUsedVouchers(uses: readonly VoucherUse[], orderClientId: string): void {
  for (const use of uses) if (use.ok) void sendVoucherUse(use, orderClientId);
}

async function sendVoucherUse(
  { code, wasBurned }: VoucherUse,
  orderClientId: string,
): Promise<void> {
  const item = toOutboxEntry(code, orderClientId);
  if (!item) return;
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
