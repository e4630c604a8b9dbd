import { useRef, useState } from "react";
import type { TextKey } from "../../base/i18n/lookup";
import { createPin } from "../../staff/pins/createPin";
import type { NewPinProblem } from "../../staff/pins/newPin";
import { EMPTY_ENTRY, isComplete, type PinKey, pressKey } from "../../staff/pins/newPinEntry";

const PROBLEMS: Partial<Record<NewPinProblem, TextKey>> = {
  different: "inst_pin_mismatch",
  weak: "pin_weak",
};

/** A PIN that is typed twice and then kept. */
export function useNewPin(userId: string) {
  const [entry, setEntry] = useState(EMPTY_ENTRY);
  // What is drawn may lag behind two quick fingers.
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
