import { createListeners } from "../../base/listeners";

/**
 * The ids of outbox items, and the keys of changed rows, that are being sent directly at this
 * moment. A push skips them. They are only in memory: if the app ends meanwhile, the next push
 * sends them.
 */
const idsBeingSent = new Set<string>();

export const isBeingSentDirectly = (itemId: string) => idsBeingSent.has(itemId);

const endListeners = createListeners();

/**
 * Calls the listener when an item is no longer being sent directly. If the item is still queued, a
 * push can send it now, and then the items that had to wait for it.
 */
export const onDirectSendEnd = endListeners.subscribe;

/**
 * Keeps a push from starting to send the item while it is sent directly. Returns a function that
 * ends this.
 */
export function lockForDirectSend(itemId: string): () => void {
  idsBeingSent.add(itemId);
  return () => {
    if (idsBeingSent.delete(itemId)) endListeners.notify();
  };
}
