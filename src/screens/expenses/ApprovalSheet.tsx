import { markApproved } from "../../shop/expenses/approvals";
import { approveByPin } from "../../staff/access/supervisor";
import { useLang } from "../../ui/useLang";
import { ApprovalPinDialog } from "../approval/ApprovalPinDialog";

type ApprovalSheetProps = {
  entryId: string;
  /** The access right that the owner of the PIN needs. */
  accessKey: "petty.approve" | "settings.edit";
  /** Called when the approval has been stored. */
  onApproved?: () => void;
  onClose: () => void;
};

/** Asks for a supervisor's PIN to approve a petty cash entry or an expense. */
export function ApprovalSheet({ entryId, accessKey, onApproved, onClose }: ApprovalSheetProps) {
  const { t } = useLang();
  const approveEntry = async (pin: string, isRepeated: boolean, isWanted: () => boolean) => {
    const answer = await approveByPin(pin, accessKey, isRepeated);
    if (!answer.ok || !isWanted()) return answer;
    // The backend may approve without returning the user's id.
    return markApproved(entryId, answer.userId ?? "unknown").then(
      () => answer,
      () => ({ ok: false, message: t("petty_unknown_approver") }),
    );
  };
  return (
    <ApprovalPinDialog
      title={t("petty_approve_title")}
      hint={t("petty_approve_hint")}
      judge={approveEntry}
      onApproved={() => {
        onApproved?.();
        onClose();
      }}
      onClose={onClose}
    />
  );
}
