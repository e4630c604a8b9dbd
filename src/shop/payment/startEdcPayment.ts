import { readText } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { callPaymentApp } from "../../platform/edcPayment";

/** The Android packages of the bank's apps for card payments. Only the first one is used. */
export const EDC_PACKAGES = ["com.bca.apos", "id.co.bca.cpdroid"] as const;

export type EdcResult =
  | { ok: true; approvalCode: string; cardNo?: string }
  /**
   * `cancelled`: the app returned without an approval. `failed`: the app couldn't be opened, or its
   * answer couldn't be read.
   */
  | { ok: false; reason: "cancelled" | "failed" };

/**
 * Opens the bank's app on this device for a card payment, and returns its result. Never rejects.
 */
export async function startEdcPayment(amount: number, refNo: string): Promise<EdcResult> {
  try {
    const answer = await callPaymentApp(EDC_PACKAGES[0], {
      amount: String(roundHalfUp(amount)),
      refNo,
      transType: "SALE",
    });
    const approvalCode = readText(answer.approvalCode);
    const cardNo = readText(answer.cardNo);
    if (approvalCode === "") return { ok: false, reason: "cancelled" };
    return { ok: true, approvalCode, ...(cardNo && { cardNo }) };
  } catch {
    return { ok: false, reason: "failed" };
  }
}
