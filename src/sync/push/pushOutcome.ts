import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { createListeners } from "../../base/listeners";

/**
 * What became of an entry of the queue. Of "failed" there may be three in a row, then the run ends;
 * "refused" is the entry's own trouble, and says nothing of what comes next.
 */
export type PushOutcome = "sent" | "failed" | "refused" | "skipped";

const tried = createListeners();

/** Called for each entry of the outbox that was tried: several times a second while a push runs. */
export const onEntryTried = tried.subscribe;

export function noteSent(item: OutboxItem, note = ""): "sent" {
  Object.assign(item, { status: "terkirim", note } satisfies Partial<OutboxItem>);
  tried.notify();
  return "sent";
}

export function noteFailed(item: OutboxItem, note: string): "failed" {
  const triedAt = new Date().toISOString();
  Object.assign(item, {
    status: "gagal",
    note,
    triedAt,
    isRefused: undefined,
  } satisfies Partial<OutboxItem>);
  tried.notify();
  return "failed";
}

/** The backend has said no. The next run asks again. */
export function noteRefused(item: OutboxItem, note: string): "refused" {
  item.wasRefused = true;
  noteFailed(item, note.slice(0, 160));
  item.isRefused = true;
  return "refused";
}

/** It can't be sent in its present form. Only the first run that finds out counts it. */
export function noteUnsendable(item: OutboxItem, note: string): "refused" | "skipped" {
  return item.isRefused ? "skipped" : noteRefused(item, note);
}

/** It concerns this device alone. */
export function noteLocal(item: OutboxItem, note: string): "skipped" {
  noteSent(item, note);
  item.local = true;
  return "skipped";
}
