import type { Done } from "../../backend/api/merchantLane";
import { isAskedLive, keepFromPush } from "../../backend/outbox/askedLive";
import { isOneOf, KR_OP_SETTLE, settlementItemId } from "../../backend/outbox/entries";
import { dropItem, enqueueSync } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { isBehindNews } from "../../backend/outbox/saleLine";
import { createTroubleLog } from "../../base/appLog";
import { ignoreFailure } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { readId, readOptionalNumber, readWhole } from "../../base/reading";
import { getCashSessionId } from "../drawer/cashSession";
import { parseCustomerId, type SettleMemberBlock } from "../members/memberIdentity";
import { recordSettleMemberResult } from "../members/settleMemberView";
import { settlePosPayment } from "../orders/merchantOrders";
import type { PaidWith } from "../sales/backendMethod";
import { markVoucherSettled } from "../sales/burn";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { putInDrawer, settlementOf } from "../sales/settlement";

/** A sale that has just been paid in full. */
export type SettleRequest = {
  salesNum: string;
  /** How the closing tender was paid, in the words of the screen. */
  methodLabel: string;
  /** All tenders, where there were several. */
  payments?: readonly PaidWith[];
  amount: number;
  tip?: number;
  voucherCode?: string;
  customerId?: number | string | null;
  clientId?: string;
  proofUrl?: string;
  /** The member's, before the payment. */
  prevPoints?: number | null;
  prevVouchers?: number | null;
  /** Hears what the backend has answered. `memberChanged`: the bill knew something else of its member. */
  onSettled?: (answer: Done & SettleMemberBlock & { memberChanged: boolean }) => void;
};

const log = createTroubleLog("payment");
const logFailure = (reason: string) => log(tr("sync.failed"), `${KR_OP_SETTLE} ${reason}`);

/**
 * Tells the backend at once that a sale is paid of which it has the order already; any other is settled by
 * the push. What doesn't arrive goes with the next push, under the same keys. Never fails, and nobody
 * waits for it.
 */
export async function mirrorSettleToServer(request: SettleRequest): Promise<void> {
  try {
    await settle(request);
  } catch (error) {
    await logFailure(error instanceof Error ? error.name : "");
  }
}

async function settle(request: SettleRequest): Promise<void> {
  const salesNum = request.salesNum.trim();
  const customerId = parseCustomerId(request.customerId);
  const settlement = settlementOf({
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
  // What happens to the sale from now on stands behind its payment.
  const item = enqueueSync("other", settlement, settlementItemId(salesNum));
  if (isAskedLive(item.id) || isBehindNews(item)) return;
  const leaveToPush = keepFromPush(item.id);
  const result = await send(item).finally(leaveToPush);
  if (!result) return;
  if (result.ok || result.reason === "blocked") dropItem(item.id);
  if (!result.ok) return logFailure(result.code ?? result.reason);
  await markVoucherSettled(settlement.voucherCode ?? "");
  const { changed } = await recordSettleMemberResult(salesNum, result.data, {
    customerId,
    pointsBalance: readFigure(request.prevPoints),
    vouchersValid: readFigure(request.prevVouchers),
  });
  await log("");
  ignoreFailure("show a settled payment", () =>
    request.onSettled?.({ ...result.data, memberChanged: changed }),
  );
}

/** As it is queued, maybe by somebody else before. null when it has to wait for its drawer. */
async function send(item: OutboxItem) {
  if (!(await putInDrawer(item)) || !isOneOf([KR_OP_SETTLE], item)) return null;
  const { clientId: idempotencyKey, ...payment } = item.payload;
  return settlePosPayment({ ...payment, serverId: readId(payment.serverId) ?? 0, idempotencyKey });
}

function readFigure(value: unknown): number | null {
  const figure = readOptionalNumber(value);
  return figure === null ? null : readWhole(figure);
}
