/** How long to wait before the nth try in a row: 2 seconds at first, then twice as long up to 30. */
export function retryDelayMs(attempt: number): number {
  return Math.min(1000 * 2 ** attempt, 30_000);
}
