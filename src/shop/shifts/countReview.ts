import { enqueueSync } from "../../backend/outbox/outbox";
import { noteServerContact } from "../../backend/outbox/syncState";
import { findExpectedThere, getPendingReviewSid, postponeReview } from "../drawer/cashSession";
import { cashApproveBe } from "./cashRegister";
import { type DrawerCount, findDrawerCount } from "./shiftDrawer";
import { cashApprovePayload, shouldQueueW1 } from "./workforceOperations";

/** A count that was far off waits for a manager's word. */
export type CountReview = { sessionId: string; count: DrawerCount | null };

export async function loadReview(): Promise<CountReview | null> {
  const sessionId = await getPendingReviewSid();
  if (!sessionId) return null;
  const count = await findDrawerCount(sessionId).catch(() => null);
  // The manager judges what the merchant misses, whatever the till has worked out.
  const expected = (await findExpectedThere(sessionId)) ?? count?.expected ?? 0;
  return { sessionId, count: count && { ...count, expected } };
}

type ReviewOutcome =
  | { state: "approved" }
  /** The backend can't be asked now. It hears of it with the next push. */
  | { state: "queued" }
  /** The message is the backend's, and may be empty. */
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
