/**
 * The manager's PIN that a waiting operation is sent with. It lies in the device's safe place until
 * the operation has gone out, and never in the stored queue.
 */

import { loadSecret, removeSecret, saveSecret } from "../../base/secrets";

/** What the safe place has not taken, or not yet: it lasts until the app ends. */
const inMemory = new Map<string, string>();

const keyOf = (itemId: string) => `tamboru.sync.pin.${itemId}`;

export function keepPin(itemId: string, pin: string): void {
  inMemory.set(itemId, pin);
  void saveSecret(keyOf(itemId), pin).then((isSaved) => {
    if (isSaved) inMemory.delete(itemId);
  });
}

export async function loadQueuedPin(itemId: string): Promise<string> {
  return inMemory.get(itemId) ?? (await loadSecret(keyOf(itemId))) ?? "";
}

export function forgetPin(itemId: string): void {
  inMemory.delete(itemId);
  void removeSecret(keyOf(itemId));
}
