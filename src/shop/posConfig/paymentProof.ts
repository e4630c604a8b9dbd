/** Reads whether a payment needs a photo as its proof. */

import { findYesNo, readRecord } from "../../base/reading";

const NAMES = ["requirePaymentProof", "require_payment_proof", "proofRequired", "proof_required"];
const PAYMENT_SECTIONS = ["paymentSettings", "payment_settings", "payment", "settings"];

/**
 * Whether a payment needs a photo as its proof, according to the backend's answer with the
 * terminal's settings.
 */
export function parseRequirePaymentProof(answer: unknown): boolean {
  return findFlag(answer, ["posBehaviorSettings", "posBehavior", "pb", ...PAYMENT_SECTIONS]);
}

/**
 * Whether a payment needs a photo as its proof, according to a terminal's complete settings. These
 * may also contain it under `pos_behavior`, an older name.
 */
export function parseRequireProof(config: unknown): boolean {
  return findFlag(config, [
    "posBehaviorSettings",
    "posBehavior",
    "pb",
    "pos_behavior",
    ...PAYMENT_SECTIONS,
  ]);
}

function findFlag(config: unknown, sections: readonly string[]): boolean {
  const source = readRecord(config);
  return findYesNo([source, ...sections.map((name) => source[name])], NAMES) ?? false;
}
