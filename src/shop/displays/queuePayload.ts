import { firstNonNull, readList, readRecord, readText } from "../../base/reading";

/** An update of the board that shows which tickets are being prepared and which can be picked up. */
export type QueuePayload = {
  preparing: string[];
  ready: string[];
  /** The update had a list of tickets in preparation, even an empty one. */
  hasPrep: boolean;
  hasReady: boolean;
  /** The one ticket that the update is about, or the empty text. */
  ticket: string;
  /** That ticket can be picked up. */
  done: boolean;
};

export function parseQueuePayload(data: unknown, fallbackStatus = ""): QueuePayload {
  const update = readRecord(data);
  return {
    preparing: readTickets(update.preparing ?? update.tickets),
    ready: readTickets(update.ready),
    hasPrep: Array.isArray(update.preparing),
    hasReady: Array.isArray(update.ready),
    ticket: readTicket(update),
    done: /^(ready|done|call)$/i.test(readText(update.status ?? fallbackStatus).trim()),
  };
}

export function readTicket(data: Record<string, unknown>): string {
  return readText(firstNonNull(data, "ticket", "code", "no", "salesNum")).trim();
}

function readTickets(value: unknown): string[] {
  return readList(value)
    .map((ticket) => readText(ticket).trim())
    .filter((ticket) => ticket !== "");
}
