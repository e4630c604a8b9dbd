import { holdSession } from "../../session/sessionHold";
import type { OpenBillStore } from "./createOpenBillStore";
import { activeLines } from "./lines";

/**
 * The longest delay of a sign-out. It has a limit because no sale is sent to the backend until the
 * user has signed out and in again.
 */
const LONGEST_MS = 5 * 60_000;

/**
 * Delays the sign-out if the backend refuses the session while the open bill has unsaved dishes,
 * for up to five minutes. A sign-out by the user or a takeover of the terminal isn't delayed.
 * Returns a function that ends this.
 */
export function delaySignOutWhileUnsaved(open: OpenBillStore): () => void {
  let letGo: (() => void) | null = null;
  const follow = () => {
    const isRungUp = activeLines(open.get().lines).length > 0 && !open.isStored();
    if (isRungUp) letGo ??= holdSession(LONGEST_MS);
    else stop();
  };
  const stop = () => {
    letGo?.();
    letGo = null;
  };
  const unsubscribe = open.subscribe(follow);
  // Checks immediately, because the bill may already have dishes.
  follow();
  return () => {
    unsubscribe();
    stop();
  };
}
