import { logoutRevoke } from "../../backend/api/terminalStaff";
import { getSession, logout } from "../../session/session";

/** Signs out from the menu. The request begins while the session still has its token. */
export function signOutHere(): void {
  const session = getSession();
  const deviceId = session?.deviceId?.trim();
  const userId = session?.userId || session?.username;
  if (deviceId || userId) {
    const who = { ...(userId && { userId }), ...(deviceId && { deviceId }) };
    logoutRevoke(who).catch(() => {});
  }
  logout();
}
