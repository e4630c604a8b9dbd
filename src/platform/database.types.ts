export type SqlValue = string | number | null | Uint8Array;
export type Row = Record<string, SqlValue>;
export type RunResult = { changes: number; lastInsertRowId: number };

/**
 * An open SQLite file. If a statement needs the result of an earlier one, await that one first:
 * statements can overtake each other.
 */
export type Database = {
  run: (sql: string, params: readonly SqlValue[]) => Promise<RunResult>;
  all: <T>(sql: string, params: readonly SqlValue[]) => Promise<T[]>;
  first: <T>(sql: string, params: readonly SqlValue[]) => Promise<T | null>;
  exec: (sql: string) => Promise<void>;
};

/**
 * Opens a database file. `onVanished`: called, possibly several times, if the browser deletes the
 * file while it is open and in use.
 */
export type OpenDatabase = (name: string, onVanished?: () => void) => Promise<Database>;

/** Whether opening failed because the app is already open in another browser tab. */
export type IsOpenInOtherTab = (error: unknown) => boolean;

/**
 * Prepares another try to open the database. Await it before that try. In a browser, it reloads the
 * page if the database engine has failed to open the file.
 */
export type ReloadPageIfOpeningFailed = () => Promise<void>;
