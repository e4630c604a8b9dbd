import { useEffect, useRef, useState } from "react";
import type { VoucherEntry } from "../../shop/vouchers/voucherList";
import { verifyEscalation } from "../../staff/access/supervisor";
import { PinPadSheet } from "../../ui/PinPadSheet";
import { useBusy } from "../../ui/useBusy";
import { useCalmPress } from "../../ui/useCalmPress";
import { useLang } from "../../ui/useLang";

type BurnApprovalProps = { voucher: VoucherEntry; onApproved: () => void; onClose: () => void };

/** Using a voucher up takes a manager's PIN. */
export function BurnApproval({ voucher, onApproved, onClose }: BurnApprovalProps) {
  const { t } = useLang();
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
  const approve = (pin: string) =>
    run(async () => {
      const answer = await verifyEscalation(pin, "sale.refund");
      if (!isOpen.current) return;
      if (answer.ok) onApproved();
      else setError(answer.message);
    });
  return (
    <PinPadSheet
      keepsRefused
      title={t("cx_pin")}
      hints={[`${voucher.kode} - ${voucher.nama}`]}
      error={error}
      busy={isBusy}
      onSubmit={(pin) => calmly(() => void approve(pin))}
      onClose={onClose}
    />
  );
}
