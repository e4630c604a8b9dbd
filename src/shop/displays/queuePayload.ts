import { firstNonNull, readList, readRecord, readText } from "../../base/reading";

/** An update of the queue board, with the numbers in preparation and those that are ready. */
export type QueuePayload = {
  preparing: string[];
  ready: string[];
  /**
   * Whether the update has a list called `preparing`, even an empty one. `hasReady`: the same for
   * `ready`.
   */
  hasPrep: boolean;
  hasReady: boolean;
  /** The single number that the update is about; empty if there is none. */
  ticket: string;
  /** Whether the single number is ready. */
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
