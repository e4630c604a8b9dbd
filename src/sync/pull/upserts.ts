/** Parts of upserts in SQL. */

/** Takes the pulled values over. */
export const take = (...columns: string[]) =>
  columns.map((column) => `${column} = excluded.${column}`).join(", ");

/** A row that the device knows better comes without the time of the question (`backend/outbox/ownNews.ts`). */
export const IS_NEWER_HERE = "excluded.syncDate IS NULL";

/** The same for values that change here too. */
export const takeUnlessNewer = (...columns: string[]) =>
  columns
    .map((column) => `${column} = iif(${IS_NEWER_HERE}, ${column}, excluded.${column})`)
    .join(", ");
