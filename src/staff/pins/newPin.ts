/** What a new PIN has to be like. */

import { MIN_PIN_DIGITS } from "./digits";

/** `different`: the second time it was typed otherwise. */
export type NewPinProblem = "short" | "different" | "weak";

export function findNewPinProblem(pin: string, repeated: string): NewPinProblem | null {
  if (pin.length < MIN_PIN_DIGITS) return "short";
  if (pin !== repeated) return "different";
  return isWeakPin(pin) ? "weak" : null;
}

/** The four-digit PINs that anybody would try first. A longer one is never weak. */
function isWeakPin(pin: string): boolean {
  return /^(\d)\1{3}$/.test(pin) || pin === "1234" || pin === "4321";
}
