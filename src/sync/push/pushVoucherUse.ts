import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { readText } from "../../base/reading";
import { getOrCreateBurnKey, markVoucherSynced } from "../../shop/sales/burn";
import { buildVoucherBurnRequest } from "../../shop/sales/terminalSales";
import { markFailed, markSent, type PushOutcome } from "./pushOutcome";
import { isGeneralFailure, type PushRun } from "./pushRequest";

/**
 * Reports a voucher that was used for a sale. The report isn't repeated after a refusal: the guest
 * has left, and the backend wouldn't accept the voucher later either.
 */
export async function pushVoucherUse(item: OutboxItem, run: PushRun): Promise<PushOutcome> {
  const { terminalId, voucherCode, orderClientId: saleId } = item.payload;
  const code = readText(voucherCode).toUpperCase();
  const orderClientId = readText(saleId);
  const idempotencyKey = await getOrCreateBurnKey(orderClientId, code);
  const burn = { code, orderClientId, idempotencyKey };
  const request = buildVoucherBurnRequest(readText(terminalId), burn);
  const answer = await run.send(request, item.madeAt).catch(() => null);
  if (!answer || isGeneralFailure(answer)) {
    return markFailed(
      item,
      `voucher: ${answer ? `HTTP ${answer.status}` : "jaringan/timeout"} (retry)`,
    );
  }
  if (answer.ok) await markVoucherSynced(code);
  return markSent(item, answer.ok ? "" : `voucher: HTTP ${answer.status}`);
}
