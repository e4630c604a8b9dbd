import { logIfItFails } from "./failures";
/**
 * Calls a function repeatedly, at most once a second. A failed call doesn't end this. Returns a
 * function that ends it.
 */
export function callRepeatedly(intervalMs: number, callback: () => unknown): () => void {
  const timer = setInterval(
    () => logIfItFails("repeat a call", callback),
    Math.max(1000, Math.trunc(intervalMs)),
  );
  return () => clearInterval(timer);
}
