import { useEffect, useState } from "react";
import { fmtShift } from "../../base/time/format";
import type { Shift } from "../../shop/drawer/shiftLog";
import { holderName } from "../../shop/shifts/staffNames";
import { AppText } from "../../ui/AppText";
import { TotalRow } from "../../ui/TotalRow";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";
import { RefusedCashCounts } from "./RefusedCashCounts";

/**
 * Shows the cashier and the times of the latest shift, and the cash counts that the backend has
 * refused.
 */
export function LastShift({ shift }: { shift: Shift | null }) {
  const { t, lang } = useLang();
  const cashier = useCashierOf(shift);
  const stateText = shift
    ? t(shift.status === "open" ? "dash_shift_open" : "dash_shift_closed")
    : t("shf_no_history");
  return (
    <>
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("shf_last")}
      </AppText>
      <TotalRow strong label={t("c_status")} amount={stateText} />
      <TotalRow label={t("c_cashier")} amount={cashier || "-"} />
      <TotalRow label={t("shf_opened_at")} amount={fmtShift(shift?.clockIn, lang)} />
      <TotalRow label={t("shf_closed_at")} amount={fmtShift(shift?.clockOut, lang)} />
      <RefusedCashCounts />
    </>
  );
}

function useCashierOf(shift: Shift | null): string {
  const [name, setName] = useState("");
  useEffect(() => {
    const found = shift?.cashierName || (shift?.userId ? holderName(shift.userId) : "");
    return whenLoaded(Promise.resolve(found), setName);
  }, [shift]);
  return name;
}
