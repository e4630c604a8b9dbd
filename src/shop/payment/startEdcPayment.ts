import { readText } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { askBankApp } from "../../platform/edcPayment";

/** The bank's apps for card machines. Only the first is ever started. */
export const EDC_PACKAGES = ["com.bca.apos", "id.co.bca.cpdroid"] as const;

export type EdcResult =
  | { ok: true; approvalCode: string; cardNo?: string }
  /** `cancelled`: it came back without an approval. `failed`: it isn't there, or didn't start. */
  | { ok: false; reason: "cancelled" | "failed" };

/** Lets the bank's app on this device take a card payment. It never rejects. */
export async function startEdcPayment(amount: number, refNo: string): Promise<EdcResult> {
  try {
    const answer = await askBankApp(EDC_PACKAGES[0], {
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
