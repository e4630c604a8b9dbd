import { useState } from "react";
import { resolveCancelReasonPresets } from "../../shop/voids/cancelReasons";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";

const BUILT_IN_REASONS = ["cx_reason_1", "cx_reason_2", "cx_reason_3", "cx_reason_4"] as const;

export type VoidReasonState = {
  choices: readonly string[];
  chosen: string;
  choose: (reason: string) => void;
  /** Whether the merchant has an empty list of reasons. Then the note is stored as the reason. */
  needsNote: boolean;
  note: string;
  setNote: (note: string) => void;
  /** The reason that is stored with the void. */
  reason: string;
  /** The reason with the note, for the supervisor who approves. */
  explained: string;
};

/**
 * Holds the reason for voiding dishes. The choices are the merchant's reasons. As long as this
 * device has none from the backend, they are built-in ones.
 */
export function useVoidReason(): VoidReasonState {
  const { t } = useLang();
  const [presets] = useRequest(resolveCancelReasonPresets);
  const [firstBuiltIn] = useState(() => t(BUILT_IN_REASONS[0]));
  const [picked, setPicked] = useState<string | null>(null);
  const [note, setNote] = useState("");

  const names = presets?.fromServer ? presets.names : null;
  const choices = names ?? BUILT_IN_REASONS.map(t);
  const preset = !names || names.includes(firstBuiltIn) ? firstBuiltIn : (names[0] ?? "");
  const chosen = picked ?? preset;
  const trimmedNote = note.trim();
  return {
    // A reason that was picked before the merchant's list arrived stays in the list.
    choices: picked === null || choices.includes(picked) ? choices : [picked, ...choices],
    chosen,
    choose: setPicked,
    needsNote: names?.length === 0,
    note,
    setNote,
    reason: chosen || trimmedNote,
    explained: [chosen, trimmedNote].filter(Boolean).join(" — "),
  };
}
