/**
 * Stores the supervisor's PIN of a queued payment in the device's secure storage, never in the
 * stored queue. Only payments that an earlier version of the app has queued have a PIN.
 */

import { loadSecret, removeSecret, saveSecret } from "../../base/secrets";

/**
 * PINs that the secure storage hasn't stored yet, or can't store. They are lost when the app ends.
 */
const inMemory = new Map<string, string>();

const keyOf = (itemId: string) => `tamboru.sync.pin.${itemId}`;

export function saveQueuedPin(itemId: string, pin: string): void {
  inMemory.set(itemId, pin);
  void saveSecret(keyOf(itemId), pin).then((isSaved) => {
    if (isSaved) inMemory.delete(itemId);
  });
}

export async function loadQueuedPin(itemId: string): Promise<string> {
  return inMemory.get(itemId) ?? (await loadSecret(keyOf(itemId))) ?? "";
}

export function deleteQueuedPin(itemId: string): void {
  inMemory.delete(itemId);
  void removeSecret(keyOf(itemId));
}
