import { isUnsent, keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";

const MAX_ITEMS = 500;
const MAX_SENT = 100;

/**
 * Deletes old sent entries from the outbox. Keeps all unsent ones and up to a hundred of the sent
 * ones.
 */
export function deleteOldSentEntries(): void {
  const items = listOutbox();
  const waiting = items.filter(isUnsent);
  const room = Math.min(MAX_SENT, Math.max(0, MAX_ITEMS - waiting.length));
  const sent = items.filter((item) => !isUnsent(item));
  keepOnlyItems([...waiting, ...(room > 0 ? sent.slice(-room) : [])]);
}
