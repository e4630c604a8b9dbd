import { queryFirst, type SqlValue, withTransaction } from "../../base/db/database";
import { insertRecords, valuesSql } from "../../base/db/insertRecords";

/** Rows that a table has from the start. All of them name the same columns. */
export type SeedRows = {
  table: string;
  /** The columns of the key, where that isn't `id`. */
  key?: readonly string[];
  rows: readonly Readonly<Record<string, SqlValue>>[];
};

const ID = ["id"];

/**
 * Adds rows whose key isn't taken. A row that is there stays as it is, whoever has changed it. Where
 * none is missing, as at most starts, this is a single read.
 */
export async function insertMissing(seeds: readonly SeedRows[]): Promise<void> {
  const counts = seeds.map(({ table, key = ID, rows }, index) => {
    const keys = valuesSql(rows.length, key.length);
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
