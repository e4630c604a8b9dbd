/**
 * Failures that nobody watches. Each leaves one line in the app's log, the first time in a run of the app:
 * what fails with every push would soon have pushed everything else out.
 */

type FailureLog = (what: string, error: unknown) => void;

/** By what was tried. */
const failures = new Map<string, unknown>();
let log: FailureLog | undefined;

/** For whoever keeps the log, who also hears of what has failed before. */
export function setFailureLog(next: FailureLog): void {
  log = next;
  for (const [what, error] of failures) next(what, error);
}

/**
 * For a call whose failure must not reach the caller. `what` says in plain words what was tried, without
 * names, tokens or PINs.
 */
export async function ignoreFailure(what: string, call: () => unknown): Promise<void> {
  try {
    await call();
  } catch (error) {
    noteFailure(what)(error);
  }
}

/** The same for `.catch(…)`, which then gives the fallback. */
export function noteFailure<Value = void>(what: string, fallback?: Value) {
  return (error: unknown): Value => {
    if (!failures.has(what)) {
      failures.set(what, error);
      log?.(what, error);
    }
    return fallback as Value;
  };
}
