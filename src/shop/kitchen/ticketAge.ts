const TOO_OLD_MS = 2 * 3_600_000;

/**
 * Whether a ticket of that instant can still be new to the kitchen. What is older was made by word of mouth, or by
 * nobody; a till that comes back after an outage brings it all at once. Where nobody knows, it counts as new.
 */
export function isFresh(at: number, now: number): boolean {
  return !(now - at >= TOO_OLD_MS);
}
