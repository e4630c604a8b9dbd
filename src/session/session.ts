/**
 * Who is signed in. The record in memory leads. It is read from the store by whoever asks first, so
 * at start the answer may be "nobody" for a moment: those whom that matters to subscribe.
 */

import { callListener, type Unsubscribe } from "../base/listeners";
import { getBinding, getTerminal } from "./binding";
import { sessionEndListeners, sessionListeners } from "./listeners";
import { markPendingRevoke } from "./pendingRevoke";
import { takePostLoginRoute } from "./postLoginRoute";
import { current, storeTokens } from "./record";
import { ROLE_STAFF } from "./roles";
import { confirmHome } from "./server";
import { clearTokenStores, loadRefreshTokenStore } from "./tokens";
import type { Session } from "./types";

/** The live record, completed with what the terminal's binding knows. */
export function getSession(): Session | null {
  const session = current.get();
  const binding = getBinding();
  if (!session) return null;
  const known: Partial<Session> = {
    role: ROLE_STAFF,
    branchId: binding?.branchId,
    terminalId: binding?.terminalId,
    terminalCode: binding?.terminalCode,
    terminalTag: binding?.tag,
    deviceId: binding?.deviceId,
    merchantName: binding?.merchantName,
  };
  const missing = Object.entries(known).filter(
    ([field, value]) => value && !session[field as keyof Session],
  );
  if (missing.length > 0) current.set(Object.assign(session, Object.fromEntries(missing)));
  return session;
}

export function isLoggedIn(): boolean {
  return current.get() !== null;
}

/** The listener hears of a session that is known already at once. */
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
  current.set(session);
  storeTokens(session);
  if (session.authToken) confirmServer();
  sessionListeners.notify();
  return session;
}

/** Without a terminal, a session says nothing about where the terminal's server is. */
function confirmServer(): void {
  if (getTerminal().terminalCode !== "") confirmHome();
}

export function clearSession(): void {
  current.clear();
  sessionListeners.notify();
}

/** Signs out. The terminal binding and the offline grants stay, so the user can come back offline. */
export function logout(): void {
  const session = current.get();
  if (session) markPendingRevoke({ userId: getSessionUser() ?? undefined, reason: "logout" });
  endSession();
}

/** Drops the session and all that lives with it, without telling the backend. */
export function endSession(): void {
  takePostLoginRoute();
  current.clear();
  clearTokenStores();
  sessionListeners.notify();
  sessionEndListeners.notify();
}

/** The id of the signed-in user, else the name that they signed in with. */
export function getSessionUser(): string | null {
  const session = current.get();
  return session?.userId || session?.username || null;
}

/** Tells one sign-in from the next, also of the same user; null when nobody is signed in. */
export function getSignInMark(): string | null {
  const user = getSessionUser();
  return user === null ? null : `${user} ${current.get()?.loginAt ?? ""}`;
}

/** The backend has counted a wrong PIN against whoever is signed in. */
export function countWrongPin(): void {
  const session = current.get();
  if (!session) return;
  void current.set(Object.assign(session, { wrongPins: (session.wrongPins ?? 0) + 1 }));
}

/** What the backend knows this session by; the empty text without one. */
export function getSessionToken(): string {
  const session = getSession();
  return session?.authToken?.trim() || session?.authKey?.trim() || "";
}

/** Takes new tokens into the session that they were asked for; false when it isn't in force. */
export function applyRefreshedTokens(tokens: {
  accessToken: string;
  refreshToken: string;
  userId?: string;
  username?: string;
}): boolean {
  const session = current.get();
  const authToken = tokens.accessToken.trim();
  const refreshToken = tokens.refreshToken.trim();
  if (!session || session.offline || !authToken || !refreshToken) return false;
  const { userId, username } = tokens;
  const isSameUser =
    (!userId && !username) ||
    (!!userId && userId === session.userId) ||
    (!!username && username === session.username);
  if (!isSameUser) return false;
  current.set(Object.assign(session, { authToken, refreshToken }));
  storeTokens(session);
  confirmServer();
  sessionListeners.notify();
  return true;
}

export async function getRefreshToken(): Promise<string> {
  const session = current.get();
  if (!session || session.offline) return "";
  if (session.refreshToken?.trim()) return session.refreshToken.trim();
  const stored = await loadRefreshTokenStore();
  if (stored && !session.offline) session.refreshToken ||= stored;
  return stored;
}
