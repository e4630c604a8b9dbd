import { run, type SqlValue } from "../db/database";

/** Adds rows whose key isn't taken. A row that is there stays as it is, whoever has changed it. */
export async function insertMissing(
  table: string,
  columns: readonly string[],
  rows: readonly (readonly SqlValue[])[],
): Promise<void> {
  const places = `(${columns.map(() => "?").join(", ")})`;
  await run(
    `INSERT OR IGNORE INTO ${table} (${columns.join(", ")}) VALUES ${rows.map(() => places).join(", ")}`,
    rows.flat(),
  );
}
