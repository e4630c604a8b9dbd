/**
 * Telling the backend that a session has ended. It knows the session by its user and device: a sign-out that
 * arrives after the same user's next sign-in would end that one. So the two take turns.
 */

import { logoutRevoke } from "../../backend/api/terminalStaff";
import { inTurn } from "../../base/turns";
import {
  clearPendingRevoke,
  getPendingRevoke,
  loadPendingRevoke,
  type PendingRevoke,
} from "../../session/pendingRevoke";
import { getSession } from "../../session/session";

export const inSessionTurn = <T>(task: () => Promise<T>) => inTurn("sign-in or sign-out", task);

type Ended = Parameters<typeof logoutRevoke>[0];

/** Whether the backend has taken it. */
export const tellSignOut = (ended: Ended) => inSessionTurn(() => isTaken(ended));

const isTaken = async (ended: Ended, token?: string) => (await logoutRevoke(ended, { token })).ok;

/** Tells of the last session that has ended here, unless the backend knows. What fails waits for the next time. */
export function tellLastSignOut(by: { deviceId?: string; token?: string } = {}): Promise<void> {
  return inSessionTurn(async () => {
    const last = await findUntold();
    if (!last?.sessionId && !last?.userId) return;
    const { sessionId, userId } = last;
    const { deviceId, token } = by;
    const isTold = await isTaken({ ...(sessionId ? { sessionId } : { userId }), deviceId }, token);
    // Somebody may have signed out meanwhile.
    if (isTold && getPendingRevoke()?.markedAt === last.markedAt) clearPendingRevoke();
  });
}

/** One that is older than the session of now is forgotten: to send it could end the new session. */
async function findUntold(): Promise<PendingRevoke | null> {
  await loadPendingRevoke();
  const last = getPendingRevoke();
  const signedInAt = Date.parse(getSession()?.loginAt ?? "");
  if (!last || !(Date.parse(last.markedAt) < signedInAt)) return last;
  clearPendingRevoke();
  return null;
}

/** The backend has let one of these in again, from this device. */
export function dropSignOutOf(...names: string[]): void {
  const userId = getPendingRevoke()?.userId;
  if (userId && names.includes(userId)) clearPendingRevoke();
}
