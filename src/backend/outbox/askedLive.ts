import { createListeners } from "../../base/listeners";

/**
 * Items of the outbox, and changed rows by their key, about which somebody is asking the backend at this moment. A push
 * leaves them alone.
 * Only in memory: when the app ends meanwhile, the next push sends them.
 */
const asked = new Set<string>();

export const isAskedLive = (itemId: string) => asked.has(itemId);

const left = createListeners();

/** Called when the push may send something again, and what has waited behind it. */
export const onLeftToPush = left.subscribe;

/** Gives the way to leave the item to the push again. */
export function keepFromPush(itemId: string): () => void {
  asked.add(itemId);
  return () => {
    if (asked.delete(itemId)) left.notify();
  };
}
