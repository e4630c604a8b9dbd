/*
 * Wraps the PIN prompt for one voucher: a typed PIN is judged by `approveByPin` for `sale.refund`,
 * while the voucher is only named in the hint, so using it up is left to `onApproved`.
 */
import type { VoucherEntry } from "../../shop/vouchers/voucherList";
import { approveByPin } from "../../staff/access/supervisor";
import { useLang } from "../../ui/useLang";
import { ApprovalPin } from "../approval/ApprovalPin";

type BurnApprovalProps = { voucher: VoucherEntry; onApproved: () => void; onClose: () => void };

/** Using a voucher up takes a manager's PIN. */
export function BurnApproval({ voucher, onApproved, onClose }: BurnApprovalProps) {
  const { t } = useLang();
  return (
    <ApprovalPin
      title={t("cx_pin")}
      hint={`${voucher.kode} - ${voucher.nama}`}
      judge={(pin, isRepeated) => approveByPin(pin, "sale.refund", isRepeated)}
      onApproved={onApproved}
      onClose={onClose}
    />
  );
}
