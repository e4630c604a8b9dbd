import { useEffect, useRef, useState } from "react";
import type { SupervisorResult } from "../../staff/access/approval";
import { PinKeypadDialog } from "../../ui/PinKeypadDialog";
import { useBusy } from "../../ui/useBusy";
import { useDoublePressFilter } from "../../ui/useDoublePressFilter";

type PinCheckResult = Pick<SupervisorResult, "ok" | "message"> & {
  code?: SupervisorResult["code"];
  /** Whether the backend has refused this PIN for good. Then it isn't sent again. */
  isFinal?: boolean;
};

type ApprovalPinDialogProps = {
  title: string;
  /** Says what the PIN approves. */
  hint: string;
  /**
   * Checks the PIN. `isRepeated`: this PIN was refused just before, so it mustn't count as a
   * further wrong attempt. `isWanted` returns false once the dialog is closed: then the approval
   * isn't needed any more.
   */
  judge: (pin: string, isRepeated: boolean, isWanted: () => boolean) => Promise<PinCheckResult>;
  onApproved: () => void;
  onClose: () => void;
};

/** Asks for the PIN of a supervisor, who approves an action at the cashier's device. */
export function ApprovalPinDialog({
  title,
  hint,
  judge,
  onApproved,
  onClose,
}: ApprovalPinDialogProps) {
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();
  // A refused PIN stays in the field. Without this, a double tap on "OK" would send it twice.
  const ignoreDoublePress = useDoublePressFilter();
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const lastRefusal = useRef<{ pin: string; isFinal: boolean } | null>(null);
  const submit = (pin: string) =>
    run(async () => {
      const isRepeated = pin === lastRefusal.current?.pin;
      if (isRepeated && lastRefusal.current?.isFinal) return;
      const result = await judge(pin, isRepeated, () => isOpen.current);
      const { ok, code, isFinal = false, message } = result;
      if (!isOpen.current) return;
      if (ok) return onApproved();
      if (code === "invalid" || code === "denied") lastRefusal.current = { pin, isFinal };
      setError(message);
    });
  return (
    <PinKeypadDialog
      keepsRefused
      title={title}
      hints={[hint]}
      error={error}
      busy={isBusy}
      onSubmit={(pin) => ignoreDoublePress(() => void submit(pin))}
      onClose={onClose}
    />
  );
}
