import { apiFetch } from "../../backend/api/apiFetch";
import { logoutRevoke } from "../../backend/api/terminalStaff";
import { getJSON, updateJSON } from "../../base/store";
import { withTimeout } from "../../base/withTimeout";
import {
  clearPendingRevoke as clearSlot,
  loadPendingRevoke as loadSlot,
  type PendingRevoke,
  getPendingRevoke as readSlot,
} from "../../session/pendingRevoke";
import { getSession } from "../../session/session";

/**
 * Sessions that have ended here while the backend couldn't be told. The session itself remembers the
 * last one (the slot); others stand in a list of session ids.
 */

const LIST_KEY = "tamboru.sync.pendingRevoke";

const readIds = (stored: unknown) => (Array.isArray(stored) ? stored.map(String) : []);

export async function getPendingRevoke(): Promise<string[]> {
  return readIds(await getJSON(LIST_KEY));
}

export async function markPendingRevoke(sessionId: string): Promise<void> {
  const id = sessionId.trim();
  if (id === "") return;
  await changeIds((ids) => (ids.includes(id) ? ids : [...ids, id]));
}

/** Without an id, all of them. */
export async function clearPendingRevoke(sessionId?: string): Promise<void> {
  await changeIds((ids) => ids.filter((id) => sessionId !== undefined && id !== sessionId));
}

async function changeIds(change: (ids: string[]) => string[]): Promise<void> {
  await updateJSON<unknown>(LIST_KEY, [], (stored) => change(readIds(stored)));
}

/** Tells the backend of every session that it must still end. What fails waits for the next time. */
export async function flushPendingRevokes(): Promise<void> {
  const ids = (await getPendingRevoke()).filter((id) => id !== "");
  const slot = await takeSlot();
  const entries: Pick<PendingRevoke, "sessionId" | "userId">[] = ids.map((id) => ({
    sessionId: id,
  }));
  if (slot?.sessionId && !ids.includes(slot.sessionId)) entries.push({ sessionId: slot.sessionId });
  if (slot?.userId && !slot.sessionId) entries.push({ userId: slot.userId });

  for (const entry of entries) {
    if (!(await isRevoked(entry))) continue;
    if (entry.sessionId) await clearPendingRevoke(entry.sessionId);
    const isSlot = entry.sessionId
      ? entry.sessionId === slot?.sessionId
      : entry.userId === slot?.userId;
    // Somebody may have signed out meanwhile.
    if (isSlot && readSlot()?.markedAt === slot?.markedAt) clearSlot();
  }
}

/** One that is older than the session of now is forgotten: to send it could end the new session. */
async function takeSlot(): Promise<PendingRevoke | null> {
  await loadSlot();
  const slot = readSlot();
  const signedInAt = Date.parse(getSession()?.loginAt ?? "");
  if (!slot || !(Date.parse(slot.markedAt) < signedInAt)) return slot;
  clearSlot();
  return null;
}

async function isRevoked(entry: Parameters<typeof logoutRevoke>[0]): Promise<boolean> {
  try {
    return (await withTimeout(logoutRevoke(entry))).ok;
  } catch {
    return false;
  }
}

/**
 * Tries a change at the backend at once. Only a true answer means that it needn't be queued; the
 * copy that is queued otherwise has the same key, the body's `client_id`.
 */
export async function postImmediate(
  path: string,
  body: Readonly<{ client_id?: string; [field: string]: unknown }>,
): Promise<boolean> {
  try {
    const answer = await withTimeout(apiFetch(path, { body, idempotencyKey: body.client_id }));
    return answer.ok && !answer.fromDummy;
  } catch {
    return false;
  }
}
