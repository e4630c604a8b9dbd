import { openDatabase } from "../../platform/database";
import type { Database, RunResult, SqlValue } from "../../platform/database.types";
import { logAndReturn, logIfItFails } from "../failures";
import { createListeners } from "../listeners";
import { createConnectionQueue, type RunInTransaction } from "./connectionQueue";
import { chooseNewDatabaseFileName, readDatabaseFileName } from "./databaseFileName";
import { INDEX_STATEMENTS, MIGRATION_STATEMENTS, SCHEMA_STATEMENTS } from "./schema";
import type { SqlFor } from "./sqlFor";

export type { RunResult, SqlValue } from "../../platform/database.types";

/**
 * The functions that run SQL statements. A function that is called inside a transaction must get
 * them as an argument: the exported ones wait until the transaction has ended.
 */
export type Statements = {
  run: (sql: string, params?: readonly SqlValue[]) => Promise<RunResult>;
  query: <T = Record<string, SqlValue>>(
    sql: SqlFor<NoInfer<T>>,
    params?: readonly SqlValue[],
  ) => Promise<T[]>;
  queryFirst: <T = Record<string, SqlValue>>(
    sql: SqlFor<NoInfer<T>>,
    params?: readonly SqlValue[],
  ) => Promise<T | null>;
  /** The same as `query`, but the compiler doesn't compare the SQL with the row type. */
  all: <T = Record<string, SqlValue>>(sql: string, params?: readonly SqlValue[]) => Promise<T[]>;
  /** Runs one or more statements without parameters. */
  exec: (sql: string) => Promise<void>;
};

/** The functions for use inside a transaction. */
export type Transaction = Statements & {
  /**
   * Calls the function once the transaction has succeeded, and never if it fails. Several functions
   * are called in the sequence in which they were passed. If one fails, that is only logged, because
   * the change is stored by then.
   */
  afterCommit: (work: () => unknown) => void;
};

const queue = createConnectionQueue();
let database: Database | undefined;
let opening: Promise<Database> | undefined;
let initialising: Promise<void> | undefined;

/** Opens the database, once for all callers. If that fails, the next statement tries again. */
function connect(): Promise<Database> {
  opening ??= readDatabaseFileName()
    .then((name) => openDatabase(name, damageListeners.notify))
    .then(
      (opened) => {
        database = opened;
        return opened;
      },
      (error) => {
        opening = undefined;
        throw error;
      },
    );
  return opening;
}

function createStatements(runStatement: RunInTransaction): Statements {
  const call = <T>(statement: (on: Database) => Promise<T>) =>
    runStatement(() => (database ? statement(database) : connect().then(statement)));
  const all: Statements["all"] = (sql, params = []) => call((on) => on.all(sql, params));
  return {
    run: (sql, params = []) => call((on) => on.run(sql, params)),
    query: all,
    queryFirst: (sql, params = []) => call((on) => on.first(sql, params)),
    all,
    exec: (sql) => call((on) => on.exec(sql)),
  };
}

/**
 * Reports the database as damaged if its file has disappeared. Otherwise the till would stay
 * without a menu, which looks like a slow start.
 */
async function reportLostFile(error: unknown): Promise<never> {
  if (isFileLostError(error)) damageListeners.notify();
  throw error;
}

const statements = createStatements((statement) => queue.run(statement).catch(reportLostFile));
export const { run, query, queryFirst, all, exec } = statements;

/**
 * Returns the functions that run SQL statements outside of transactions. The first statement opens
 * the database.
 */
export function getDb(): Statements {
  return statements;
}

/**
 * Creates and updates the tables, once for all callers. If that fails, the next call tries again.
 */
export function initDb(): Promise<void> {
  initialising ??= createTables().catch((error) => {
    initialising = undefined;
    throw error;
  });
  return initialising;
}

/**
 * Whether an error means that the database file is damaged, isn't a database, or has disappeared.
 */
export function isDamageError(error: unknown): boolean {
  return (
    /file is not a database|disk image is malformed/i.test(String(error)) || isFileLostError(error)
  );
}

const isFileLostError = (error: unknown) => /file has vanished/i.test(String(error));

const damageListeners = createListeners();

/**
 * Calls the listener when `withTransaction` fails because the database file is damaged, or when the
 * file has disappeared. The damage may be in a part of the file that isn't read when the app
 * starts.
 */
export const onDatabaseDamaged = damageListeners.subscribe;

/** Switches to a new, empty database file. The damaged one isn't deleted. */
export async function startNewDatabaseFile(): Promise<void> {
  await chooseNewDatabaseFileName();
  opening = undefined;
  database = undefined;
  initialising = undefined;
  await initDb();
}

