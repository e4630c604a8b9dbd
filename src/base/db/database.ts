import { openDatabase } from "../../platform/database";
import type { Database, RunResult, SqlValue } from "../../platform/database.types";
import { noteFailure } from "../failures";
import { createListeners } from "../listeners";
import { createConnectionQueue, type RunInside } from "./connectionQueue";
import { chooseNewFile, readFileName } from "./fileName";
import { INDEX_STATEMENTS, MIGRATION_STATEMENTS, SCHEMA_STATEMENTS } from "./schema";

export type { RunResult, SqlValue } from "../../platform/database.types";

/**
 * The statement functions. Whatever is called inside a transaction takes them as an argument, since
 * the exported ones wait until the transaction has ended.
 */
export type Statements = {
  run: (sql: string, params?: readonly SqlValue[]) => Promise<RunResult>;
  /** Every row of the answer. */
  query: <T = Record<string, SqlValue>>(sql: string, params?: readonly SqlValue[]) => Promise<T[]>;
  queryFirst: <T = Record<string, SqlValue>>(
    sql: string,
    params?: readonly SqlValue[],
  ) => Promise<T | null>;
  /** The same as `query`. */
  all: <T = Record<string, SqlValue>>(sql: string, params?: readonly SqlValue[]) => Promise<T[]>;
  /** One or more statements without parameters. */
  exec: (sql: string) => Promise<void>;
};

const queue = createConnectionQueue();
let database: Database | undefined;
let opening: Promise<Database> | undefined;
let initialising: Promise<void> | undefined;

/** Opens the one connection of this run. After a failure the next statement tries again. */
function connect(): Promise<Database> {
  opening ??= readFileName()
    .then((name) => openDatabase(name, damage.notify))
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

function createStatements(take: RunInside): Statements {
  const call = <T>(statement: (on: Database) => Promise<T>) =>
    take(() => (database ? statement(database) : connect().then(statement)));
  const query: Statements["query"] = (sql, params = []) => call((on) => on.all(sql, params));
  return {
    run: (sql, params = []) => call((on) => on.run(sql, params)),
    query,
    queryFirst: (sql, params = []) => call((on) => on.first(sql, params)),
    all: query,
    exec: (sql) => call((on) => on.exec(sql)),
  };
}

/** Without its file a till can't even read its menu, which nobody could tell from a slow start. */
async function noticeLoss(error: unknown): Promise<never> {
  if (hasVanished(error)) damage.notify();
  throw error;
}

const statements = createStatements((statement) => queue.run(statement).catch(noticeLoss));
export const { run, query, queryFirst, all, exec } = statements;

/** The connection as its statement functions; the first statement opens it. */
export function getDb(): Statements {
  return statements;
}

/** Creates and migrates the tables, once for all callers. After a failure the next call tries again. */
export function initDb(): Promise<void> {
  initialising ??= createTables().catch((error) => {
    initialising = undefined;
    throw error;
  });
  return initialising;
}

/** Whether what lies in the file is no database, or one with holes, or the file is gone. */
export function isDamaged(error: unknown): boolean {
  return (
    /file is not a database|disk image is malformed/i.test(String(error)) || hasVanished(error)
  );
}

const hasVanished = (error: unknown) => /file has vanished/i.test(String(error));

const damage = createListeners();

/** Called when something of the till's own couldn't be kept: the file has holes, which may lie where no start looks. */
export const onDamage = damage.subscribe;

/** Leaves a damaged file where it is, and goes on with an empty one. */
export async function beginNewFile(): Promise<void> {
  await chooseNewFile();
  opening = undefined;
  database = undefined;
  initialising = undefined;
  await initDb();
}

async function createTables(): Promise<void> {
  for (const statement of SCHEMA_STATEMENTS) await exec(statement);
  for (const statement of MIGRATION_STATEMENTS) await exec(statement).catch(() => null);
  if (await isIndexingLong()) indexing.notify();
  for (const statement of INDEX_STATEMENTS)
    await exec(statement).catch(noteFailure("build an index"));
}

const indexing = createListeners();

/** Called when the first start after an update sorts the sales of months anew, which takes a while. */
export const onIndexing = indexing.subscribe;

const MANY_SALES = 10_000;

async function isIndexingLong(): Promise<boolean> {
  const built = await query("SELECT name FROM sqlite_master WHERE name LIKE 'idx_%'");
  // The unique one may be absent for good.
  if (built.length >= INDEX_STATEMENTS.length - 1) return false;
  return (await queryFirst("SELECT 1 FROM tr_saleshead LIMIT 1 OFFSET ?", [MANY_SALES])) !== null;
}

/**
 * All that `fn` writes through its handle lasts, or none of it. Transactions run one at a time, and
 * the statements of everybody else wait meanwhile.
 */
export async function withTransaction<T>(fn: (tx: Statements) => Promise<T>): Promise<T> {
  try {
    return await takeIn(fn);
  } catch (error) {
    if (isDamaged(error)) damage.notify();
    throw error;
  }
}

/**
 * The same for what the backend tells, and can tell again. A damaged file that doesn't take it is no reason to stop
 * a till that can sell.
 */
export function takeIn<T>(fn: (tx: Statements) => Promise<T>): Promise<T> {
  return queue.runAlone(async (runInside) => {
    let open = true;
    const tx = createStatements((statement) =>
      open
        ? runInside(statement).catch(checkTransaction)
        : Promise.reject(new Error("database: the transaction has ended")),
    );

    /**
     * After some failures, such as a full disk, the engine ends the transaction by itself. Whoever
     * ignored the failure would go on writing, for good and one statement at a time.
     */
    async function checkTransaction(error: unknown): Promise<never> {
      const ask = (sql: string) => runInside(() => connect().then((on) => on.exec(sql)));
      try {
        await ask("BEGIN");
        // It has begun, so there was none any more.
        open = false;
        await ask("ROLLBACK");
      } catch {
        // It goes on.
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
      open = false;
    }
  });
}
