import { isUnsent, keepOnly, listOutbox } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { toGroupPaymentRequest } from "./mapping/groupPayment";

const MAX_ITEMS = 500;
const MAX_SENT = 100;
const MAX_LOST_SHARES = 100;

/** Keeps everything that waits, and the newest of what was sent. */
export function trimOutbox(): void {
  const items = listOutbox();
  const waiting = items.filter(isUnsent);
  const lost = waiting.filter(isLostShare);
  const dropped = new Set(lost.slice(0, -MAX_LOST_SHARES));
  const kept = waiting.filter((item) => !dropped.has(item));
  const room = Math.min(MAX_SENT, Math.max(0, MAX_ITEMS - kept.length));
  const sent = items.filter((item) => !isUnsent(item));
  keepOnly([...kept, ...(room > 0 ? sent.slice(-room) : [])]);
}

/** A share of a bill that the backend can't book by itself. The payment of the whole bill covers it. */
function isLostShare({ id, kind, status, payload }: OutboxItem): boolean {
  const isFailedShare = kind === "order" && payload.op === "group-payment" && status === "gagal";
  return isFailedShare && toGroupPaymentRequest(payload, id) === null;
}
