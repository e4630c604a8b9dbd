/** Has the backend send receipts by e-mail. */

import { ApiPath, fillPath } from "../../backend/api/apiPath";
import { blockedFailure, sendOperation } from "../../backend/api/merchantRequest";
import { requestWithShortTimeout, type WireResult } from "../../backend/api/requestResult";
import { isValidEmail } from "../../base/emailAddress";
import { readRecord } from "../../base/reading";

export async function sendPosReceiptEmail(
  serverId: number,
  address: string,
): Promise<WireResult<{ queued: true }>> {
  const email = address.trim();
  if (!isValidEmail(email)) return blockedFailure();
  const path = fillPath(ApiPath.merchantOrderSendReceipt, { orderId: String(serverId) });
  const result = await sendOperation(serverId, path, { body: { email } }, { repeatable: false });
  return result.ok ? { ok: true, data: { queued: true } } : result;
}

/** The cached result of `isInvoiceEmailEnabled`; undefined until the backend has answered. */
let isEnabled: boolean | undefined;

/** Whether the merchant wants receipts to be sent by e-mail; null without a usable answer. */
export async function isInvoiceEmailEnabled(): Promise<boolean | null> {
  if (isEnabled !== undefined) return isEnabled;
  const answer = await requestWithShortTimeout(ApiPath.merchantEmailDeliverySettings, {
    method: "GET",
  });
  if (answer.is !== "taken") return null;
  const { emailDeliverySettings } = readRecord(answer.data);
  isEnabled = readRecord(emailDeliverySettings).sendInvoiceEmail === true;
  return isEnabled;
}

export function resetInvoiceEmailCache(): void {
  isEnabled = undefined;
}
