/**
 * Reports to the backend that a session has ended. The backend identifies a session by its user and
 * device, so a late sign-out would end the user's next session. Therefore sign-ins and sign-outs
 * are sent one after the other.
 */

import { logoutRevoke } from "../../backend/api/terminalStaff";
import { runInOrder } from "../../base/runInOrder";
import {
  clearPendingRevoke,
  getPendingRevoke,
  loadPendingRevoke,
  type PendingRevoke,
} from "../../session/pendingRevoke";
import { getSession } from "../../session/session";

export const runInSignInOrder = <T>(task: () => Promise<T>) =>
  runInOrder("sign-in or sign-out", task);

type EndedSession = Parameters<typeof logoutRevoke>[0];

/** Reports a sign-out. Resolves to true if the backend has accepted it. */
export const reportSignOut = (ended: EndedSession) => runInSignInOrder(() => sendSignOut(ended));

const sendSignOut = async (ended: EndedSession, token?: string) =>
  (await logoutRevoke(ended, { token })).ok;

/**
 * Reports the last sign-out if the backend hasn't accepted it yet. If this fails, the next call
 * tries again. After the next sign-in of any user, the sign-out isn't reported any more, because
 * the backend could end the new session. `by`: the device id and access token for the request.
 */
export function reportPendingSignOut(
  by: { deviceId?: string; token?: string } = {},
): Promise<void> {
  return runInSignInOrder(async () => {
    const last = await findPendingSignOut();
    if (!last?.sessionId && !last?.userId) return;
    const { sessionId, userId } = last;
    const { deviceId, token } = by;
    const isAccepted = await sendSignOut(
      { ...(sessionId ? { sessionId } : { userId }), deviceId },
      token,
    );
    // Another sign-out may have been stored while this one was being sent. It must still be
    // reported.
    if (isAccepted && getPendingRevoke()?.markedAt === last.markedAt) clearPendingRevoke();
  });
}

/**
 * Returns the last unreported sign-out. If it is older than the present session, it is deleted
 * instead: the backend could end the new session because of it.
 */
async function findPendingSignOut(): Promise<PendingRevoke | null> {
  await loadPendingRevoke();
  const last = getPendingRevoke();
  const signedInAt = Date.parse(getSession()?.loginAt ?? "");
  if (!last || !(Date.parse(last.markedAt) < signedInAt)) return last;
  clearPendingRevoke();
  return null;
}

/**
 * Deletes the unreported sign-out of a user who has just signed in again on this device. `names`:
 * the user's id and user name.
 */
export function cancelPendingSignOut(...names: string[]): void {
  const userId = getPendingRevoke()?.userId;
  if (userId && names.includes(userId)) clearPendingRevoke();
}
