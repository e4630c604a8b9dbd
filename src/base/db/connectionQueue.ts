/**
 * How long a transaction may run no statement while something waits for its end, in milliseconds.
 */
const STALL_MS = 5000;

type Waiter = { alone: boolean; start: () => void; fail: (error: Error) => void };

/** Runs one statement inside the current transaction. */
export type RunInTransaction = <T>(statement: () => Promise<T>) => Promise<T>;

/**
 * Queues access to the one database connection: single statements run side by side, a transaction
 * alone. If a transaction runs no statement for `stallMs`, everything that waits for it fails. The
 * reason is then mostly a deadlock: a statement inside the transaction waits for its end.
 */
export function createConnectionQueue(stallMs = STALL_MS) {
  const waiting: Waiter[] = [];
  let statements = 0;
  let taken = false;
  let statementsInside = 0;
  let stallTimer: ReturnType<typeof setTimeout> | undefined;

  function wait(alone: boolean): Promise<void> {
    return new Promise((start, fail) => {
      waiting.push({ alone, start, fail });
      watchStall();
    });
  }

  function startNext(): void {
    while (!taken) {
      const next = waiting[0];
      if (!next || (next.alone && statements > 0)) break;
      if (next.alone) taken = true;
      else statements += 1;
      waiting.shift();
      next.start();
    }
    watchStall();
  }

  function watchStall(): void {
    if (taken && statementsInside === 0 && waiting.length > 0) {
      stallTimer ??= setTimeout(failWaiting, stallMs);
    } else {
      clearTimeout(stallTimer);
      stallTimer = undefined;
    }
  }

  function failWaiting(): void {
    stallTimer = undefined;
    const error = new Error(
      `database: waited ${stallMs / 1000} s for a transaction that runs no statement. ` +
        "Inside withTransaction, use only the handle it gives and open no other transaction.",
    );
    for (const waiter of waiting.splice(0)) waiter.fail(error);
  }

  function runInside<T>(statement: () => Promise<T>): Promise<T> {
    statementsInside += 1;
    watchStall();
    return settle(statement, () => {
      statementsInside -= 1;
      watchStall();
    });
  }

  function runOutside<T>(statement: () => Promise<T>): Promise<T> {
    return settle(statement, () => {
      statements -= 1;
      if (waiting.length > 0) startNext();
    });
  }

  return {
    /** Runs a single statement. */
    run<T>(statement: () => Promise<T>): Promise<T> {
      if (taken || waiting.length > 0) return wait(false).then(() => runOutside(statement));
      statements += 1;
      return runOutside(statement);
    },

    /** Runs a transaction. No other statement runs until `work` has ended. */
    async runAlone<T>(work: (runInside: RunInTransaction) => Promise<T>): Promise<T> {
      if (taken || statements > 0 || waiting.length > 0) await wait(true);
      else taken = true;
      try {
        return await work(runInside);
      } finally {
        taken = false;
        startNext();
      }
    },
  };
}

/**
 * Runs a statement and calls `after` as soon as it has ended. An async function would do the same,
 * but would take half as long again for a short statement.
 */
function settle<T>(statement: () => Promise<T>, after: () => void): Promise<T> {
  const result = statement();
  result.then(after, after);
  return result;
}
