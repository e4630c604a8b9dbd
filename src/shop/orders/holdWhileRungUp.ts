import { holdSession } from "../../session/heldSession";
import type { OpenBill } from "./createOpenBill";
import { activeLines } from "./lines";

/** A guest stands there. Sales that wait for the merchant can wait as long as that takes. */
const LONGEST_MS = 5 * 60_000;

/** Nobody is sent to the sign-in while there is something unsaved on the bill. Gives the way to stop. */
export function holdWhileRungUp(open: OpenBill): () => void {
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
  // It may have been handed over with its lines.
  follow();
  return () => {
    unsubscribe();
    stop();
  };
}
