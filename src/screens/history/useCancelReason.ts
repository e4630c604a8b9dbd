import { useState } from "react";
import { resolveCancelReasonPresets } from "../../shop/voids/cancelReasons";
import { useAnswer } from "../../ui/useAnswer";
import { useLang } from "../../ui/useLang";

const BUILT_IN = ["cx_reason_1", "cx_reason_2", "cx_reason_3", "cx_reason_4"] as const;

export type CancelReason = {
  choices: readonly string[];
  chosen: string;
  choose: (reason: string) => void;
  /** The merchant has no reasons of his own: the note is one. */
  needsNote: boolean;
  note: string;
  setNote: (note: string) => void;
  /** What is stored with the void. */
  reason: string;
  /** What the supervisor reads. */
  explained: string;
};

/** Why dishes are taken back: the merchant's reasons, or the app's own until he has told them. */
export function useCancelReason(): CancelReason {
  const { t } = useLang();
  const [presets] = useAnswer(resolveCancelReasonPresets);
  const [first] = useState(() => t(BUILT_IN[0]));
  const [picked, setPicked] = useState<string | null>(null);
  const [note, setNote] = useState("");

  const names = presets?.fromServer ? presets.names : null;
  const choices = names ?? BUILT_IN.map(t);
  const preset = !names || names.includes(first) ? first : (names[0] ?? "");
  const chosen = picked ?? preset;
  const remark = note.trim();
  return {
    // What was picked before the merchant's reasons came stays, and stays in sight.
    choices: picked === null || choices.includes(picked) ? choices : [picked, ...choices],
    chosen,
    choose: setPicked,
    needsNote: names?.length === 0,
    note,
    setNote,
    reason: chosen || remark,
    explained: [chosen, remark].filter(Boolean).join(" — "),
  };
}
