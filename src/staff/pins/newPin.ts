/** Checks whether a new PIN may be used. */

import { MIN_PIN_DIGITS } from "./digits";

/** "short": too few digits. "different": the two typed PINs differ. "weak": too easy to guess. */
export type NewPinProblem = "short" | "different" | "weak";

export function findNewPinProblem(pin: string, repeated: string): NewPinProblem | null {
  if (pin.length < MIN_PIN_DIGITS) return "short";
  if (pin !== repeated) return "different";
  return isWeakPin(pin) ? "weak" : null;
}

/**
 * Whether the PIN is one that many people try first, such as 1111 or 1234. Only PINs with four
 * digits can be weak.
 */
function isWeakPin(pin: string): boolean {
  return /^(\d)\1{3}$/.test(pin) || pin === "1234" || pin === "4321";
}
