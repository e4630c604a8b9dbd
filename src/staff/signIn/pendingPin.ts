import { createListeners } from "../../base/listeners";
import { onSessionEnd } from "../../session/listeners";
import { onSignedIn } from "./completeSignIn";
import type { PinStage } from "./pinOutcome";

/**
 * A sign-in that still needs its staff PIN. It is stored outside the screen: if the device is bound
 * to a terminal during the sign-in, a new sign-in screen opens, and asks for the PIN.
 */
export type PendingSignIn = {
  stage: PinStage;
  /** A message for the user; empty if there is none. */
  notice: string;
};

const listeners = createListeners();
let pending: PendingSignIn | null = null;

export const subscribePendingSignIn = listeners.subscribe;

export function getPendingSignIn(): PendingSignIn | null {
  return pending;
}

export function openPinStage(stage: PinStage, notice = ""): void {
  pending = { stage, notice };
  listeners.notify();
}

export function closePinStage(): void {
  pending = null;
  listeners.notify();
}

// After a sign-in the PIN step is over. Otherwise it would open again at the next sign-out.
onSignedIn(closePinStage);
// A session may end before `onSignedIn` was called for it. The PIN step is then over, too.
onSessionEnd(closePinStage);
