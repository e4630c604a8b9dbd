/**
 * Logs failures that no caller handles. Each kind of failure is logged once in a run of the app.
 * Otherwise one that is repeated every few minutes would soon remove all other entries from the
 * log.
 */

type FailureLog = (what: string, error: unknown) => void;

/** The first error of each kind of failure, by the description `what`. */
const failures = new Map<string, unknown>();
let log: FailureLog | undefined;

/**
 * Sets the function that writes failures to the log. It gets only the first failure of each kind,
 * including those from before this call.
 */
export function setFailureLog(next: FailureLog): void {
  log = next;
  for (const [what, error] of failures) next(what, error);
}

/**
 * Runs a function. If it fails, the error isn't passed on, but logged if it is the first one with
 * this `what`. Never rejects. `what`: a short description of what was tried, without names, tokens
 * or PINs.
 */
export async function logIfItFails(what: string, call: () => unknown): Promise<void> {
  try {
    await call();
  } catch (error) {
    logAndReturn(what)(error);
  }
}

/**
 * Handles the failure of a promise: `.catch(logAndReturn("read a file", fallback))` returns the
 * fallback. The first failure with each `what` is logged. `what`: a short description of what was
 * tried, without names, tokens or PINs.
 */
export function logAndReturn<Value = void>(what: string, fallback?: Value) {
  return (error: unknown): Value => {
    if (!failures.has(what)) {
      failures.set(what, error);
      log?.(what, error);
    }
    return fallback as Value;
  };
}
