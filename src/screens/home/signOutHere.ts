import { noteFailure } from "../../base/failures";
import { withTimeout } from "../../base/withTimeout";
import { getSession, getSessionToken, getSignInMark, logout } from "../../session/session";
import { whenClosingTold } from "../../shop/shifts/tellBackend";
import { tellLastSignOut } from "../../staff/signIn/signOuts";

/**
 * Signs the user out. If the drawer has just been counted, it first waits until the backend has the
 * count: without a session, the count could only be sent after the next sign-in.
 */
export async function signOutHere(): Promise<void> {
  const signIn = getSignInMark();
  await withTimeout(whenClosingTold()).catch(() => null);
  // Meanwhile the session may have ended, or another user may have signed in.
  if (signIn !== getSignInMark()) return;
  // Read before `logout`, which deletes both.
  const by = { deviceId: getSession()?.deviceId, token: getSessionToken() };
  logout();
  tellLastSignOut(by).catch(noteFailure("tell of a sign-out"));
}
