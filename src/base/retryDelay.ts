/**
 * Returns the pause before a retry in milliseconds: 2 seconds for attempt 1, then twice as long
 * each time, up to 30 seconds. From attempt 13 on, it is a random time from 30 to 60 seconds.
 * Otherwise the devices of all merchants would connect again within some seconds after a long
 * outage. `random` returns a number from 0 up to, but not including, 1.
 */
export function retryDelayMs(attempt: number, random = Math.random): number {
  return attempt > 12 ? 30_000 * (1 + random()) : Math.min(1000 * 2 ** attempt, 30_000);
}
