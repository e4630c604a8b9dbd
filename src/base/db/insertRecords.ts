import type { SqlValue, Statements } from "./database";

/** What becomes of a row that is there already; without either, the new one is refused. */
export type WhenTaken = {
  or?: "IGNORE" | "REPLACE";
  /** In SQL, such as "(id) DO UPDATE SET ...". */
  onConflict?: string;
};

/** SQLite takes 32,766 values with one statement. */
const MAX_VALUES = 30_000;

/**
 * Writes rows with as few statements as can be, which takes a fraction of the time of one for each, and
 * tells how many were written. All of them name the same columns; the others get what the table has for
 * them.
 */
export async function insertRecords<Column extends string>(
  on: Pick<Statements, "run">,
  table: string,
  records: readonly Readonly<Record<Column, SqlValue>>[],
  { or, onConflict }: WhenTaken = {},
): Promise<number> {
  const [first] = records;
  if (!first) return 0;
  const columns = Object.keys(first) as Column[];
  const atOnce = Math.floor(MAX_VALUES / columns.length);
  let written = 0;
  for (let start = 0; start < records.length; start += atOnce) {
    const rows = records.slice(start, start + atOnce);
    const { changes } = await on.run(
      `INSERT ${or ? `OR ${or}` : ""} INTO ${table} (${columns.join(", ")})
       ${valuesSql(rows.length, columns.length)}
       ${onConflict ? `ON CONFLICT ${onConflict}` : ""}`,
      rows.flatMap((record) => columns.map((column) => record[column])),
    );
    written += changes;
  }
  return written;
}

/** Places for the values of some rows. */
export function valuesSql(rows: number, columns: number): string {
  const row = `(${Array(columns).fill("?").join(", ")})`;
  return `VALUES ${Array(rows).fill(row).join(", ")}`;
}
