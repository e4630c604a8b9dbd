import * as platform from "../../src/platform/database";
import type { SqlValue } from "../../src/platform/database.types";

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

const { openDatabase } = platform;
jest.spyOn(platform, "openDatabase").mockImplementation(async (name) => {
  const database = await openDatabase(name);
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
