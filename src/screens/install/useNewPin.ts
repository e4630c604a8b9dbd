import { useRef, useState } from "react";
import type { TextKey } from "../../base/i18n/lookup";
import { createPin } from "../../staff/pins/createPin";
import type { NewPinProblem } from "../../staff/pins/newPin";
import { EMPTY_ENTRY, isComplete, type PinKey, pressKey } from "../../staff/pins/newPinEntry";

const PROBLEM_TEXTS: Partial<Record<NewPinProblem, TextKey>> = {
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
  const latestEntry = useRef(EMPTY_ENTRY);
  const [outcome, setOutcome] = useState<"saving" | "failed" | "saved" | null>(null);

  const changeEntry = (next: typeof entry) => {
    latestEntry.current = next;
    setEntry(next);
  };
  const press = async (key: PinKey) => {
    if (isComplete(latestEntry.current)) return;
    const next = pressKey(latestEntry.current, key);
    changeEntry(next);
    setOutcome(null);
    if (!isComplete(next)) return;
    setOutcome("saving");
    if (await createPin(userId, next.first)) return setOutcome("saved");
    changeEntry(EMPTY_ENTRY);
    setOutcome("failed");
  };

  const error =
    outcome === "failed" ? "inst_pin_fail" : entry.problem && PROBLEM_TEXTS[entry.problem];
  return { entry, press, error, isSaving: outcome === "saving", isSaved: outcome === "saved" };
}
