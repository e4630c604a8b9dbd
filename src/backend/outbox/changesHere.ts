/** What happens in a run of the app, counted: no clock has to tell what came first. */
let events = 0;

export function countEvent(): number {
  events += 1;
  return events;
}

/** By row, with which event its present values came. */
const changes = new Map<string, number>();

/** With the key under which `ownNews.ts` knows the row. */
export function noteChange(table: string, key: string, event = countEvent()): void {
  changes.set(`${table} ${key}`, event);
}

export const wasChangedAfter = (event: number, table: string, key: string) =>
  (changes.get(`${table} ${key}`) ?? 0) > event;
