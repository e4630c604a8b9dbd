/**
 * Sessions that have ended here while the backend couldn't be told. The session itself remembers the
 * last one; earlier versions have left a list of session ids.
 */

import { getJSON, updateJSON } from "../../base/store";
import { clearPendingRevoke, getPendingRevoke } from "../../session/pendingRevoke";
import { tellLastSignOut, tellSignOut } from "../../staff/signIn/signOuts";

const LIST_KEY = "tamboru.sync.pendingRevoke";

const readIds = (stored: unknown) =>
  Array.isArray(stored) ? stored.map(String).filter((id) => id !== "") : [];

export const listOldRevokes = async () => readIds(await getJSON(LIST_KEY));

const dropOldRevoke = (sessionId: string) =>
  updateJSON<unknown>(LIST_KEY, [], (stored) => readIds(stored).filter((id) => id !== sessionId));

/** Tells the backend of every session that it must still end. What fails waits for the next time. */
export async function flushPendingRevokes(): Promise<void> {
  for (const sessionId of await listOldRevokes()) {
    if (!(await tellSignOut({ sessionId }))) continue;
    await dropOldRevoke(sessionId);
    if (getPendingRevoke()?.sessionId === sessionId) clearPendingRevoke();
  }
  await tellLastSignOut();
}
