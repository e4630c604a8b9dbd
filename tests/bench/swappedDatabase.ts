import {
  INDEX_STATEMENTS,
  MIGRATION_STATEMENTS,
  SCHEMA_STATEMENTS,
} from "../../src/base/db/schema";
import * as platform from "../../src/platform/database";
import type { Database } from "../../src/platform/database.types";

/** The app's database connection. `connectTo` changes the database behind it. */
export const connection = {} as Database;
const { openDatabase } = platform;
jest.spyOn(platform, "openDatabase").mockImplementation(async () => connection);

export function connectTo(database: Database): void {
  Object.assign(connection, database);
}

/** Creates a database with the app's tables. */
export async function createAppDatabase(name: string): Promise<Database> {
  const database = await openDatabase(name);
  for (const sql of [...SCHEMA_STATEMENTS, ...MIGRATION_STATEMENTS, ...INDEX_STATEMENTS]) {
    await database.exec(sql).catch(() => {});
  }
  return database;
}
