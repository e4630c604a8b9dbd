import { useRef, useState } from "react";
import type { TextKey } from "../../base/i18n/lookup";
import { createPin } from "../../staff/pins/createPin";
import type { NewPinProblem } from "../../staff/pins/newPin";
import { EMPTY_ENTRY, isComplete, type PinKey, pressKey } from "../../staff/pins/newPinEntry";

const PROBLEMS: Partial<Record<NewPinProblem, TextKey>> = {
  different: "inst_pin_mismatch",
  weak: "pin_weak",
};

/**
 * Holds a new PIN while it is typed twice, and then stores it for the user. `press` takes the keys
 * of the keypad.
 */
export function useNewPin(userId: string) {
  const [entry, setEntry] = useState(EMPTY_ENTRY);
  // Two quick presses can come before the next render, so `entry` may be outdated.
  const latest = useRef(EMPTY_ENTRY);
  const [outcome, setOutcome] = useState<"saving" | "failed" | "saved" | null>(null);

  const change = (next: typeof entry) => {
    latest.current = next;
    setEntry(next);
  };
  const press = async (key: PinKey) => {
    if (isComplete(latest.current)) return;
    const next = pressKey(latest.current, key);
    change(next);
    setOutcome(null);
    if (!isComplete(next)) return;
    setOutcome("saving");
    if (await createPin(userId, next.first)) return setOutcome("saved");
    change(EMPTY_ENTRY);
    setOutcome("failed");
  };

  const error = outcome === "failed" ? "inst_pin_fail" : entry.problem && PROBLEMS[entry.problem];
  return { entry, press, error, isSaving: outcome === "saving", isSaved: outcome === "saved" };
}
