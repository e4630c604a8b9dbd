/**
 * The backend hears of each code that a sale has used: at once, else with a push. Until then another till would
 * take the code again. The settlement names the bill's own code alone.
 */

import { keepFromPush } from "../../backend/outbox/askedLive";
import { dropItem, enqueueSync } from "../../backend/outbox/outbox";
import { keepOwedItem, type OwedItem } from "../../backend/outbox/owedItems";
import type { Statements } from "../../base/db/database";
import { getBinding } from "../../session/binding";
import { dropWaitingBurn } from "../vouchers/voucherOperations";
import { burnItemId, burnVoucherAtTerminal, markVoucherKnown } from "./burn";
import type { VoucherUse } from "./vouchers";

/** null on a device that is no terminal of the backend. The binding has to be loaded. */
function toItem(code: string, orderClientId: string): OwedItem | null {
  const terminalId = getBinding()?.terminalId;
  if (!terminalId) return null;
  return {
    id: burnItemId(orderClientId, code),
    kind: "other",
    payload: { op: "voucher-use", terminalId, voucherCode: code.trim(), orderClientId },
  };
}

/** To be called inside the transaction that writes the sale, and `burnVouchers` after it. */
export async function oweBurns(
  uses: readonly VoucherUse[],
  orderClientId: string,
  tx: Statements,
): Promise<void> {
  for (const { ok, code } of uses) {
    const item = ok && toItem(code, orderClientId);
    if (item) await keepOwedItem(item, tx);
  }
}

/** Nobody waits for it. */
export function burnVouchers(uses: readonly VoucherUse[], orderClientId: string): void {
  for (const use of uses) if (use.ok) void burn(use, orderClientId);
}

async function burn({ code, wasBurned }: VoucherUse, orderClientId: string): Promise<void> {
  const item = toItem(code, orderClientId);
  if (!item) return;
  const { id } = enqueueSync(item.kind, item.payload, item.id);
  const leaveToPush = keepFromPush(id);
  if (wasBurned) await dropWaitingBurn(code);
  const { posted } = await burnVoucherAtTerminal({ code, orderClientId });
  if (posted) {
    dropItem(id);
    await markVoucherKnown(code);
  }
  leaveToPush();
}
