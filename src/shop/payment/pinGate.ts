import { hasNews } from "../../backend/outbox/saleLine";
import { getDb } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { isUnjudged } from "../../staff/access/approval";
import { authorizeSupervisor } from "../../staff/access/supervisor";
import { getCashSessionId } from "../drawer/cashSession";
import { recordSettleMemberResult } from "../members/settleMemberView";
import { settlePosPayment } from "../orders/merchantOrders";
import { getGroupPaid } from "../sales/groupPaid";
import { whoGetsPoints } from "../sales/groupPayment";
import { listPayments } from "../sales/salePayments";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { settledAs } from "../sales/settlement";
import { queryHead } from "../sales/storedOrder";
import { usedVoucherCode } from "../sales/usedVoucher";
import type { Payment } from "./payment";
import { requiresPosPin } from "./posPin";

/** `hold`: a manager's PIN is wanted, and nobody could judge it now. */
type PinDecision = "commit" | "ask" | "hold";

export async function decideOnPin(salesNum: string): Promise<PinDecision> {
  if (!(await requiresPosPin("payment"))) return "commit";
  return (await getServerOrderIdForSale(salesNum)) ? "ask" : "hold";
}

export type PinVerdict =
  /** `isSettled`: the backend has the payment with it. */
  { ok: true; isSettled: boolean } | { ok: false; reason: "refused" | "offline"; message: string };

/**
 * Has the PIN judged before anything is booked. The payment that completes a bill is settled with it, since
 * a settlement from the outbox has none; it goes by the bill's own key, so that trying again books it once.
 */
export async function judgePin(payment: Payment, pin: string): Promise<PinVerdict> {
  const { bill, grandTotal, clientId, method, tip, proofUrl } = payment;
  const { customerId } = payment.guests;
  const { paidTotal } = await getGroupPaid(bill.salesNum);
  const total = bill.orderTotal || grandTotal;
  if (paidTotal + grandTotal < total) {
    const approval = await authorizeSupervisor(pin);
    if (approval.ok) return { ok: true, isSettled: false };
    const reason = isUnjudged(approval) ? "offline" : "refused";
    return { ok: false, reason, message: approval.message };
  }
  const serverId = await getServerOrderIdForSale(bill.salesNum);
  const voucherCode = usedVoucherCode({
    ...payment,
    discountTotal: payment.discount,
    items: bill.items,
  });
  const payments = [...(await listPayments(bill.salesNum, getDb())), ...payment.payments];
  const paid = settledAs({ method, payments, amountPaid: total });
  // Told before a void of its dishes, the payment would lose them twice.
  if (!serverId || !paid || hasNews(bill.salesNum)) {
    return { ok: false, reason: "offline", message: "" };
  }
  const cashSessionId = Number(await getCashSessionId()) || null;
  const memberId = whoGetsPoints(await queryHead(bill.salesNum, getDb()), customerId);
  const answer = await settlePosPayment({
    serverId,
    ...paid,
    amountPaid: total,
    pin,
    tipAmount: tip,
    voucherCode,
    customerId: memberId,
    cashSessionId,
    proofUrl,
    idempotencyKey: clientId,
  });
  if (!answer.ok) {
    const reason = answer.reason === "rejected" ? "refused" : "offline";
    return { ok: false, reason, message: answer.message };
  }
  // The backend has the payment: whatever fails from here on must not look like a refusal.
  await recordSettleMemberResult(bill.salesNum, answer.data, {
    customerId: memberId,
    pointsBalance: memberId === customerId ? bill.memberPoin : null,
    vouchersValid: null,
  }).catch(noteFailure("keep how a member stands"));
  return { ok: true, isSettled: true };
}
