import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import sqlite from "node-sqlite3-wasm";
import type {
  IsOpenInOtherTab,
  OpenDatabase,
  ReloadPageIfOpeningFailed,
  Row,
} from "./database.types";

// Kept on the global object: a simulated restart loads all modules again, and must find the files
// of the run before.
const shared = globalThis as {
  unitDatabases?: { directory: string; open: Map<string, sqlite.Database> };
};
shared.unitDatabases ??= { directory: mkdtempSync(join(tmpdir(), "tamboru-")), open: new Map() };
const { directory, open } = shared.unitDatabases;

export const openDatabase: OpenDatabase = async (name) => {
  open.get(name)?.close();
  const database = new sqlite.Database(join(directory, name));
  // Switches off the protection against power cuts. A test doesn't need it, and it would take most
  // of the test's time.
  database.exec(
    "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = MEMORY; PRAGMA synchronous = OFF",
  );
  open.set(name, database);
  return {
    run: async (sql, params) => {
      const { changes, lastInsertRowid } = database.run(sql, [...params]);
      return { changes, lastInsertRowId: Number(lastInsertRowid) };
    },
    all: async <T>(sql: string, params: readonly Row[string][]) =>
      database.all(sql, [...params]) as T[],
    first: async <T>(sql: string, params: readonly Row[string][]) =>
      (database.get(sql, [...params]) ?? null) as T | null,
    exec: async (sql) => database.exec(sql),
  };
};

export const isOpenInOtherTab: IsOpenInOtherTab = () => false;

export const reloadPageIfOpeningFailed: ReloadPageIfOpeningFailed = async () => {};
