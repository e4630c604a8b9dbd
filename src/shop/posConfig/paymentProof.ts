/** Whether a photo has to prove a payment before it counts. */

import { findYesNo, readRecord } from "../../base/reading";

const NAMES = ["requirePaymentProof", "require_payment_proof", "proofRequired", "proof_required"];
const PAYMENT_SECTIONS = ["paymentSettings", "payment_settings", "payment", "settings"];

/** Reads what the backend answered. */
export function parseRequirePaymentProof(answer: unknown): boolean {
  return findFlag(answer, ["posBehaviorSettings", "posBehavior", "pb", ...PAYMENT_SECTIONS]);
}

/** Reads a whole configuration, in which the older name of the behaviour section may stand too. */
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
