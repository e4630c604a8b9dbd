import { keepOnlyItems, whenRestored } from "../../src/backend/outbox/outbox";
import type { OutboxItem } from "../../src/backend/outbox/outboxItem";
import { enqueueUntyped } from "../unit/queue";
import { reportTimeRatio } from "./measure";

const sale = { salesNum: "TRX-B001-T01-20260301-0007-3FA2", items: [{ menuId: "12", qty: 1 }] };

const waiting: OutboxItem[] = Array.from({ length: 5000 }, (_, index) => ({
  id: `waiting-${index}`,
  kind: "order",
  payload: sale,
  createdAt: "2026-03-01T05:00:00.000Z",
  status: "antre",
}));

/**
 * Queues 20,000 sales. The queue is stored a moment later, which isn't measured because no cashier
 * has to wait for it.
 */
async function queueSales(list: readonly OutboxItem[], round: number): Promise<void> {
  keepOnlyItems(list);
  for (let n = 0; n < 20_000; n += 1) enqueueUntyped("order", sale, `new-${round}-${n}`);
}

test("measures how much a long queue slows down the queueing of a sale", async () => {
  await whenRestored();
  keepOnlyItems(waiting);
  await reportTimeRatio(
    "queueing a sale behind 5,000 waiting ones, against an empty queue",
    1.5,
    (round) => queueSales(waiting, round),
    (round) => queueSales([], round),
  );
}, 120_000);
