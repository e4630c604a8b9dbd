/**
 * The result type and helpers that requests about the merchant's orders, shifts and cash drawers
 * share.
 */

import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";
import type { ApiRequestOptions } from "./apiFetch";
import { getApiMode } from "./apiMode";
import { type ClassifiedAnswer, requestFromBackend } from "./classifyAnswer";

export type WireResult<T> = { ok: true; data: T } | WireFailure;

export type WireFailure = {
  ok: false;
  /**
   * - `offline`: there is no usable answer; the same request may be sent again later.
   * - `blocked`: not sent, because something that the backend needs is missing.
   * - `rejected`: the backend refused the request, or it wasn't sent because the backend would
   *   refuse it.
   * - `error`: the backend failed, refused to return a list, or left out needed data.
   */
  reason: "offline" | "blocked" | "rejected" | "error";
  /** The backend's error code, or another one that tells the reason, such as the HTTP status. */
  code?: string;
  /** Shown to the user, in the current language. */
  message: string;
  status?: number;
};

/** Whether the app sends its requests to a backend. True even while the network is down. */
export function isOnlineMode(): boolean {
  return getApiMode() === "real";
}

/** Sends a request to the backend and waits 8 seconds at most. Never rejects. */
export async function requestWithShortTimeout(
  path: string,
  options?: ApiRequestOptions,
): Promise<ClassifiedAnswer> {
  if (!isOnlineMode()) return { is: "silent", status: 0 };
  return requestFromBackend(path, { ...options, patienceMs: IMMEDIATE_TIMEOUT_MS });
}

/**
 * Returns a function that gives the translated message for a key. For a key that isn't in `table`,
 * it gives the `blocked` message.
 */
export function createMessageLookup<Key extends string>(
  table: Readonly<Record<Key | "blocked", TextKey>>,
): (key: Key | "blocked", values?: Record<string, string | number>) => string {
  return (key, values = {}) => fillPlaceholders(tr(table[key] ?? table.blocked), values);
}
