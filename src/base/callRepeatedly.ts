import { logIfItFails } from "./failures";
/**
 * Calls a function every `intervalMs` milliseconds, but at most once a second. The first call
 * follows after the first interval. A failed call doesn't end this. Returns a function that ends
 * it.
 */
export function callRepeatedly(intervalMs: number, callback: () => unknown): () => void {
  const timer = setInterval(
    () => logIfItFails("repeat a call", callback),
    Math.max(1000, Math.trunc(intervalMs)),
  );
  return () => clearInterval(timer);
}
