/** Sessions that end on the backend's word. Unlike a sign-out, this takes the offline grant too. */

import { getBinding } from "./binding";
import { clearGrant, hasGrants } from "./grants";
import { markPendingRevoke } from "./pendingRevoke";
import { endSession, getSession, getSessionUser, logout } from "./session";

export function forceLogoutOnTokenLoss(reason = "token-loss"): void {
  const userId = getSessionUser() ?? undefined;
  clearGrant();
  logout();
  markPendingRevoke({ userId, reason });
}

/**
 * Ends the session of the user whom another sign-in has replaced, or of whoever is here when the
 * backend names nobody. false: it is not about this device's user.
 */
export function revokeKickedSession(kickedUserId?: string): boolean {
  const session = getSession();
  const userId = getSessionUser();
  const kicked = kickedUserId?.trim();
  if (kicked && userId && kicked !== session?.userId && kicked !== session?.username) return false;
  if (!session && !hasGrants()) return false;
  markPendingRevoke({ userId: userId ?? undefined, reason: "kicked" });
  const binding = getBinding();
  const terminalId = binding?.terminalId || session?.terminalId;
  const deviceId = binding?.deviceId || session?.deviceId;
  if (session?.userId && terminalId && deviceId) {
    clearGrant({ userId: session.userId, terminalId, deviceId });
  } else clearGrant();
  endSession();
  return true;
}
