import type { OutboxItem } from "../../backend/outbox/outbox";

/**
 * What became of an entry of the queue. Of "failed" there may be three in a row, then the run ends;
 * "failed-once" is the entry's own trouble, which waiting can't mend.
 */
export type PushOutcome = "sent" | "failed" | "failed-once" | "skipped";

export function noteSent(item: OutboxItem, note = ""): "sent" {
  Object.assign(item, { status: "terkirim", note } satisfies Partial<OutboxItem>);
  return "sent";
}

export function noteFailed(item: OutboxItem, note: string): "failed" {
  Object.assign(item, { status: "gagal", note } satisfies Partial<OutboxItem>);
  return "failed";
}

/** The backend has said no. The next run asks again. */
export function noteRefused(item: OutboxItem, note: string): "failed-once" {
  noteFailed(item, note.slice(0, 160));
  return "failed-once";
}

/** It can't be sent in its present form. Only the first run that finds out counts it. */
export function noteUnsendable(item: OutboxItem, note: string): "failed-once" | "skipped" {
  if (item.status === "gagal") return "skipped";
  noteFailed(item, note);
  return "failed-once";
}

/** It concerns this device alone. */
export function noteLocal(item: OutboxItem, note: string): "skipped" {
  noteSent(item, note);
  item.local = true;
  return "skipped";
}
