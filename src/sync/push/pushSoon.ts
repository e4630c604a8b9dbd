import { type OutboxItem, onQueued } from "../../backend/outbox/outbox";
import type { Unsubscribe } from "../../base/listeners";
import { KR_OP_STATUS } from "../../shop/orders/orderOperations";

const PAUSE_MS = 1000;

/**
 * Calls back a second after a sale or an order's status was queued: kitchen and guests hear of it from
 * the backend. `push` gives how much it has sent. If that was anything, more may wait by now, such as
 * the payment of a sale that had to become an order first; otherwise the next sale is soon enough.
 */
export function pushSoon(push: () => Promise<number>): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;

  function ask(): void {
    if (!isOver) timer ??= setTimeout(run, PAUSE_MS);
  }

  async function run(): Promise<void> {
    timer = undefined;
    if ((await push().catch(() => 0)) > 0) ask();
  }

  const unsubscribe = onQueued((item) => {
    if (isAwaited(item)) ask();
  });
  return () => {
    isOver = true;
    unsubscribe();
    clearTimeout(timer);
  };
}

const isAwaited = ({ kind, payload }: OutboxItem) =>
  kind === "order" || payload.op === KR_OP_STATUS;
