import * as platform from "../../src/platform/database";
import type { Database, SqlValue } from "../../src/platform/database.types";

/** Called before each database statement of the app. If it throws, the statement fails. */
export type StatementListener = (sql: string, params: readonly SqlValue[]) => void;

let listener: StatementListener = () => {};

/**
 * Calls `next` before each statement from now on; without `next`, nothing is called any more.
 * Import this file before the app opens its database.
 */
export function watchStatements(next: StatementListener = () => {}): void {
  listener = next;
}

/** The database that the app has opened last. */
let opened: Database | undefined;

const { openDatabase } = platform;
jest.spyOn(platform, "openDatabase").mockImplementation(async (name) => {
  const database = await openDatabase(name);
  opened = database;
  return {
    run: async (sql, params) => {
      listener(sql, params);
      return database.run(sql, params);
    },
    all: async <T>(sql: string, params: readonly SqlValue[]) => {
      listener(sql, params);
      return database.all<T>(sql, params);
    },
    first: async <T>(sql: string, params: readonly SqlValue[]) => {
      listener(sql, params);
      return database.first<T>(sql, params);
    },
    exec: async (sql) => {
      listener(sql, []);
      return database.exec(sql);
    },
  };
});

/**
 * Runs `work`, and returns the tables of which any statement has to read every row, because it can't
 * use an index.
 */
export async function listScannedTables(work: () => Promise<unknown>): Promise<string[]> {
  const statements = new Map<string, readonly SqlValue[]>();
  watchStatements((sql, params) => statements.set(sql, params));
  await work();
  watchStatements();
  const tables = new Set<string>();
  for (const [sql, params] of statements) {
    if (!/^\s*(SELECT|UPDATE|DELETE)/.test(sql)) continue;
    const plan = await opened?.all<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, params);
    for (const { detail } of plan ?? []) {
      const name = /^SCAN (\w+)$/.exec(detail)?.[1];
      if (name) tables.add(new RegExp(`(\\w+) AS ${name}\\b`).exec(sql)?.[1] ?? name);
    }
  }
  return [...tables];
}

/**
 * Runs `work` while its nth statement fails. Returns "went on" if the work succeeds all the same,
 * "gave up" if it rejects, and "has none" if it has fewer statements.
 */
export async function failStatement(
  nth: number,
  work: () => Promise<unknown>,
): Promise<"went on" | "gave up" | "has none"> {
  let count = 0;
  watchStatements(() => {
    count += 1;
    if (count === nth) throw new Error("disk I/O error");
  });
  try {
    await work();
    return count < nth ? "has none" : "went on";
  } catch {
    return "gave up";
  } finally {
    watchStatements();
  }
}
