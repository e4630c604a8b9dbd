/**
 * Reports sign-outs that couldn't be reported to the backend at the time. The last one is stored by
 * `session/pendingRevoke.ts`. Older app versions have also left a list of session ids.
 */

import { getJSON, updateJSON } from "../../base/store";
import { clearPendingRevoke, getPendingRevoke } from "../../session/pendingRevoke";
import { reportPendingSignOut, reportSignOut } from "../../staff/signIn/signOuts";

const LIST_KEY = "tamboru.sync.pendingRevoke";

const readIds = (stored: unknown) =>
  Array.isArray(stored) ? stored.map(String).filter((id) => id !== "") : [];

export const listOldSignOuts = async () => readIds(await getJSON(LIST_KEY));

const deleteOldSignOut = (sessionId: string) =>
  updateJSON<unknown>(LIST_KEY, [], (stored) => readIds(stored).filter((id) => id !== sessionId));

/**
 * Reports the last sign-out to the backend, unless that has been done or somebody has signed in
 * since. Also reports the sign-outs that older app versions have left in a list. Those that fail
 * are reported next time.
 */
export async function flushPendingRevokes(): Promise<void> {
  for (const sessionId of await listOldSignOuts()) {
    if (!(await reportSignOut({ sessionId }))) continue;
    await deleteOldSignOut(sessionId);
    if (getPendingRevoke()?.sessionId === sessionId) clearPendingRevoke();
  }
  await reportPendingSignOut();
}
