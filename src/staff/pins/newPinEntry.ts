import { findNewPinProblem, type NewPinProblem } from "./newPin";

/** A new PIN while it is being typed on a keypad: first once, then repeated. */
type NewPinEntry = { first: string; repeated: string; problem?: NewPinProblem };

export const ENTRY_DIGITS = 4;
export const EMPTY_ENTRY: NewPinEntry = { first: "", repeated: "" };

export const PIN_KEYS = ["1", "2", "3", "4", "5", "6", "7", "8", "9", "C", "0", "⌫"] as const;
export type PinKey = (typeof PIN_KEYS)[number];

export const isRepeating = ({ first }: NewPinEntry) => first.length === ENTRY_DIGITS;

/** Whether the PIN was typed twice and can be saved. Further keys are then ignored. */
export const isComplete = ({ repeated }: NewPinEntry) => repeated.length === ENTRY_DIGITS;

export function pressKey(entry: NewPinEntry, key: PinKey): NewPinEntry {
  if (isComplete(entry)) return entry;
  const { first, repeated } = entry;
  if (!isRepeating(entry)) return { first: applyKey(first, key), repeated };
  const next = { first, repeated: applyKey(repeated, key) };
  const problem = isComplete(next) ? findNewPinProblem(first, next.repeated) : null;
  return problem ? { ...EMPTY_ENTRY, problem } : next;
}

function applyKey(digits: string, key: PinKey): string {
  if (key === "C") return "";
  return key === "⌫" ? digits.slice(0, -1) : digits + key;
}
