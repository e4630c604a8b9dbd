import { KR_OP_MOVE_TABLE, KR_OP_STATUS } from "../../backend/outbox/entries";
import { onQueued } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import type { Unsubscribe } from "../../base/listeners";

const PAUSE_MS = 1000;

/**
 * Calls back a second after a sale, an order's status or its new table was queued: kitchen and guests hear of it
 * from the backend.
 */
export function pushSoon(push: () => void): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const unsubscribe = onQueued((item) => {
    if (!isAwaited(item)) return;
    timer ??= setTimeout(() => {
      timer = undefined;
      push();
    }, PAUSE_MS);
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}

const isAwaited = ({ kind, payload }: OutboxItem) =>
  kind === "order" || payload.op === KR_OP_STATUS || payload.op === KR_OP_MOVE_TABLE;
