import type { VoucherEntry } from "../../shop/vouchers/voucherList";
import { approveByPin } from "../../staff/access/supervisor";
import { useLang } from "../../ui/useLang";
import { ApprovalPinDialog } from "../approval/ApprovalPinDialog";

type VoucherUseApprovalProps = {
  voucher: VoucherEntry;
  onApproved: () => void;
  onClose: () => void;
};

/** Asks for a supervisor's PIN before a voucher is used. */
export function VoucherUseApproval({ voucher, onApproved, onClose }: VoucherUseApprovalProps) {
  const { t } = useLang();
  return (
    <ApprovalPinDialog
      title={t("cx_pin")}
      hint={`${voucher.kode} - ${voucher.nama}`}
      judge={(pin, isRepeated) => approveByPin(pin, "sale.refund", isRepeated)}
      onApproved={onApproved}
      onClose={onClose}
    />
  );
}
