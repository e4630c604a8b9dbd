import { queryFirst, type SqlValue, withTransaction } from "../../base/db/database";
import { insertRecords, valuePlaceholders } from "../../base/db/insertRecords";

/** Rows that a table must have from the start. All of them have the same columns. */
export type SeedRows = {
  table: string;
  /** The columns of the key; `id` if omitted. */
  key?: readonly string[];
  rows: readonly Readonly<Record<string, SqlValue>>[];
};

const ID = ["id"];

/**
 * Adds the rows whose keys aren't in the tables yet. Existing rows stay as they are. If none is
 * missing, as at most starts, this only reads once.
 */
export async function insertMissingRows(seeds: readonly SeedRows[]): Promise<void> {
  const counts = seeds.map(({ table, key = ID, rows }, index) => {
    const keys = valuePlaceholders(rows.length, key.length);
    return `(SELECT COUNT(*) FROM ${table} WHERE (${key.join(", ")}) IN (${keys})) AS n${index}`;
  });
  const found = await queryFirst<Record<string, number>>(
    `SELECT ${counts.join(", ")}`,
    seeds.flatMap(({ key = ID, rows }) =>
      rows.flatMap((row) => key.map((column) => row[column] ?? null)),
    ),
  );
  const incomplete = seeds.filter(({ rows }, index) => found?.[`n${index}`] !== rows.length);
  if (incomplete.length === 0) return;
  await withTransaction(async (tx) => {
    for (const { table, rows } of incomplete) {
      await insertRecords(tx, table, rows, { or: "IGNORE" });
    }
  });
}
