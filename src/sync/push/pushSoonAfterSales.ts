import { onDirectSendEnd } from "../../backend/outbox/directSends";
import { hasEntryName } from "../../backend/outbox/entries";
import { onQueued } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { listUnsentItems } from "../../backend/outbox/unsentItems";
import type { Unsubscribe } from "../../base/listeners";
import { KITCHEN_ENTRY_NAMES } from "./pushWorkList";

const PAUSE_MS = 1000;

/**
 * Calls `push` a second after an urgent entry was queued: a sale or a change of it, an order's
 * status, a move to another table, or the voucher of a void sale. Kitchen, guests and other tills
 * see these only through the backend. Also calls it a second after a direct request has ended, if
 * such an entry is still queued. Returns a function that ends this.
 */
export function pushSoonAfterSales(push: () => void): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const startTimer = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      push();
    }, PAUSE_MS);
  };
  const stops = [
    onQueued((item) => {
      if (isUrgent(item)) startTimer();
    }),
    onDirectSendEnd(() => {
      if (listUnsentItems().some((item) => isUrgent(item) && item.status === "antre")) startTimer();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
  };
}

const isUrgent = (item: OutboxItem) =>
  item.kind === "order" || hasEntryName([...KITCHEN_ENTRY_NAMES, "voucher-release"], item);
