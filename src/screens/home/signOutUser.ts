import { logAndReturn } from "../../base/failures";
import { withTimeout } from "../../base/withTimeout";
import { getSession, getSessionToken, getSignInId, logout } from "../../session/session";
import { whenClosingSent } from "../../shop/shifts/sendShiftChanges";
import { reportPendingSignOut } from "../../staff/signIn/signOuts";

/**
 * Signs the user out. If the drawer has just been counted, it first waits some seconds for the
 * backend to receive the count: without a session, the count could only be sent after the next
 * sign-in.
 */
export async function signOutUser(): Promise<void> {
  const signIn = getSignInId();
  await withTimeout(whenClosingSent()).catch(() => null);
  // Meanwhile the session may have ended, or another user may have signed in.
  if (signIn !== getSignInId()) return;
  // Read before `logout`, which deletes both.
  const credentials = { deviceId: getSession()?.deviceId, token: getSessionToken() };
  logout();
  reportPendingSignOut(credentials).catch(logAndReturn("report a sign-out"));
}
