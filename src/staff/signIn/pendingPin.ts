import { createListeners } from "../../base/listeners";
import { onSessionEnd } from "../../session/listeners";
import { onSignedIn } from "./complete";
import type { PinStage } from "./pinOutcome";

/**
 * The sign-in that waits for its staff PIN. It lives outside the screen: binding the device to a
 * terminal on the way rebuilds the navigation, and the new sign-in screen goes on where the old one
 * was.
 */
export type PendingPin = {
  stage: PinStage;
  /** What the user should know before going on; empty when there is nothing. */
  notice: string;
};

const listeners = createListeners();
let pending: PendingPin | null = null;

export const subscribePendingPin = listeners.subscribe;

export function getPendingPin(): PendingPin | null {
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

// Whoever is in has no use for it, and would meet it again at the next sign-out.
onSignedIn(closePinStage);
// So would whoever is thrown out before the device has done all that follows a sign-in.
onSessionEnd(closePinStage);
