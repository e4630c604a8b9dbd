/**
 * Stores the offline grants: the hashes of their PINs in the device's secure storage, the rest in
 * the normal storage. If the secure storage is missing or fails, everything is stored in the normal
 * one.
 */

import { isRecord, type JsonRecord, parseJson, readRecord } from "../base/reading";
import { runInOrder } from "../base/runInOrder";
import { loadSecretOrReject, removeSecret, saveSecret } from "../base/secrets";
import { getItemOrReject, removeItem, setItem } from "../base/store";
import type { ValueStorage } from "../base/storedValue";

const HASHES_KEY = "tamboru.session.grantHashes";
const TASK_KEY = "offline grants";

export const grantStorage: ValueStorage = {
  read: (key, hasNews) =>
    runInOrder(TASK_KEY, async () => {
      const text = await getItemOrReject(key);
      const stored = parseJson(text ?? "");
      if (!isRecord(stored) || !isRecord(stored.grants)) return text;
      const { hashes, rest } = separateHashes(stored);
      // An earlier version, or a device without a working secure storage, has stored the hashes
      // together with the rest. This tries to move them to the secure storage.
      if (Object.keys(hashes).length > 0) {
        await storeGrants(key, stored);
        return text;
      }
      const storedHashes = readRecord(parseJson((await readHashes(hasNews)) ?? ""));
      return JSON.stringify(
        mapGrants(rest, (grant, id) => ({ ...grant, staffPinHash: storedHashes[id] })),
      );
    }),
  write: (key, text) => runInOrder(TASK_KEY, () => storeGrants(key, readRecord(parseJson(text)))),
  remove: (key) =>
    runInOrder(TASK_KEY, async () => {
      await Promise.all([removeSecret(HASHES_KEY), removeItem(key)]);
    }),
};

/**
 * Reads the PIN hashes. Rejects if the secure storage fails, because it may work the next time. But
 * if a new grant is waiting to be stored, returns null, and the old hashes are lost. Otherwise a
 * device with a broken keystore could never store a grant again.
 */
async function readHashes(hasNews: () => boolean): Promise<string | null> {
  try {
    return await loadSecretOrReject(HASHES_KEY);
  } catch (error) {
    if (hasNews()) return null;
    throw error;
  }
}

async function storeGrants(key: string, stored: JsonRecord): Promise<void> {
  const { hashes, rest } = separateHashes(stored);
  const isSafe = await saveSecret(HASHES_KEY, JSON.stringify(hashes));
  await setItem(key, JSON.stringify(isSafe ? rest : stored));
}

function separateHashes(stored: JsonRecord): { hashes: JsonRecord; rest: JsonRecord } {
  const hashes: JsonRecord = {};
  const rest = mapGrants(stored, ({ staffPinHash, ...grant }, id) => {
    if (staffPinHash) hashes[id] = staffPinHash;
    return grant;
  });
  return { hashes, rest };
}

function mapGrants(
  stored: JsonRecord,
  change: (grant: JsonRecord, id: string) => JsonRecord,
): JsonRecord {
  const grants = Object.entries(readRecord(stored.grants));
  return {
    ...stored,
    grants: Object.fromEntries(grants.map(([id, grant]) => [id, change(readRecord(grant), id)])),
  };
}
