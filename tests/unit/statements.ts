import * as platform from "../../src/platform/database";
import type { SqlValue } from "../../src/platform/database.types";

/** Called before every statement that the app gives to the database; when it throws, that one fails. */
export type Watch = (sql: string, params: readonly SqlValue[]) => void;

let watch: Watch = () => {};

/** To be imported before the app opens its database. */
export function watchStatements(next: Watch = () => {}): void {
  watch = next;
}

const { openDatabase } = platform;
jest.spyOn(platform, "openDatabase").mockImplementation(async (name) => {
  const database = await openDatabase(name);
  return {
    run: async (sql, params) => {
      watch(sql, params);
      return database.run(sql, params);
    },
    all: async <T>(sql: string, params: readonly SqlValue[]) => {
      watch(sql, params);
      return database.all<T>(sql, params);
    },
    first: async <T>(sql: string, params: readonly SqlValue[]) => {
      watch(sql, params);
      return database.first<T>(sql, params);
    },
    exec: async (sql) => {
      watch(sql, []);
      return database.exec(sql);
    },
  };
});

/**
 * Does the work while its nth statement fails, and tells what came of it: it went on without the
 * statement, it gave up, or it never had so many.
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
