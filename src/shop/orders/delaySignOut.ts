import { holdSession } from "../../session/sessionHold";
import type { OpenBillStore } from "./createOpenBillStore";
import { activeLines } from "./lines";

/**
 * The longest delay of a sign-out. It has a limit because no sale is sent to the backend until the
 * user has signed out and in again.
 */
const MAX_DELAY_MS = 5 * 60_000;

/**
 * Delays the sign-out if the backend refuses the session while the open bill has unsaved dishes,
 * for up to five minutes. A sign-out by the user or a takeover of the terminal isn't delayed.
 * Returns a function that ends this.
 */
export function delaySignOutWhileUnsaved(billStore: OpenBillStore): () => void {
  let releaseSession: (() => void) | null = null;
  const updateDelay = () => {
    const hasUnsavedDishes = activeLines(billStore.get().lines).length > 0 && !billStore.isStored();
    if (hasUnsavedDishes) releaseSession ??= holdSession(MAX_DELAY_MS);
    else endDelay();
  };
  const endDelay = () => {
    releaseSession?.();
    releaseSession = null;
  };
  const unsubscribe = billStore.subscribe(updateDelay);
  // Checks immediately, because the bill may already have dishes.
  updateDelay();
  return () => {
    unsubscribe();
    endDelay();
  };
}
