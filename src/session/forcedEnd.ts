/**
 * Ends a session because the user has lost their terminal, or because the backend has sent no
 * access token for a sign-in. Unlike `logout`, this also deletes rights to sign in offline.
 */

import { getBinding } from "./binding";
import { clearGrant, hasGrants } from "./grants";
import { markPendingRevoke } from "./pendingRevoke";
import { endSession, getSession, getSessionUserId, logout } from "./session";

/** Signs the user out, and deletes the offline grants of all users. */
export function forceLogoutOnTokenLoss(reason = "token-loss"): void {
  const userId = getSessionUserId() ?? undefined;
  clearGrant();
  logout();
  markPendingRevoke({ userId, reason });
}

/**
 * Ends the session of a user who has lost their terminal, for example to another user. Also deletes
 * their offline grant for this terminal, or the grants of all users if it isn't known which one is
 * theirs. `kickedUserId`: the user's id or user name; if omitted, the signed-in user. Returns false
 * if nothing was done, for example because another user is signed in.
 */
export function revokeKickedSession(kickedUserId?: string): boolean {
  const session = getSession();
  const userId = getSessionUserId();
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
