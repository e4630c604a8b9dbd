import { useEffect, useRef, useState } from "react";
import type { SupervisorResult } from "../../staff/access/approval";
import { PinPadSheet } from "../../ui/PinPadSheet";
import { useBusy } from "../../ui/useBusy";
import { useCalmPress } from "../../ui/useCalmPress";

type Verdict = Pick<SupervisorResult, "ok" | "message"> & {
  code?: SupervisorResult["code"];
  isFinal?: boolean;
};

type ApprovalPinProps = {
  title: string;
  /** What is to be approved. */
  hint: string;
  /**
   * `isRepeated`: the same PIN was counted as wrong just now. Nobody wants the approval any more once `isWanted` says
   * so.
   */
  judge: (pin: string, isRepeated: boolean, isWanted: () => boolean) => Promise<Verdict>;
  onApproved: () => void;
  onClose: () => void;
};

/** Somebody with more rights approves with a PIN, over the cashier's shoulder. */
export function ApprovalPin({ title, hint, judge, onApproved, onClose }: ApprovalPinProps) {
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();
  // The refused PIN stays, and a double tap would count it twice.
  const calmly = useCalmPress();
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const wrong = useRef<{ pin: string; isFinal: boolean } | null>(null);
  const submit = (pin: string) =>
    run(async () => {
      const isRepeated = pin === wrong.current?.pin;
      if (isRepeated && wrong.current?.isFinal) return;
      const verdict = await judge(pin, isRepeated, () => isOpen.current);
      const { ok, code, isFinal = false, message } = verdict;
      if (!isOpen.current) return;
      if (ok) return onApproved();
      if (code === "invalid" || code === "denied") wrong.current = { pin, isFinal };
      setError(message);
    });
  return (
    <PinPadSheet
      keepsRefused
      title={title}
      hints={[hint]}
      error={error}
      busy={isBusy}
      onSubmit={(pin) => calmly(() => void submit(pin))}
      onClose={onClose}
    />
  );
}
