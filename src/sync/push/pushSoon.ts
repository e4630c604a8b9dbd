import { onLeftToPush } from "../../backend/outbox/askedLive";
import { isOneOf } from "../../backend/outbox/entries";
import { onQueued } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { listWaiting } from "../../backend/outbox/waiting";
import type { Unsubscribe } from "../../base/listeners";
import { FOR_KITCHEN } from "./pushWork";

const PAUSE_MS = 1000;

/**
 * Calls back a second after a sale, an order's status or its new table was queued: kitchen and guests hear of it
 * from the backend. Also after somebody has asked the backend live, if one of these had to wait for the answer.
 */
export function pushSoon(push: () => void): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const begin = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      push();
    }, PAUSE_MS);
  };
  const stops = [
    onQueued((item) => {
      if (isAwaited(item)) begin();
    }),
    onLeftToPush(() => {
      if (listWaiting().some((item) => isAwaited(item) && item.status === "antre")) begin();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
  };
}

const isAwaited = (item: OutboxItem) => item.kind === "order" || isOneOf(FOR_KITCHEN, item);
