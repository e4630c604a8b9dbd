import type { QueuePayload } from "./queuePayload";

/** The tickets that guests wait for, and those that they can pick up. A full list takes no more. */
export type QueueLists = { preparing: readonly string[]; ready: readonly string[] };

export const NO_QUEUE: QueueLists = { preparing: [], ready: [] };

/** What fits on each list of a customer display, and of the queue board. */
export const DISPLAY_TICKETS = 6;
export const BOARD_TICKETS = 12;
/** The board knows more than it shows: how many wait besides, and who has the same number. */
export const KNOWN_TICKETS = 100;

export function addPreparing(lists: QueueLists, ticket: string, most: number): QueueLists {
  return { ...lists, preparing: addLast(lists.preparing, ticket, most) };
}

/** It stays in preparation until somebody calls it. */
export function addReady(lists: QueueLists, ticket: string, most: number): QueueLists {
  return { ...lists, ready: addLast(lists.ready, ticket, most) };
}

/** What is called stands first; a ticket that stands there already keeps its place. */
export function callTicket(lists: QueueLists, ticket: string, most: number): QueueLists {
  const { preparing, ready } = lists;
  return {
    preparing: preparing.filter((each) => each !== ticket),
    ready: ready.includes(ticket) ? ready : [ticket, ...ready].slice(0, most),
  };
}

/** What the branch's queue says. */
export function takeUpdate(lists: QueueLists, update: QueuePayload, most: number): QueueLists {
  const { preparing, ready, hasPrep, hasReady, ticket, done } = update;
  const next = {
    preparing: hasPrep ? firstOnes(preparing, most) : lists.preparing,
    ready: hasReady ? firstOnes(ready, most) : lists.ready,
  };
  if (ticket === "") return next;
  return done ? callTicket(next, ticket, most) : addPreparing(next, ticket, most);
}

/** What has happened since `lists` were known. */
export function joinQueue(lists: QueueLists, since: QueueLists, most: number): QueueLists {
  const called = since.ready.reduceRight((next, ticket) => callTicket(next, ticket, most), lists);
  return since.preparing.reduce((next, ticket) => addPreparing(next, ticket, most), called);
}

/** Each once: a board can't take away the second of two equal numbers. */
const firstOnes = (tickets: readonly string[], most: number) =>
  [...new Set(tickets)].slice(0, most);

function addLast(list: readonly string[], ticket: string, most: number): readonly string[] {
  return list.includes(ticket) || list.length >= most ? list : [...list, ticket];
}
