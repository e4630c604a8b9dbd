import { fillPath } from "../../../backend/api/apiPath";
import {
  type JsonRecord,
  readId,
  readList,
  readRecord,
  readText,
  readWhole,
} from "../../../base/reading";
import { isCash } from "../../../shop/sales/isCash";

/**
 * Builds the request for one guest's payment of a split bill. Returns null if the payment lacks the
 * id of the backend's order or of the guest's share: then the backend gets the money with the
 * payment of the whole bill.
 */
export function toGroupPaymentRequest(
  payload: JsonRecord,
  itemId: string,
): { path: string; body: JsonRecord } | null {
  const orderId = readId(payload.orderId || payload.order_id);
  const shareId = readText(payload.shareId || payload.share_id).trim();
  if (!orderId || !shareId) return null;
  const payment = readRecord(readList(payload.payments)[0]);
  const paymentMethod = toBackendMethod(readText(payment.method || payload.method));
  const amount = readWhole(payment.amount);
  const notes = readText(payment.approvalCode ?? payload.approvalCode).slice(0, 500);
  return {
    path: fillPath("api/merchant/orders/{id}/group-bill/payments", { id: String(orderId) }),
    body: {
      shareId,
      paymentMethod,
      amount,
      tenderedAmount: paymentMethod === "CASH_ON_COUNTER" ? amount : 0,
      idempotencyKey: itemId,
      ...(notes && { notes }),
    },
  };
}

function toBackendMethod(label: string): string {
  const name = label.toLowerCase().replace(/[^a-z]/g, "");
  if (name === "qris") return "QRIS";
  return name === "" || isCash(name) ? "CASH_ON_COUNTER" : "CARD_ON_COUNTER";
}
