/**
 * The session of the signed-in user. It is kept in memory, and read from storage at the first call.
 * So right after the start of the app, these functions may find nobody signed in, although somebody
 * is. `subscribeSession` calls its listener once the stored session has been read.
 */

import { callListener, type Unsubscribe } from "../base/listeners";
import { getBinding, getTerminal } from "./binding";
import { sessionEndListeners, sessionListeners } from "./listeners";
import { markPendingRevoke } from "./pendingRevoke";
import { takePostLoginRoute } from "./postLoginRoute";
import { storedSession, storeTokens } from "./record";
import { ROLE_STAFF } from "./roles";
import { confirmTerminalServerUrl } from "./server";
import { clearTokenStores, loadRefreshTokenStore } from "./tokens";
import type { Session } from "./types";

/**
 * Returns the session; null if nobody is signed in, or if the stored session hasn't been read yet.
 * Fills in missing fields, mostly from the terminal's binding. This is the live object, not a copy.
 */
export function getSession(): Session | null {
  const session = storedSession.get();
  const binding = getBinding();
  if (!session) return null;
  const defaults: Partial<Session> = {
    role: ROLE_STAFF,
    branchId: binding?.branchId,
    terminalId: binding?.terminalId,
    terminalCode: binding?.terminalCode,
    terminalTag: binding?.tag,
    deviceId: binding?.deviceId,
    merchantName: binding?.merchantName,
  };
  const missing = Object.entries(defaults).filter(
    ([field, value]) => value && !session[field as keyof Session],
  );
  if (missing.length > 0) storedSession.set(Object.assign(session, Object.fromEntries(missing)));
  return session;
}

export function isLoggedIn(): boolean {
  return storedSession.get() !== null;
}

/**
 * Calls the listener after changes of the session, of the terminal's binding or of the offline
 * grants, and when they have been read from storage. If a user is signed in, also calls it now.
 */
export function subscribeSession(listener: () => void): Unsubscribe {
  const unsubscribe = sessionListeners.subscribe(listener);
  if (isLoggedIn()) callListener(listener);
  return unsubscribe;
}

export function saveSession(record: Session): Session {
  const session = {
    ...record,
    role: record.role || ROLE_STAFF,
    loginAt: record.loginAt || new Date().toISOString(),
  };
  storedSession.set(session);
  storeTokens(session);
  if (session.authToken) confirmServer();
  sessionListeners.notify();
  return session;
}

/**
 * Records the present server address as that of the device's terminal. Does nothing if the device
 * has no terminal.
 */
function confirmServer(): void {
  if (getTerminal().terminalCode !== "") confirmTerminalServerUrl();
}

/**
 * Deletes the session, but not its stored tokens. Unlike `endSession`, it doesn't notify the
 * listeners of `onSessionEnd`.
 */
export function clearSession(): void {
  storedSession.clear();
  sessionListeners.notify();
}

/**
 * Signs the user out, and records that this must be reported to the backend. The terminal's binding
 * and the offline grants stay, so that a user with a grant can sign in again without the backend.
 */
export function logout(): void {
  const session = storedSession.get();
  if (session) markPendingRevoke({ userId: getSessionUserId() ?? undefined, reason: "logout" });
  endSession();
}

/**
 * Deletes the session and its tokens, and notifies the listeners of `onSessionEnd`. Unlike
 * `logout`, it records no sign-out for the backend.
 */
export function endSession(): void {
  takePostLoginRoute();
  storedSession.clear();
  clearTokenStores();
  sessionListeners.notify();
  sessionEndListeners.notify();
}

/**
 * Returns the id of the signed-in user, or their user name if there is no id. null if nobody is
 * signed in, or if the stored session hasn't been read yet.
 */
export function getSessionUserId(): string | null {
  const session = storedSession.get();
  return session?.userId || session?.username || null;
}

/**
 * Returns a text that differs for each sign-in, even of the same user. null if nobody is signed in,
 * or if the stored session hasn't been read yet.
 */
export function getSignInId(): string | null {
  const user = getSessionUserId();
  return user === null ? null : `${user} ${storedSession.get()?.loginAt ?? ""}`;
}

/** Adds one to the number of wrong PINs that were sent to the backend as the user's own. */
export function countWrongPin(): void {
  const session = storedSession.get();
  if (!session) return;
  void storedSession.set(Object.assign(session, { wrongPins: (session.wrongPins ?? 0) + 1 }));
}

/**
 * Returns the token for requests to the backend. Empty if there is none, or if it hasn't been read
 * from storage yet.
 */
export function getSessionToken(): string {
  const session = getSession();
  return session?.authToken?.trim() || session?.authKey?.trim() || "";
}

/**
 * Stores renewed tokens in the session. Returns false if a token is missing, or if another user, or
 * nobody, is signed in with the backend by now.
 */
export function applyRefreshedTokens(tokens: {
  accessToken: string;
  refreshToken: string;
  userId?: string;
  username?: string;
}): boolean {
  const session = storedSession.get();
  const authToken = tokens.accessToken.trim();
  const refreshToken = tokens.refreshToken.trim();
  if (!session || session.offline || !authToken || !refreshToken) return false;
  const { userId, username } = tokens;
  const isSameUser =
    (!userId && !username) ||
    (!!userId && userId === session.userId) ||
    (!!username && username === session.username);
  if (!isSameUser) return false;
  storedSession.set(Object.assign(session, { authToken, refreshToken }));
  storeTokens(session);
  confirmServer();
  sessionListeners.notify();
  return true;
}

export async function getRefreshToken(): Promise<string> {
  const session = storedSession.get();
  if (!session || session.offline) return "";
  if (session.refreshToken?.trim()) return session.refreshToken.trim();
  const stored = await loadRefreshTokenStore();
  if (stored && !session.offline) session.refreshToken ||= stored;
  return stored;
}
