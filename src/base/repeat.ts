import { ignoreFailure } from "./failures";
/** Calls back again and again, at most once a second, and ignores failures. Gives the way to stop. */
export function repeat(intervalMs: number, callback: () => unknown): () => void {
  const timer = setInterval(
    () => ignoreFailure("do again what is repeated", callback),
    Math.max(1000, Math.trunc(intervalMs)),
  );
  return () => clearInterval(timer);
}
