/** What all operations on the merchant's orders, shifts and drawers have in common. */

import { fill } from "../../base/i18n/fill";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";
import type { ApiRequestOptions } from "./apiFetch";
import { getApiMode } from "./apiMode";
import { askMerchant, type Verdict } from "./verdict";

export type WireResult<T> = { ok: true; data: T } | WireFailure;

export type WireFailure = {
  ok: false;
  /**
   * - `offline`: no word from the backend; the same request may be sent again later.
   * - `blocked`: not sent, since something that the backend needs is missing.
   * - `rejected`: the backend said no.
   * - `error`: the backend failed, or its answer lacks what matters.
   */
  reason: "offline" | "blocked" | "rejected" | "error";
  /** What the backend calls it, or the HTTP status. */
  code?: string;
  /** For the user, in the current language. */
  message: string;
  status?: number;
};

/** Whether a request made now would go to the backend. */
export function isOnlineMode(): boolean {
  return getApiMode() === "real";
}

/** Asks the backend and waits 8 seconds at most. */
export async function askInTime(path: string, options?: ApiRequestOptions): Promise<Verdict> {
  if (!isOnlineMode()) return { is: "silent", status: 0 };
  return askMerchant(path, { ...options, patienceMs: IMMEDIATE_TIMEOUT_MS });
}

/** A small table of messages; a key that it doesn't have gives the `blocked` one. */
export function createMessages<Key extends string>(
  table: Readonly<Record<Key | "blocked", TextKey>>,
): (key: Key | "blocked", values?: Record<string, string | number>) => string {
  return (key, values = {}) => fill(tr(table[key] ?? table.blocked), values);
}
