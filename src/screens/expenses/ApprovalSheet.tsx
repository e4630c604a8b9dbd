import { useEffect, useRef, useState } from "react";
import { markApproved } from "../../shop/expenses/approvals";
import { verifyLocalEscalation } from "../../staff/access/supervisor";
import { PinPadSheet } from "../../ui/PinPadSheet";
import { useBusy } from "../../ui/useBusy";
import { useCalmPress } from "../../ui/useCalmPress";
import { useLang } from "../../ui/useLang";

type ApprovalSheetProps = {
  entryId: string;
  /** What the owner of the PIN must be allowed to do. */
  accessKey: "petty.approve" | "settings.edit";
  /** Called when the approval is stored. */
  onApproved?: () => void;
  onClose: () => void;
};

/** An owner approves an entry with the PIN, over the cashier's shoulder. */
export function ApprovalSheet({ entryId, accessKey, onApproved, onClose }: ApprovalSheetProps) {
  const { t } = useLang();
  const [error, setError] = useState("");
  const [busy, run] = useBusy();
  // The refused PIN stays, and a double tap would count it twice.
  const calmly = useCalmPress();
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const approve = (pin: string) =>
    run(async () => {
      const answer = await verifyLocalEscalation(pin, accessKey);
      if (!isOpen.current) return;
      if (!answer.ok) return setError(answer.message);
      const approver = answer.userId?.trim() ?? "";
      const isStored =
        approver !== "" &&
        (await markApproved(entryId, approver).then(
          () => true,
          () => false,
        ));
      if (!isOpen.current) return;
      if (!isStored) return setError(t("petty_unknown_approver"));
      onApproved?.();
      onClose();
    });
  return (
    <PinPadSheet
      keepsRefused
      title={t("petty_approve_title")}
      hints={[t("petty_approve_hint")]}
      error={error}
      busy={busy}
      onSubmit={(pin) => calmly(() => void approve(pin))}
      onClose={onClose}
    />
  );
}
