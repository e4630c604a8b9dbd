/** Without a sign of life for so long, a connection counts as dead. */
export const CONN_DEAD_MS = 90_000;

/**
 * Tells when a connection has died without its end being told: a router that forgets it tells nobody.
 * Silence counts only once the other side has shown that it answers, and each new connection begins
 * with its own time. Each connection is judged by itself, as a neighbour may live on.
 */
export function createLifeSigns() {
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
