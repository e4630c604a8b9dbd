import { repeat } from "../repeat";
import { localDayOf } from "./days";

const CHECK_MS = 60_000;

/** Calls back within a minute of the beginning of each further day. Gives the way to stop. */
export function onNewDay(callback: () => unknown): () => void {
  let day = localDayOf(new Date());
  return repeat(CHECK_MS, () => {
    const today = localDayOf(new Date());
    if (today === day) return;
    day = today;
    return callback();
  });
}
