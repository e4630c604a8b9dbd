/**
 * The merchant's own reasons for voiding dishes. They come from the backend and are cached on this
 * device.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { requestWithShortTimeout } from "../../backend/api/requestResult";
import { readMerchantSetting, saveMerchantSetting } from "../../base/db/merchantSettings";
import { logAndReturn } from "../../base/failures";
import { parseJson, readList, readRecord, readText } from "../../base/reading";

export const CANCEL_REASON_CACHE_KEY1 = "Master";
export const CANCEL_REASON_CACHE_KEY2 = "CancelReasons";
export const MAX_SERVER_REASON_PRESETS = 50;
const MAX_NAME_LENGTH = 100;

/**
 * `fromServer`: whether the names come from the backend, now or earlier. An empty list then means
 * that the merchant has no reasons.
 */
type CancelReasonPresets = { names: string[]; fromServer: boolean };

/**
 * Fetches the merchant's reasons. Returns the cached ones if the backend gives no usable answer.
 * Never rejects.
 */
export async function resolveCancelReasonPresets(): Promise<CancelReasonPresets> {
  const names = (await fetchServerCancelReasonNames()) ?? (await readCachedCancelReasonNames());
  return { names: names ?? [], fromServer: names !== null };
}

/**
 * Fetches the merchant's reasons and caches them. Returns null if the backend gave no usable
 * answer.
 */
export async function fetchServerCancelReasonNames(): Promise<string[] | null> {
  const answer = await requestWithShortTimeout(ApiPath.merchantCancelReasons, { method: "GET" });
  if (answer.is !== "taken") return null;
  const names = parseServerCancelReasonNames(answer.data);
  const cached = [JSON.stringify(names), new Date().toISOString()] as const;
  await saveMerchantSetting(CANCEL_REASON_CACHE_KEY1, CANCEL_REASON_CACHE_KEY2, ...cached).catch(
    logAndReturn("store the reasons for a void"),
  );
  return names;
}

/**
 * The cached reasons; an empty list if the merchant has none. Returns null if nothing is cached
 * yet, or if it can't be read.
 */
export async function readCachedCancelReasonNames(): Promise<string[] | null> {
  const cached = await readMerchantSetting(CANCEL_REASON_CACHE_KEY1, CANCEL_REASON_CACHE_KEY2);
  const names = parseJson(cached?.value1 ?? "");
  return Array.isArray(names) ? distinctNames(names) : null;
}

export function parseServerCancelReasonNames(body: unknown): string[] {
  const entries = Array.isArray(body) ? body : readList(readRecord(body).data);
  const active = entries.map(readRecord).filter(({ isActive }) => isActive !== false);
  return distinctNames(active.map(({ name }) => name)).slice(0, MAX_SERVER_REASON_PRESETS);
}

/**
 * Leaves out duplicates, empty names and names that are too long. If names differ only in upper and
 * lower case, the first one stays.
 */
function distinctNames(values: readonly unknown[]): string[] {
  const names = new Map<string, string>();
  for (const value of values) {
    const name = readText(value).trim();
    const key = name.toLowerCase();
    if (name !== "" && name.length <= MAX_NAME_LENGTH && !names.has(key)) names.set(key, name);
  }
  return [...names.values()];
}
