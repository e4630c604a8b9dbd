import type { SqlValue, Statements } from "./database";

/** What becomes of a row that is there already; without either, the new one is refused. */
export type WhenTaken = {
  or?: "IGNORE" | "REPLACE";
  /** In SQL, such as "(id) DO UPDATE SET ...". */
  onConflict?: string;
};

/**
 * Writes rows with one statement, which takes a fraction of the time of one for each, and tells how
 * many were written. All of them name the same columns; the others get what the table has for them.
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
  const values: SqlValue[] = [];
  for (const record of records) {
    for (const column of columns) values.push(record[column]);
  }
  const { changes } = await on.run(
    `INSERT ${or ? `OR ${or}` : ""} INTO ${table} (${columns.join(", ")})
     ${valuesSql(records.length, columns.length)}
     ${onConflict ? `ON CONFLICT ${onConflict}` : ""}`,
    values,
  );
  return changes;
}

/** Places for the values of some rows. */
export function valuesSql(rows: number, columns: number): string {
  const row = `(${Array(columns).fill("?").join(", ")})`;
  return `VALUES ${Array(rows).fill(row).join(", ")}`;
}
