/**
 * Stores the session's tokens in the device's secure storage. If that is missing or fails, the
 * tokens are only in memory, so they are lost when the app restarts.
 */

import { loadSecret, removeSecret, saveSecret } from "../base/secrets";
import { getItem, removeItem } from "../base/store";

const ACCESS_KEY = "tamboru.session.authToken";
const REFRESH_KEY = "tamboru.session.refreshToken";

export const saveAuthTokenStore = (token: string) => save(ACCESS_KEY, token);
export const saveRefreshTokenStore = (token: string) => save(REFRESH_KEY, token);
export const loadAuthTokenStore = () => load(ACCESS_KEY);
export const loadRefreshTokenStore = () => load(REFRESH_KEY);
export const clearAuthTokenStore = () => clear(ACCESS_KEY);
export const clearRefreshTokenStore = () => clear(REFRESH_KEY);

export function clearTokenStores(): void {
  void clearAuthTokenStore();
  void clearRefreshTokenStore();
}

async function save(key: string, token: string): Promise<void> {
  const trimmed = token.trim();
  if (trimmed === "") await clear(key);
  // This also removes a token that an earlier version stored in the normal storage. It may belong
  // to a former user.
  else await Promise.all([saveSecret(key, trimmed), removeItem(key)]);
}

async function load(key: string): Promise<string> {
  const token = (await loadSecret(key))?.trim();
  // Earlier versions used the normal storage.
  return token || (await getItem(key))?.trim() || "";
}

async function clear(key: string): Promise<void> {
  await Promise.all([removeSecret(key), removeItem(key)]);
}
