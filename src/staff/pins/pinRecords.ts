/** What the device keeps of each user's PIN: in its safe place, or in the store where it has none. */

import { isRecord, parseJson } from "../../base/reading";
import { loadSecret, readSecret, removeSecret, saveSecret } from "../../base/secrets";
import { getItem, removeItem, setItem } from "../../base/store";
import { whatCounts } from "../../base/whatCounts";
import { keyValue } from "../../platform/keyValue";
import { hashPin, type PinRecord } from "../../session/pinHash";

const keyOf = (userId: string) => `tamboru.pin.${userId}`;

/** `pinVersion`: the backend's count of the user's PINs; 0 when unknown. */
export async function savePinHash(userId: string, pin: string, pinVersion = 0): Promise<void> {
  const { salt, hash, iter } = hashPin(pin);
  const updatedAt = new Date().toISOString();
  const record: PinRecord = { v: 1, iter, salt, hash, updatedAt, ...whatCounts({ pinVersion }) };
  const key = keyOf(userId);
  const text = JSON.stringify(record);
  if (await saveSecret(key, text)) await removeItem(key);
  else await setItem(key, text);
}

export async function loadPinRecord(userId: string): Promise<PinRecord | null> {
  const key = keyOf(userId);
  return parse(await loadSecret(key)) ?? parse(await getItem(key));
}

/**
 * Only what will still be there after a restart. Rejects where `loadPinRecord` finds nothing because it
 * can't read: for those who would write a PIN where there is none, or drop what they have stored here.
 */
export async function readStoredPinRecord(userId: string): Promise<PinRecord | null> {
  const key = keyOf(userId);
  const readStore = async () => parse(await keyValue.getItem(key));
  try {
    return parse(await readSecret(key)) ?? (await readStore());
  } catch (error) {
    // A record is in the store only if the safe place has refused it, and has no other.
    const inStore = await readStore();
    if (inStore) return inStore;
    throw error;
  }
}

export async function removePinHash(userId: string): Promise<void> {
  const key = keyOf(userId);
  // One after the other, so that a record on its way into the store is removed too.
  await removeSecret(key);
  await removeItem(key);
}

function parse(text: string | null): PinRecord | null {
  const value = parseJson(text ?? "");
  return isRecord(value) ? (value as PinRecord) : null;
}
