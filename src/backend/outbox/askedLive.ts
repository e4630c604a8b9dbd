/**
 * Items of the outbox about which somebody is asking the backend at this moment. A push leaves them alone.
 * Only in memory: when the app ends meanwhile, the next push sends them.
 */
const asked = new Set<string>();

export const isAskedLive = (itemId: string) => asked.has(itemId);

/** Gives the way to leave the item to the push again. */
export function keepFromPush(itemId: string): () => void {
  asked.add(itemId);
  return () => void asked.delete(itemId);
}
