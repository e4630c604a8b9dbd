/** Logs a failure while the built-in data are written. */
export function logSeedFailure(what: string, error: unknown): void {
  console.warn(`[seed] ${what}: ${error instanceof Error ? error.message : String(error)}`);
}
