import { useEffect, useRef, useState } from "react";
import type { SupervisorResult } from "../../staff/access/approval";
import { PinPadSheet } from "../../ui/PinPadSheet";
import { useBusy } from "../../ui/useBusy";
import { useCalmPress } from "../../ui/useCalmPress";

type Verdict = Pick<SupervisorResult, "ok" | "message"> & { code?: SupervisorResult["code"] };

type ApprovalPinProps = {
  title: string;
  /** What is to be approved. */
  hint: string;
  /** Nobody wants the approval any more once `isWanted` says so. */
  judge: (pin: string, isWanted: () => boolean) => Promise<Verdict>;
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
  const wrongPin = useRef<string | null>(null);
  const submit = (pin: string) =>
    run(async () => {
      // Unchanged, it would only count as another failure.
      if (pin === wrongPin.current) return;
      const { ok, code, message } = await judge(pin, () => isOpen.current);
      if (!isOpen.current) return;
      if (ok) return onApproved();
      if (code === "invalid" || code === "denied") wrongPin.current = pin;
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
