/** Reads whether a payment needs a photo as its proof. */

import { findYesNo, readRecord } from "../../base/reading";

const FLAG_NAMES = [
  "requirePaymentProof",
  "require_payment_proof",
  "proofRequired",
  "proof_required",
];
const PAYMENT_SECTIONS = ["paymentSettings", "payment_settings", "payment", "settings"];

/**
 * Whether a payment needs a photo as its proof, according to the settings in the backend's answer.
 */
export function parseRequirePaymentProof(answer: unknown): boolean {
  return findFlag(answer, ["posBehaviorSettings", "posBehavior", "pb", ...PAYMENT_SECTIONS]);
}

/**
 * Like `parseRequirePaymentProof`, but also accepts the older name `pos_behavior` for a section of
 * the settings.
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
  return findYesNo([source, ...sections.map((name) => source[name])], FLAG_NAMES) ?? false;
}
