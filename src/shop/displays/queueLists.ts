import type { QueuePayload } from "./queuePayload";

/**
 * The queue that guests see: the order numbers in preparation, and the ready ones. If a list is
 * full, no number is added at its end.
 */
export type QueueLists = { preparing: readonly string[]; ready: readonly string[] };

export const NO_QUEUE: QueueLists = { preparing: [], ready: [] };

/**
 * The greatest length of each list on a customer display. `MAX_BOARD_TICKETS` is the one for the
 * queue board.
 */
export const MAX_DISPLAY_TICKETS = 6;
export const MAX_BOARD_TICKETS = 12;
/**
 * The greatest length of the lists that the queue board stores. It stores more numbers than it
 * shows, to count the hidden ones and to notice a number that is already listed.
 */
export const MAX_STORED_TICKETS = 100;

export function addPreparing(lists: QueueLists, ticket: string, most: number): QueueLists {
  return { ...lists, preparing: addLast(lists.preparing, ticket, most) };
}

/** Adds a number to the ready ones. It also stays in preparation until it is called. */
export function addReady(lists: QueueLists, ticket: string, most: number): QueueLists {
  return { ...lists, ready: addLast(lists.ready, ticket, most) };
}

/**
 * Adds a called number at the beginning of the ready ones, and removes it from those in
 * preparation. If the number is ready already, it keeps its place. If the list is full, its last
 * number is dropped.
 */
export function callTicket(lists: QueueLists, ticket: string, most: number): QueueLists {
  const { preparing, ready } = lists;
  return {
    preparing: preparing.filter((each) => each !== ticket),
    ready: ready.includes(ticket) ? ready : [ticket, ...ready].slice(0, most),
  };
}

/** Applies an update of the branch's queue. */
export function applyQueueUpdate(
  lists: QueueLists,
  update: QueuePayload,
  most: number,
): QueueLists {
  const { preparing, ready, hasPrep, hasReady, ticket, done } = update;
  const next = {
    preparing: hasPrep ? limitUnique(preparing, most) : lists.preparing,
    ready: hasReady ? limitUnique(ready, most) : lists.ready,
  };
  if (ticket === "") return next;
  return done ? callTicket(next, ticket, most) : addPreparing(next, ticket, most);
}

/**
 * Adds newer numbers to `lists`: moves those of `since.ready` to the ready ones, and adds those of
 * `since.preparing` to the ones in preparation.
 */
export function addLaterChanges(lists: QueueLists, since: QueueLists, most: number): QueueLists {
  const called = since.ready.reduceRight((next, ticket) => callTicket(next, ticket, most), lists);
  return since.preparing.reduce((next, ticket) => addPreparing(next, ticket, most), called);
}

/** Lists each number only once: the board couldn't remove the second of two equal ones. */
const limitUnique = (tickets: readonly string[], most: number) =>
  [...new Set(tickets)].slice(0, most);

function addLast(list: readonly string[], ticket: string, most: number): readonly string[] {
  return list.includes(ticket) || list.length >= most ? list : [...list, ticket];
}
