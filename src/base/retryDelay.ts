/**
 * Returns the pause before a retry in milliseconds: 2 seconds for attempt 1, then twice as long
 * each time, up to 30 seconds.
 */
export function retryDelayMs(attempt: number): number {
  return Math.min(1000 * 2 ** attempt, 30_000);
}
