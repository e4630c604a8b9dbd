import { useEffect, useState } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { fmtShift } from "../../base/time/format";
import {
  loadPendingCashCloses,
  onPendingClosesChanged,
  type PendingCashClose,
} from "../../shop/shifts/pendingCashCloses";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";

/**
 * Lists closed drawers whose counts the backend has refused, because it still has unpaid orders for
 * them.
 */
export function RefusedCashCounts() {
  const { t, lang } = useLang();
  const [closes, setCloses] = useState<PendingCashClose[]>([]);
  useEffect(() => {
    const read = () => void loadPendingCashCloses().then(setCloses);
    read();
    return onPendingClosesChanged(read);
  }, []);
  return closes
    .filter(({ hasOpenOrders }) => hasOpenOrders)
    .map(({ at }) => (
      <NoticeBand
        key={at}
        text={fillPlaceholders(t("end_count_held"), { w: fmtShift(at, lang) })}
      />
    ));
}