async function createTables(): Promise<void> {
  for (const statement of SCHEMA_STATEMENTS) await exec(statement);
  const columns = await listColumns();
  for (const step of MIGRATION_STATEMENTS) {
    const [, table, column] = /^ALTER TABLE (\w+) ADD COLUMN (\w+)/.exec(step) ?? [];
    if (!columns.has(`${table}.${column}`)) await migrate(step);
  }
  if (await isIndexingLong()) indexingListeners.notify();
  for (const statement of INDEX_STATEMENTS)
    await exec(statement).catch(logAndReturn("build an index"));
}

/**
 * Lists the columns of all tables, such as "tr_saleshead.status". Never rejects: without the list,
 * the steps that add existing columns fail, which does no harm.
 */
async function listColumns(): Promise<ReadonlySet<string>> {
  // One row with all names is read much faster than a row for each.
  const row = await queryFirst<{ names: string }>(
    `SELECT group_concat(tables.name || '.' || columns.name) AS names
     FROM sqlite_master AS tables, pragma_table_info(tables.name) AS columns
     WHERE tables.type = 'table'`,
  ).catch(logAndReturn("list the columns", null));
  return new Set(row?.names.split(","));
}

/**
 * Runs a step of an update completely or not at all. If a new column stayed without its values,
 * because the app ended in between, later starts would find the column and never fill it.
 */
async function migrate(step: string): Promise<void> {
  const hasManyStatements = step.includes(";");
  try {
    await (hasManyStatements ? withPullTransaction((tx) => tx.exec(step)) : exec(step));
  } catch (error) {
    logAndReturn("update the database")(error);
    // The table may be damaged, or the disk too full for the values. The till can't sell without
    // the column, so it is added all the same.
    if (hasManyStatements) await exec(step).catch(() => null);
  }
}

const indexingListeners = createListeners();

/**
 * Calls the listener when the first start after an update builds indexes for many sales, which
 * takes a while.
 */
export const onLongIndexing = indexingListeners.subscribe;

const MANY_SALES = 10_000;

async function isIndexingLong(): Promise<boolean> {
  const built = await query("SELECT name FROM sqlite_master WHERE name LIKE 'idx_%'");
  // On some devices the unique index can never be built.
  if (built.length >= INDEX_STATEMENTS.length - 1) return false;
  return (await queryFirst("SELECT 1 FROM tr_saleshead LIMIT 1 OFFSET ?", [MANY_SALES])) !== null;
}

/**
 * Runs `fn` in a transaction: either all statements of `tx` take effect, or none. All statements
 * outside the transaction wait until it has ended, so `fn` must use only `tx`.
 */
export async function withTransaction<T>(fn: (tx: Transaction) => Promise<T>): Promise<T> {
  try {
    return await withPullTransaction(fn);
  } catch (error) {
    if (isDamageError(error)) damageListeners.notify();
    throw error;
  }
}

/**
 * Runs `fn` in a transaction that stores data from the backend. Unlike `withTransaction`, it
 * doesn't report a damaged file: the backend can send the data again, so the till needn't stop
 * selling.
 */
export async function withPullTransaction<T>(fn: (tx: Transaction) => Promise<T>): Promise<T> {
  const workAfterCommit: (() => unknown)[] = [];
  const result = await queue.runAlone(async (runInside) => {
    let isOpen = true;
    const runStatement: RunInTransaction = (statement) =>
      isOpen
        ? runInside(statement).catch(checkTransaction)
        : Promise.reject(new Error("database: the transaction has ended"));
    const tx: Transaction = {
      ...createStatements(runStatement),
      afterCommit: (work) => void workAfterCommit.push(work),
    };

    /**
     * Finds out whether the transaction still runs. After some failures, such as a full disk, the
     * database ends it by itself. If the caller ignored such a failure, each later statement would
     * take effect on its own.
     */
    async function checkTransaction(error: unknown): Promise<never> {
      const runSql = (sql: string) => runInside(() => connect().then((on) => on.exec(sql)));
      try {
        await runSql("BEGIN");
        // BEGIN has worked, so the transaction had ended.
        isOpen = false;
        await runSql("ROLLBACK");
      } catch {
        // BEGIN has failed, so the transaction still runs.
      }
      throw error;
    }

    await tx.exec("BEGIN");
    try {
      const result = await fn(tx);
      await tx.exec("COMMIT");
      return result;
    } catch (error) {
      await tx.exec("ROLLBACK").catch(() => null);
      throw error;
    } finally {
      isOpen = false;
    }
  });
  // The connection is free again, so this work can use the database.
  for (const work of workAfterCommit) logIfItFails("finish a stored change", work);
  return result;
}
