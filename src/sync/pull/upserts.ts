/** Parts of SQL upserts for pulled rows. */

/** SQL that overwrites these columns with the pulled values. */
export const overwriteColumnsSql = (...columns: string[]) =>
  columns.map((column) => `${column} = excluded.${column}`).join(", ");

/**
 * SQL condition: this device has newer values in this row. Such rows are written with `syncDate`
 * null (see `backend/outbox/pullGuard.ts`).
 */
export const IS_NEWER_HERE = "excluded.syncDate IS NULL";

/** SQL that overwrites these columns with the pulled values, unless this device has newer ones. */
export const overwriteUnlessNewerHereSql = (...columns: string[]) =>
  columns
    .map((column) => `${column} = iif(${IS_NEWER_HERE}, ${column}, excluded.${column})`)
    .join(", ");
