/** What the backend says of the merchant, and what the device keeps of it for when it is silent. */

import { initDb } from "../../base/db/database";
import { readMerchantSetting, saveMerchantSetting } from "../../base/db/merchantSettings";
import { ignoreFailure } from "../../base/failures";
import { createListeners } from "../../base/listeners";
import { readRecord } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import { getBaseUrl } from "../../session/server";
import { askMerchant } from "../api/verdict";

const silence = createListeners();

/** Called when the backend was asked for the profile, and didn't answer. */
export const onProfileSilent = silence.subscribe;

/**
 * All places where the profile may tell something, the likeliest first; none without an answer, or with one that
 * comes after the device has become another terminal.
 */
export async function fetchProfilePlaces(): Promise<unknown[]> {
  const asked = placeOfDevice();
  const answer = await askMerchant("api/merchant/profile", { method: "GET" });
  if (asked !== placeOfDevice()) return [];
  if (answer.is === "silent") silence.notify();
  if (answer.is !== "taken") return [];
  const profile = readRecord(answer.data);
  return [profile, profile.merchant, profile.branch, profile.profile, profile.data];
}

const placeOfDevice = () =>
  `${getBaseUrl()} ${getTerminal().branchId} ${getTerminal().terminalCode}`;

/** The two values of a row; nothing when there is no row, or an empty one. */
export async function readKept(key1: string, key2: string): Promise<[string?, string?]> {
  const setting = await readMerchantSetting(key1, key2);
  return setting?.value1?.trim() ? [setting.value1, setting.value2 ?? undefined] : [];
}

/** What can't be stored is in force all the same, until the app ends. */
export async function keep(
  key1: string,
  key2: string,
  value1: string,
  value2?: string,
): Promise<void> {
  await ignoreFailure("keep what the merchant has set", async () => {
    await initDb();
    await saveMerchantSetting(key1, key2, value1, value2);
  });
}
