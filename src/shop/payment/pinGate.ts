import { authorizeSupervisor } from "../../staff/access/supervisor";
import { settlePosPayment } from "../orders/merchantOrders";
import { getGroupPaid } from "../sales/groupPaid";
import { getServerOrderIdForSale } from "../sales/serverOrderId";
import { getCashSessionId } from "../shifts/cashSession";
import { mapPayMethodToBe } from "./backendMethod";
import type { Payment } from "./payment";
import { requiresPosPin } from "./posPin";

/** `hold`: a manager's PIN is wanted, and nobody could judge it now. */
export type PinDecision = "commit" | "ask" | "hold";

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
  const { bill, grandTotal, clientId, method, tip, voucherCode, customerId, proofUrl } = payment;
  const { paidTotal } = await getGroupPaid(bill.salesNum);
  const total = bill.orderTotal || grandTotal;
  if (paidTotal + grandTotal < total) {
    const approval = await authorizeSupervisor(pin);
    if (approval.ok) return { ok: true, isSettled: false };
    const isUnjudged = approval.code === "offline" || approval.code === "unconfigured";
    return { ok: false, reason: isUnjudged ? "offline" : "refused", message: approval.message };
  }
  const serverId = await getServerOrderIdForSale(bill.salesNum);
  const cashSessionId = Number(await getCashSessionId()) || null;
  const answer = await settlePosPayment({
    ...{ serverId: serverId ?? 0, method: mapPayMethodToBe(method) ?? "", amountPaid: total, pin },
    ...{ tipAmount: tip, voucherCode, customerId, cashSessionId, proofUrl },
    idempotencyKey: clientId,
  });
  if (answer.ok) return { ok: true, isSettled: true };
  const reason = answer.reason === "rejected" ? "refused" : "offline";
  return { ok: false, reason, message: answer.message };
}
