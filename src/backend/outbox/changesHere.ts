/** When each row of master data was last changed in this run of the app, counted in changes. */
const changes = new Map<string, number>();
let count = 0;

/** With the key under which `ownNews.ts` knows the row. */
export function noteChange(table: string, key: string): void {
  count += 1;
  changes.set(`${table} ${key}`, count);
}

export const numberOfChanges = () => count;

export const wasChangedAfter = (number: number, table: string, key: string) =>
  (changes.get(`${table} ${key}`) ?? 0) > number;
