/** Stores which users still have the PIN that was set for them, and must choose their own. */

import { getItem, setItem } from "../../base/store";
import { keyValue } from "../../platform/keyValue";

export const PIN_MUST_CHANGE_PREFIX = "tamboru.pin.mustChange.";

export const markPinChangeRequired = (userId: string) => saveFlag(userId, "1");
export const clearPinChangeRequired = (userId: string) => saveFlag(userId, "0");

async function saveFlag(userId: string, flag: "0" | "1"): Promise<void> {
  const user = userId.trim();
  if (user !== "") await setItem(PIN_MUST_CHANGE_PREFIX + user, flag);
}

export async function isPinChangeRequired(userId: string): Promise<boolean> {
  const user = userId.trim();
  if (user === "") return false;
  const key = PIN_MUST_CHANGE_PREFIX + user;
  try {
    return (await keyValue.getItem(key)) === "1";
  } catch {
    // The store can't be read. The user must change the PIN, unless the app has read or written
    // since its start that they needn't.
    return (await getItem(key)) !== "0";
  }
}
