import { useEffect, useRef, useState } from "react";
import { PinPadSheet } from "../../ui/PinPadSheet";
import { useBusy } from "../../ui/useBusy";
import { useCalmPress } from "../../ui/useCalmPress";

type ApprovalPinProps = {
  title: string;
  /** What is to be approved. */
  hint: string;
  /**
   * Gives why the PIN isn't taken; the empty text when it is. Nobody wants the approval any more once
   * `isWanted` says so.
   */
  judge: (pin: string, isWanted: () => boolean) => Promise<string>;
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
  const submit = (pin: string) =>
    run(async () => {
      const refusal = await judge(pin, () => isOpen.current);
      if (!isOpen.current) return;
      if (refusal) setError(refusal);
      else onApproved();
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
