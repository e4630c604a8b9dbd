/**
 * Counts events since the app started. Their numbers tell which came first, even if the device's
 * clock is changed.
 */
let eventCount = 0;

export function nextEventNumber(): number {
  eventCount += 1;
  return eventCount;
}

/**
 * For each row, the number of the event with which its present values were written or requested.
 */
const lastEvents = new Map<string, number>();

/**
 * Records that a row has got new values. `key`: the key that `pullGuard.ts` uses for the row.
 * `event`: the number of the event with which the values were written or requested; by default a
 * new one.
 */
export function recordRowChange(table: string, key: string, event = nextEventNumber()): void {
  lastEvents.set(`${table} ${key}`, event);
}

export const wasRowChangedAfter = (event: number, table: string, key: string) =>
  (lastEvents.get(`${table} ${key}`) ?? 0) > event;
