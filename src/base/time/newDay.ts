import { callRepeatedly } from "../callRepeatedly";
import { localDayOf } from "./days";

const CHECK_MS = 60_000;

/**
 * Calls the function when the device's date has changed, which is checked every minute. Returns a
 * function that ends this.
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
