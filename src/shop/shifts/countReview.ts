import { enqueueSync } from "../../backend/outbox/outbox";
import { noteServerContact } from "../../backend/outbox/syncState";
import { getPendingReviewSid } from "../drawer/cashSession";
import { cashApproveBe } from "./cashRegister";
import { type DrawerCount, findDrawerCount } from "./shiftDrawer";
import { cashApprovePayload, shouldQueueW1 } from "./workforceOperations";

/** A count that was far off waits for a manager's word. */
export type CountReview = { sessionId: string; count: DrawerCount | null };

export async function loadReview(): Promise<CountReview | null> {
  const sessionId = await getPendingReviewSid();
  if (!sessionId) return null;
  return { sessionId, count: await findDrawerCount(sessionId).catch(() => null) };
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
  if (!shouldQueueW1(result)) return { state: "refused", message: result.message };
  enqueueSync("other", cashApprovePayload(sessionId, note));
  return { state: "queued" };
}
