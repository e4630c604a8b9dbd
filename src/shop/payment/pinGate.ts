import { hasUnsentEntriesOfSale } from "../../backend/outbox/sendOrder";
import { getDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { isApprovalUndecided } from "../../staff/access/approval";
import { authorizeSupervisor } from "../../staff/access/supervisor";
import { getCashSessionId } from "../drawer/cashSession";
import { recordSettleMemberResult } from "../members/settleMemberView";
import { settlePosPayment } from "../orders/merchantOrders";
import { getGroupPaid } from "../sales/groupPaid";
import { findPointsCustomer } from "../sales/groupPayment";
import { listPayments } from "../sales/salePayments";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { toSettlementPayment } from "../sales/settlement";
import { querySaleHead } from "../sales/storedOrder";
import { usedVoucherCode } from "../sales/usedVoucher";
import type { Payment } from "./payment";
import { requiresPosPin } from "./posPin";

/**
 * `commit`: no PIN is needed. `ask`: the cashier must enter a supervisor's PIN. `hold`: a PIN is
 * needed but can't be checked, because this device doesn't have the backend's id of the order.
 */
type PinDecision = "commit" | "ask" | "hold";

export async function findPinRequirement(salesNum: string): Promise<PinDecision> {
  if (!(await requiresPosPin("payment"))) return "commit";
  return (await getServerOrderIdForSale(salesNum)) ? "ask" : "hold";
}

export type PinVerdict =
  /**
   * `isSettled`: the backend got the payment together with the PIN. `offline`: the PIN couldn't be
   * checked, for example because earlier changes of the sale must be sent first.
   */
  { ok: true; isSettled: boolean } | { ok: false; reason: "refused" | "offline"; message: string };

/**
 * Has a supervisor's PIN checked before a payment is booked. If the payment completes the bill, it
 * is sent to the backend together with the PIN, because a payment in the outbox has no PIN. Its
 * idempotency key is `clientId`, so a repeated attempt is booked once.
 */
export async function approvePaymentWithPin(payment: Payment, pin: string): Promise<PinVerdict> {
  const { bill, grandTotal, clientId, method, tip, proofUrl } = payment;
  const { customerId } = payment.guests;
  const { paidTotal } = await getGroupPaid(bill.salesNum);
  const total = bill.orderTotal || grandTotal;
  if (paidTotal + grandTotal < total) {
    const approval = await authorizeSupervisor(pin);
    if (approval.ok) return { ok: true, isSettled: false };
    const reason = isApprovalUndecided(approval) ? "offline" : "refused";
    return { ok: false, reason, message: approval.message };
  }
  const serverId = await getServerOrderIdForSale(bill.salesNum);
  const voucherCode = usedVoucherCode({
    ...payment,
    discountTotal: payment.discount,
    items: bill.items,
  });
  const payments = [...(await listPayments(bill.salesNum, getDb())), ...payment.payments];
  const settlementPayment = toSettlementPayment({ method, payments, amountPaid: total });
  // If a void of some dishes is still queued, the payment must be sent after it. Otherwise the
  // backend would subtract these dishes twice.
  if (!serverId || !settlementPayment || hasUnsentEntriesOfSale(bill.salesNum)) {
    return { ok: false, reason: "offline", message: "" };
  }
  const cashSessionId = Number(await getCashSessionId()) || null;
  const memberId = findPointsCustomer(await querySaleHead(bill.salesNum, getDb()), customerId);
  const answer = await settlePosPayment({
    serverId,
    ...settlementPayment,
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
  // The backend has the payment. A failure from here on must not be shown as a refusal.
  await recordSettleMemberResult(bill.salesNum, answer.data, {
    customerId: memberId,
    pointsBalance: memberId === customerId ? bill.memberPoin : null,
    vouchersValid: null,
  }).catch(logAndReturn("store a member's balance"));
  return { ok: true, isSettled: true };
}
