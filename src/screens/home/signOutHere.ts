import { logoutRevoke } from "../../backend/api/terminalStaff";
import { withTimeout } from "../../base/withTimeout";
import { getSession, getSignInMark, logout } from "../../session/session";
import { whenClosingTold } from "../../shop/shifts/tellBackend";

/**
 * Signs out, wherever the button stands. Whoever has just counted the drawer waits until the merchant has the
 * count: without a session it would have to wait for the next sign-in.
 */
export async function signOutHere(): Promise<void> {
  const signIn = getSignInMark();
  await withTimeout(whenClosingTold()).catch(() => {});
  // The session may have ended meanwhile.
  if (signIn !== getSignInMark()) return;
  const session = getSession();
  const deviceId = session?.deviceId?.trim();
  const userId = session?.userId || session?.username;
  if (deviceId || userId) {
    const who = { ...(userId && { userId }), ...(deviceId && { deviceId }) };
    // The request begins while the session still has its token.
    logoutRevoke(who).catch(() => {});
  }
  logout();
}
