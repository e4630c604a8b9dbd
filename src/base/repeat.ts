import { ignoreFailure } from "./failures";
/**
 * Calls a function repeatedly, at most once a second. Its failures are only logged. Returns a
 * function that ends this.
 */
export function repeat(intervalMs: number, callback: () => unknown): () => void {
  const timer = setInterval(
    () => ignoreFailure("do again what is repeated", callback),
    Math.max(1000, Math.trunc(intervalMs)),
  );
  return () => clearInterval(timer);
}
