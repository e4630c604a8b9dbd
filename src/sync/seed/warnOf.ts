/** For people who look for a fault. */
export function warnOf(what: string, error: unknown): void {
  console.warn(`[seed] ${what}: ${error instanceof Error ? error.message : String(error)}`);
}
