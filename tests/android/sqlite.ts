import { rmSync } from "node:fs";
import path from "node:path";
import sqlite, { type SQLiteValue, type Statement } from "node-sqlite3-wasm";

type Values = Record<string, SQLiteValue>;

/**
 * Replaces Android's SQLite. The files stay in `folder` when the app ends. `report` gets the
 * problems that the app writes to its log.
 */
export function createSqlite(folder: string, report: (problem: string) => void) {
  const databases = new Map<string, sqlite.Database>();

  function openFile(name: string): sqlite.Database {
    const file = path.join(folder, path.basename(name));
    // An app that was ended leaves this lock behind.
    rmSync(`${file}.lock`, { recursive: true, force: true });
    const database = new sqlite.Database(file);
    // The app's write-ahead log needs the first setting here. The second one saves time.
    database.exec("PRAGMA locking_mode = EXCLUSIVE; PRAGMA synchronous = OFF");
    databases.set(name, database);
    return database;
  }

  class NativeDatabase {
    readonly file: sqlite.Database;
    constructor(readonly databasePath: string) {
      this.file = databases.get(databasePath) ?? openFile(databasePath);
    }
    async initAsync() {}
    async execAsync(sql: string) {
      this.file.exec(sql);
    }
    async prepareAsync(statement: NativeStatement, sql: string) {
      statement.isForLog = sql.includes("INTO tr_applog");
      statement.prepared = this.file.prepare(sql);
    }
  }

  class NativeStatement {
    isForLog = false;
    prepared?: Statement;
    rows: Values[] = [];
    columns: string[] = [];
    async runAsync({ file }: NativeDatabase, params: Values, _blobs: object, isList: boolean) {
      const values = Object.values(params);
      if (this.isForLog && !values.includes("INFO")) report(values.join(" "));
      // Lets the app react to taps meanwhile.
      await new Promise(setImmediate);
      const rows = this.prepared?.all(isList ? values : params) as Values[];
      this.columns = Object.keys(rows[0] ?? {});
      this.rows = rows.slice(1);
      return {
        ...file.get("SELECT changes() AS changes, last_insert_rowid() AS lastInsertRowId"),
        firstRowValues: Object.values(rows[0] ?? {}),
      };
    }
    async getColumnNamesAsync() {
      return this.columns;
    }
    async getAllAsync() {
      return this.rows.map((row) => Object.values(row));
    }
    async stepAsync() {}
    async finalizeAsync() {
      this.prepared?.finalize();
    }
  }

  return { defaultDatabaseDirectory: folder, NativeDatabase, NativeStatement };
}
