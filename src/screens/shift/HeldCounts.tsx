import { useEffect, useState } from "react";
import { fill } from "../../base/i18n/fill";
import { fmtShift } from "../../base/time/format";
import {
  loadPendingCashCloses,
  onPendingClosesChanged,
  type PendingCashClose,
} from "../../shop/shifts/pendingCashCloses";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";

/** Drawers that are closed here, and whose counts the merchant refuses while he misses payments in them. */
export function HeldCounts() {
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
      <NoticeBand key={at} text={fill(t("end_count_held"), { w: fmtShift(at, lang) })} />
    ));
}
