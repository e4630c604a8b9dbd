import { callRepeatedly } from "../callRepeatedly";
import { localDayOf } from "./days";

const CHECK_MS = 60_000;

/**
 * Checks every minute whether a new day has begun, and then calls the function. Returns a function
 * that ends this.
 */
export function onNewDay(callback: () => unknown): () => void {
  let day = localDayOf(new Date());
  return callRepeatedly(CHECK_MS, () => {
    const today = localDayOf(new Date());
    if (today === day) return;
    day = today;
    return callback();
  });
}
