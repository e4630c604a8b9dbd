import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { createListeners } from "../../base/listeners";

/**
 * The result of an attempt to send an entry. "sent": the entry is done, usually because the backend
 * has accepted it. "failed": usually, the backend gave no usable answer; several of these in a row
 * can end the run. "refused": something is wrong with this entry alone, usually because the backend
 * has refused it. "skipped": the entry wasn't sent, because it has to wait or needn't be sent.
 */
export type PushOutcome = "sent" | "failed" | "refused" | "skipped";

const attemptListeners = createListeners();

/**
 * Calls the listener after each attempt to send an entry of the outbox: several times a second
 * during a push.
 */
export const onEntryTried = attemptListeners.subscribe;

export function markSent(item: OutboxItem, note = ""): "sent" {
  Object.assign(item, { status: "terkirim", note } satisfies Partial<OutboxItem>);
  attemptListeners.notify();
  return "sent";
}

export function markFailed(item: OutboxItem, note: string): "failed" {
  const triedAt = new Date().toISOString();
  Object.assign(item, {
    status: "gagal",
    note,
    triedAt,
    isRefused: undefined,
  } satisfies Partial<OutboxItem>);
  attemptListeners.notify();
  return "failed";
}

/** Stores in the entry that the backend has refused it. The next run sends it again. */
export function markRefused(item: OutboxItem, note: string): "refused" {
  item.wasRefused = true;
  markFailed(item, note.slice(0, 160));
  item.isRefused = true;
  return "refused";
}

/**
 * Stores in the entry that it can't be sent as it is. Returns "refused" the first time and
 * "skipped" afterwards, so that the entry counts as a failure only once.
 */
export function markUnsendable(item: OutboxItem, note: string): "refused" | "skipped" {
  return item.isRefused ? "skipped" : markRefused(item, note);
}

/** Marks an entry as done that needn't be sent. */
export function markLocal(item: OutboxItem, note: string): "skipped" {
  markSent(item, note);
  item.local = true;
  return "skipped";
}
