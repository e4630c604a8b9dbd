/**
 * Fetches the merchant's profile from the backend, and stores settings from it for times without
 * the backend.
 */

import { initDb } from "../../base/db/database";
import { readMerchantSetting, saveMerchantSetting } from "../../base/db/merchantSettings";
import { logIfItFails } from "../../base/failures";
import { createListeners } from "../../base/listeners";
import { readRecord } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import { getBaseUrl } from "../../session/server";
import { requestFromBackend } from "../api/classifyAnswer";

const unansweredListeners = createListeners();

/** Calls the listener when the backend gave no usable answer to a request for the profile. */
export const onProfileUnanswered = unansweredListeners.subscribe;

/**
 * Fetches the profile and returns all records in it that may hold a setting, the likeliest first.
 * Returns an empty list if the backend refuses or doesn't answer, or if the device got another
 * terminal or server meanwhile.
 */
export async function fetchProfileRecords(): Promise<unknown[]> {
  const serverAndTerminal = getServerAndTerminal();
  const answer = await requestFromBackend("api/merchant/profile", { method: "GET" });
  if (serverAndTerminal !== getServerAndTerminal()) return [];
  if (answer.is === "silent") unansweredListeners.notify();
  if (answer.is !== "taken") return [];
  const profile = readRecord(answer.data);
  return [profile, profile.merchant, profile.branch, profile.profile, profile.data];
}

const getServerAndTerminal = () =>
  `${getBaseUrl()} ${getTerminal().branchId} ${getTerminal().terminalCode}`;

/** Returns the two values of a stored setting; an empty list if it isn't stored. */
export async function readStoredSetting(key1: string, key2: string): Promise<[string?, string?]> {
  const setting = await readMerchantSetting(key1, key2);
  return setting?.value1?.trim() ? [setting.value1, setting.value2 ?? undefined] : [];
}

/**
 * Stores a setting. Never rejects: a value that can't be stored is still used until the app ends.
 */
export async function storeSetting(
  key1: string,
  key2: string,
  value1: string,
  value2?: string,
): Promise<void> {
  await logIfItFails("store the merchant's settings", async () => {
    await initDb();
    await saveMerchantSetting(key1, key2, value1, value2);
  });
}
