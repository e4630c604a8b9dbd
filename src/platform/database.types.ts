export type SqlValue = string | number | null | Uint8Array;
export type Row = Record<string, SqlValue>;
export type RunResult = { changes: number; lastInsertRowId: number };

/** One open SQLite file. Its statements are served in the order in which they are issued. */
export type Database = {
  run: (sql: string, params: readonly SqlValue[]) => Promise<RunResult>;
  all: <T>(sql: string, params: readonly SqlValue[]) => Promise<T[]>;
  first: <T>(sql: string, params: readonly SqlValue[]) => Promise<T | null>;
  exec: (sql: string) => Promise<void>;
};

/** `onVanished`: called when the file is gone though it is open, as long as somebody uses it. */
export type OpenDatabase = (name: string, onVanished?: () => void) => Promise<Database>;

/** Whether opening failed because the app is open a second time, in another browser tab. */
export type IsOpenElsewhere = (error: unknown) => boolean;

/** To be awaited before opening is tried once more, where that takes a new start of what keeps the data. */
export type RenewEngine = () => Promise<void>;
