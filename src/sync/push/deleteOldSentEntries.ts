import { isUnsent, keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";

const MAX_ITEMS = 500;
const MAX_SENT = 100;

/**
 * Deletes old sent entries from the outbox. Keeps all unsent ones and up to a hundred of the sent
 * ones.
 */
export function deleteOldSentEntries(): void {
  const items = listOutbox();
  const unsent = items.filter(isUnsent);
  const sentToKeep = Math.min(MAX_SENT, Math.max(0, MAX_ITEMS - unsent.length));
  const sent = items.filter((item) => !isUnsent(item));
  keepOnlyItems([...unsent, ...(sentToKeep > 0 ? sent.slice(-sentToKeep) : [])]);
}
