import type { OperationResult } from "../../backend/api/merchantRequest";
import { isBeingSentDirectly, lockForDirectSend } from "../../backend/outbox/directSends";
import { hasEntryName, KR_OP_SETTLE } from "../../backend/outbox/entries";
import { removeOutboxItem } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { mustFollowEarlierEntry } from "../../backend/outbox/sendOrder";
import { createProblemLog } from "../../base/appLog";
import { logIfItFails } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { readId, readOptionalNumber, readWhole } from "../../base/reading";
import { getCashSessionId } from "../drawer/cashSession";
import { parseCustomerId, type SettleMemberBlock } from "../members/memberIdentity";
import { recordSettleMemberResult } from "../members/settleMemberView";
import { settlePosPayment } from "../orders/merchantOrders";
import type { MethodAmount } from "../sales/backendMethod";
import { markVoucherSyncedIfUnbound } from "../sales/burn";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { attachCashSession, buildSettlement, queueSettlement } from "../sales/settlement";

/** A payment that covers a whole sale. */
export type SettleRequest = {
  salesNum: string;
  /** The method of the last payment, as the payment screen names it. */
  methodLabel: string;
  /** All payments of the sale. Can be left out if there was only one. */
  payments?: readonly MethodAmount[];
  amount: number;
  tip?: number;
  voucherCode?: string;
  customerId?: number | string | null;
  clientId?: string;
  proofUrl?: string;
  /** The member's points before the payment. `prevVouchers`: how many valid vouchers they had. */
  prevPoints?: number | null;
  prevVouchers?: number | null;
  /**
   * Called if the backend accepts the payment during this call, not if the payment is sent later
   * from the queue. `memberChanged`: whether the member's points or vouchers have changed since
   * before the payment.
   */
  onSettled?: (answer: OperationResult & SettleMemberBlock & { memberChanged: boolean }) => void;
};

const logProblem = createProblemLog("payment");
const logFailure = (reason: string) => logProblem(tr("sync.failed"), `${KR_OP_SETTLE} ${reason}`);

/**
 * Reports to the backend that a sale is paid. Does nothing if the backend doesn't have the sale's
 * order yet: the push then reports both. Also does nothing if the backend has no such payment
 * method, as for a member's deposit. A report that fails stays queued for the next push. Never
 * rejects.
 */
export async function mirrorSettleToServer(request: SettleRequest): Promise<void> {
  try {
    await reportSettlement(request);
  } catch (error) {
    await logFailure(error instanceof Error ? error.name : "");
  }
}

async function reportSettlement(request: SettleRequest): Promise<void> {
  const salesNum = request.salesNum.trim();
  const customerId = parseCustomerId(request.customerId);
  const settlement = buildSettlement({
    salesNum,
    serverId: await getServerOrderIdForSale(salesNum),
    method: request.methodLabel,
    payments: request.payments,
    amountPaid: request.amount,
    tipAmount: request.tip,
    voucherCode: request.voucherCode,
    customerId,
    cashSessionId: readId(await getCashSessionId().catch(() => null)),
    proofUrl: request.proofUrl,
    clientId: request.clientId,
  });
  if (!settlement) return;
  // Queued before it is sent, so that later changes of the sale are sent after its payment.
  const item = queueSettlement(settlement);
  if (isBeingSentDirectly(item.id) || mustFollowEarlierEntry(item)) return;
  const unlock = lockForDirectSend(item.id);
  const result = await sendSettlement(item).finally(unlock);
  if (!result) return;
  if (result.ok || result.reason === "blocked") removeOutboxItem(item.id);
  if (!result.ok) return logFailure(result.code ?? result.reason);
  await markVoucherSyncedIfUnbound(settlement.voucherCode ?? "");
  const { changed } = await recordSettleMemberResult(salesNum, result.data, {
    customerId,
    pointsBalance: readOptionalWhole(request.prevPoints),
    vouchersValid: readOptionalWhole(request.prevVouchers),
  });
  await logProblem("");
  logIfItFails("show a settled payment", () =>
    request.onSettled?.({ ...result.data, memberChanged: changed }),
  );
}

/**
 * Sends a queued payment, which another call may have queued. Returns null if the payment has to
 * stay in the queue until its drawer is open in the backend.
 */
async function sendSettlement(item: OutboxItem) {
  if (!(await attachCashSession(item)) || !hasEntryName([KR_OP_SETTLE], item)) return null;
  const { clientId: idempotencyKey, ...payment } = item.payload;
  return settlePosPayment({ ...payment, serverId: readId(payment.serverId) ?? 0, idempotencyKey });
}

function readOptionalWhole(value: unknown): number | null {
  const figure = readOptionalNumber(value);
  return figure === null ? null : readWhole(figure);
}
