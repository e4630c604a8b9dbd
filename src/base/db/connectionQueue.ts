/**
 * How long a transaction may run no statement while something waits for its end, in milliseconds.
 */
const STALL_MS = 5000;

type WaitingTask = { alone: boolean; start: () => void; fail: (error: Error) => void };

/** Runs one statement inside the current transaction. */
export type RunInTransaction = <T>(statement: () => Promise<T>) => Promise<T>;

/**
 * Queues access to the one database connection: single statements run side by side, a transaction
 * alone. If a transaction runs no statement for `stallMs`, everything that waits for it fails. The
 * reason is then mostly a deadlock: a statement inside the transaction waits for its end.
 */
export function createConnectionQueue(stallMs = STALL_MS) {
  const waiting: WaitingTask[] = [];
  let runningStatements = 0;
  let isTransactionRunning = false;
  let runningInTransaction = 0;
  let stallTimer: ReturnType<typeof setTimeout> | undefined;

  function waitForTurn(alone: boolean): Promise<void> {
    return new Promise((start, fail) => {
      waiting.push({ alone, start, fail });
      updateStallTimer();
    });
  }

  function startNext(): void {
    while (!isTransactionRunning) {
      const next = waiting[0];
      if (!next || (next.alone && runningStatements > 0)) break;
      if (next.alone) isTransactionRunning = true;
      else runningStatements += 1;
      waiting.shift();
      next.start();
    }
    updateStallTimer();
  }

  function updateStallTimer(): void {
    if (isTransactionRunning && runningInTransaction === 0 && waiting.length > 0) {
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
    for (const task of waiting.splice(0)) task.fail(error);
  }

  function runInside<T>(statement: () => Promise<T>): Promise<T> {
    runningInTransaction += 1;
    updateStallTimer();
    return runThenCall(statement, () => {
      runningInTransaction -= 1;
      updateStallTimer();
    });
  }

  function runOutside<T>(statement: () => Promise<T>): Promise<T> {
    return runThenCall(statement, () => {
      runningStatements -= 1;
      if (waiting.length > 0) startNext();
    });
  }

  return {
    /** Runs a single statement. */
    run<T>(statement: () => Promise<T>): Promise<T> {
      if (isTransactionRunning || waiting.length > 0)
        return waitForTurn(false).then(() => runOutside(statement));
      runningStatements += 1;
      return runOutside(statement);
    },

    /** Runs a transaction. No other statement runs until `work` has ended. */
    async runAlone<T>(work: (runInside: RunInTransaction) => Promise<T>): Promise<T> {
      if (isTransactionRunning || runningStatements > 0 || waiting.length > 0)
        await waitForTurn(true);
      else isTransactionRunning = true;
      try {
        return await work(runInside);
      } finally {
        isTransactionRunning = false;
        startNext();
      }
    },
  };
}

/**
 * Runs a statement and calls `after` as soon as it has ended. An async function would do the same,
 * but would take half as long again for a short statement.
 */
function runThenCall<T>(statement: () => Promise<T>, after: () => void): Promise<T> {
  const result = statement();
  result.then(after, after);
  return result;
}
