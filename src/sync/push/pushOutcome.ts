import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { createListeners } from "../../base/listeners";

/**
 * The result of an attempt to send an entry. "failed": the backend gave no usable answer; after
 * several of these in a row the run ends. "refused": the backend has refused this entry, which says
 * nothing about others. "skipped": it wasn't sent.
 */
export type PushOutcome = "sent" | "failed" | "refused" | "skipped";

const tried = createListeners();

/**
 * Called after each attempt to send an entry of the outbox: several times a second during a push.
 */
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

/** Notes that the backend has refused the entry. The next run sends it again. */
export function noteRefused(item: OutboxItem, note: string): "refused" {
  item.wasRefused = true;
  noteFailed(item, note.slice(0, 160));
  item.isRefused = true;
  return "refused";
}

/**
 * Notes that the entry can't be sent as it is. Returns "refused" the first time and "skipped"
 * afterwards, so that it is counted only once.
 */
export function noteUnsendable(item: OutboxItem, note: string): "refused" | "skipped" {
  return item.isRefused ? "skipped" : noteRefused(item, note);
}

/** Notes that the entry only concerns this device and isn't sent. */
export function noteLocal(item: OutboxItem, note: string): "skipped" {
  noteSent(item, note);
  item.local = true;
  return "skipped";
}
