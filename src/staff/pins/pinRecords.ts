/**
 * Stores a hash of each user's PIN in the device's secure storage. If that is missing or fails, the
 * normal store is used.
 */

import { isRecord, parseJson } from "../../base/reading";
import { loadSecret, loadSecretOrReject, removeSecret, saveSecret } from "../../base/secrets";
import { getItem, removeItem, setItem } from "../../base/store";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { keyValue } from "../../platform/keyValue";
import { hashPin, type PinRecord } from "../../session/pinHash";

const keyOf = (userId: string) => `tamboru.pin.${userId}`;

/**
 * Stores the hash of a user's PIN. `pinVersion`: the backend's version number of the PIN; 0 if
 * unknown.
 */
export async function savePinHash(userId: string, pin: string, pinVersion = 0): Promise<void> {
  const { salt, hash, iter } = hashPin(pin);
  const updatedAt = new Date().toISOString();
  const record: PinRecord = {
    v: 1,
    iter,
    salt,
    hash,
    updatedAt,
    ...withoutEmptyFields({ pinVersion }),
  };
  const key = keyOf(userId);
  const text = JSON.stringify(record);
  if (await saveSecret(key, text)) await removeItem(key);
  else await setItem(key, text);
}

export async function loadPinRecord(userId: string): Promise<PinRecord | null> {
  const key = keyOf(userId);
  return parseRecord(await loadSecret(key)) ?? parseRecord(await getItem(key));
}

/**
 * Reads the stored hash of a user's PIN; null if there is none. Unlike `loadPinRecord`, it rejects
 * if the storage can't be read. Use it where a missing hash has consequences, for example if any
 * PIN is then accepted.
 */
export async function readStoredPinRecord(userId: string): Promise<PinRecord | null> {
  const key = keyOf(userId);
  const readStore = async () => parseRecord(await keyValue.getItem(key));
  try {
    return parseRecord(await loadSecretOrReject(key)) ?? (await readStore());
  } catch (error) {
    // If the store has a record, it is the only one: the secure storage had refused it.
    const inStore = await readStore();
    if (inStore) return inStore;
    throw error;
  }
}

export async function removePinHash(userId: string): Promise<void> {
  const key = keyOf(userId);
  // One after the other. Otherwise a record that the secure storage has just refused could be
  // written to the normal store after the removal.
  await removeSecret(key);
  await removeItem(key);
}

function parseRecord(text: string | null): PinRecord | null {
  const value = parseJson(text ?? "");
  return isRecord(value) ? (value as PinRecord) : null;
}
