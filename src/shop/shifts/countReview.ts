import { enqueueSync } from "../../backend/outbox/outbox";
import { noteServerContact } from "../../backend/outbox/syncState";
import { findExpectedCash, getPendingReviewSid, postponeReview } from "../drawer/cashSession";
import { cashApproveBe } from "./cashRegister";
import { type DrawerCount, findDrawerCount } from "./shiftDrawer";
import { cashApprovePayload, shouldQueueW1 } from "./workforceOperations";

/**
 * A drawer's count that a manager has to approve. `count`: null if this device has no record of it,
 * or can't read it.
 */
export type CountReview = { sessionId: string; count: DrawerCount | null };

/**
 * Loads the count that a manager has to approve next; null if there is none. A count whose approval
 * is still queued is returned too, but only after all others.
 */
export async function loadCountReview(): Promise<CountReview | null> {
  const sessionId = await getPendingReviewSid();
  if (!sessionId) return null;
  const count = await findDrawerCount(sessionId).catch(() => null);
  // Uses the cash that the backend expected, if known. The till may have expected another amount.
  const expected = (await findExpectedCash(sessionId)) ?? count?.expected ?? 0;
  return { sessionId, count: count && { ...count, expected } };
}

type ReviewOutcome =
  | { state: "approved" }
  /** The backend gave no usable answer. The next push sends the approval. */
  | { state: "queued" }
  /** `message`: the reason, for the user. */
  | { state: "refused"; message: string };

export async function approveCount(sessionId: string, note: string): Promise<ReviewOutcome> {
  const result = await cashApproveBe(sessionId, note.trim());
  if (result.ok) {
    noteServerContact();
    return { state: "approved" };
  }
  if (!shouldQueueW1(result)) {
    await postponeReview(sessionId);
    return { state: "refused", message: result.message };
  }
  enqueueSync("other", cashApprovePayload(sessionId, note));
  return { state: "queued" };
}
