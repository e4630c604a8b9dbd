import { logoutRevoke } from "../../backend/api/terminalStaff";
import { getJSON, updateJSON } from "../../base/store";
import { withTimeout } from "../../base/withTimeout";
import {
  clearPendingRevoke,
  getPendingRevoke,
  loadPendingRevoke,
  type PendingRevoke,
} from "../../session/pendingRevoke";
import { getSession } from "../../session/session";
import { getPendingPin } from "../../staff/signIn/pendingPin";

/**
 * Sessions that have ended here while the backend couldn't be told. The session itself remembers the
 * last one; earlier versions have left a list of session ids.
 */

const LIST_KEY = "tamboru.sync.pendingRevoke";

const readIds = (stored: unknown) =>
  Array.isArray(stored) ? stored.map(String).filter((id) => id !== "") : [];

export const listOldRevokes = async () => readIds(await getJSON(LIST_KEY));

const dropOldRevoke = (sessionId: string) =>
  updateJSON<unknown>(LIST_KEY, [], (stored) => readIds(stored).filter((id) => id !== sessionId));

/** Tells the backend of every session that it must still end. What fails waits for the next time. */
export async function flushPendingRevokes(): Promise<void> {
  // The backend has that session already, and would end it with the user's former one.
  if (getPendingPin()) return;
  const ids = await listOldRevokes();
  const slot = await takeSlot();
  const entries: Pick<PendingRevoke, "sessionId" | "userId">[] = ids.map((id) => ({
    sessionId: id,
  }));
  if (slot?.sessionId && !ids.includes(slot.sessionId)) entries.push({ sessionId: slot.sessionId });
  if (slot?.userId && !slot.sessionId) entries.push({ userId: slot.userId });

  for (const entry of entries) {
    if (!(await isRevoked(entry))) continue;
    if (entry.sessionId) await dropOldRevoke(entry.sessionId);
    const isSlot = entry.sessionId
      ? entry.sessionId === slot?.sessionId
      : entry.userId === slot?.userId;
    // Somebody may have signed out meanwhile.
    if (isSlot && getPendingRevoke()?.markedAt === slot?.markedAt) clearPendingRevoke();
  }
}

/** One that is older than the session of now is forgotten: to send it could end the new session. */
async function takeSlot(): Promise<PendingRevoke | null> {
  await loadPendingRevoke();
  const slot = getPendingRevoke();
  const signedInAt = Date.parse(getSession()?.loginAt ?? "");
  if (!slot || !(Date.parse(slot.markedAt) < signedInAt)) return slot;
  clearPendingRevoke();
  return null;
}

async function isRevoked(entry: Parameters<typeof logoutRevoke>[0]): Promise<boolean> {
  try {
    return (await withTimeout(logoutRevoke(entry))).ok;
  } catch {
    return false;
  }
}
