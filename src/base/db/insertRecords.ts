import type { SqlValue, Statements } from "./database";

/** What happens if a row with the same key exists. Without these options, the insert fails. */
export type ConflictRule = {
  or?: "IGNORE" | "REPLACE";
  /** SQL such as "(id) DO UPDATE SET ...". */
  onConflict?: string;
};

/** SQLite allows 32,766 values in one statement. */
const MAX_VALUES = 30_000;

/**
 * Inserts rows with as few statements as possible, which is much faster than one statement for each
 * row. Returns how many rows were written. All records must have the same columns. In new and
 * replaced rows, the table's other columns get their default values.
 */
export async function insertRecords<Column extends string>(
  on: Pick<Statements, "run">,
  table: string,
  records: readonly Readonly<Record<Column, SqlValue>>[],
  { or, onConflict }: ConflictRule = {},
): Promise<number> {
  const [first] = records;
  if (!first) return 0;
  const columns = Object.keys(first) as Column[];
  const rowsPerStatement = Math.floor(MAX_VALUES / columns.length);
  let written = 0;
  for (let start = 0; start < records.length; start += rowsPerStatement) {
    const rows = records.slice(start, start + rowsPerStatement);
    const { changes } = await on.run(
      `INSERT ${or ? `OR ${or}` : ""} INTO ${table} (${columns.join(", ")})
       ${valuePlaceholders(rows.length, columns.length)}
       ${onConflict ? `ON CONFLICT ${onConflict}` : ""}`,
      rows.flatMap((record) => columns.map((column) => record[column])),
    );
    written += changes;
  }
  return written;
}

/**
 * Returns SQL placeholders for several rows, such as "VALUES (?, ?), (?, ?)" for two rows of two
 * columns.
 */
export function valuePlaceholders(rows: number, columns: number): string {
  const row = `(${Array(columns).fill("?").join(", ")})`;
  return `VALUES ${Array(rows).fill(row).join(", ")}`;
}
