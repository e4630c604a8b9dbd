import { noteFailure } from "../../base/failures";
import { withTimeout } from "../../base/withTimeout";
import { getSession, getSessionToken, getSignInMark, logout } from "../../session/session";
import { whenClosingTold } from "../../shop/shifts/tellBackend";
import { tellLastSignOut } from "../../staff/signIn/signOuts";

/**
 * Signs out, wherever the button stands. Whoever has just counted the drawer waits until the merchant has the
 * count: without a session it would have to wait for the next sign-in.
 */
export async function signOutHere(): Promise<void> {
  const signIn = getSignInMark();
  await withTimeout(whenClosingTold()).catch(() => null);
  // The session may have ended meanwhile.
  if (signIn !== getSignInMark()) return;
  // Both are gone with the session.
  const by = { deviceId: getSession()?.deviceId, token: getSessionToken() };
  logout();
  tellLastSignOut(by).catch(noteFailure("tell of a sign-out"));
}
