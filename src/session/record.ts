/** Keeps the session in memory, and stores a copy without its secrets. */

import { isRecord, parseJson } from "../base/reading";
import { createStoredValue } from "../base/storedValue";
import { sessionListeners } from "./listeners";
import { ROLE_STAFF } from "./roles";
import {
  loadAuthTokenStore,
  loadRefreshTokenStore,
  saveAuthTokenStore,
  saveRefreshTokenStore,
} from "./tokens";
import type { Session } from "./types";

export const storedSession = createStoredValue<Session | null>({
  key: "tamboru.session.current",
  initial: null,
  parse: (text) => {
    const record = parseJson(text);
    return isRecord(record)
      ? ({ ...record, role: record.role || ROLE_STAFF } as Session)
      : undefined;
  },
  format: (session) => {
    // Takes the secrets out by name, so a further secret field of `Session` would land in the
    // stored copy unless it is listed here.
    const { authToken: _access, refreshToken: _refresh, authKey: _key, ...record } = session ?? {};
    return JSON.stringify(record);
  },
  onLoaded: (session) => {
    sessionListeners.notify();
    if (session) void restoreTokens(session);
  },
});

async function restoreTokens(session: Session): Promise<void> {
  if (session.authToken || session.refreshToken) {
    // Earlier versions stored the tokens together with the session.
    storeTokens(session);
    // Writing the same session again sends it through `format`, which drops the tokens from the
    // stored copy. If a listener has replaced the session, writing would bring the old one back.
    if (storedSession.get() === session) storedSession.set(session);
    return;
  }
  const [authToken, refreshToken] = await Promise.all([
    loadAuthTokenStore(),
    loadRefreshTokenStore(),
  ]);
  // During the wait, somebody may have signed out or in, and these tokens would then reach the
  // wrong session.
  if (storedSession.get() !== session || session.offline) return;
  // Keeps a token that was renewed while the stored one was being read.
  if (authToken) session.authToken ||= authToken;
  if (refreshToken) session.refreshToken ||= refreshToken;
}

export function storeTokens({ authToken = "", refreshToken = "" }: Session): void {
  void saveAuthTokenStore(authToken);
  void saveRefreshTokenStore(refreshToken);
}

/** Returns the fields that have a text, and trims them. The others are left out. */
export function trimmedFields<Fields extends Record<string, string | undefined>>(
  fields: Fields,
): Partial<Fields> {
  // Spaces alone become an empty text, which the filter drops: { a: " x ", b: " " } gives { a: "x"
  // }.
  const trimmed = Object.entries(fields).map(([name, value]) => [name, value?.trim()]);
  return Object.fromEntries(trimmed.filter(([, value]) => value)) as Partial<Fields>;
}
