/** A connection whose signs of life have stopped for this long counts as dead. */
export const CONN_DEAD_MS = 90_000;

/**
 * Detects a connection that is dead but was never closed, for instance because a router has dropped
 * it. Silence counts only if the backend has answered a ping before, because some backends never
 * answer any. Each channel needs an object of its own: one channel may be dead while another still
 * works.
 */
export function createSilenceDetector() {
  let hasAnswered = false;
  let lastSignAt = 0;
  return {
    noteOpen: () => {
      lastSignAt = Date.now();
    },
    notePong: () => {
      hasAnswered = true;
      lastSignAt = Date.now();
    },
    isConnDead: () => hasAnswered && Date.now() - lastSignAt > CONN_DEAD_MS,
  };
}
