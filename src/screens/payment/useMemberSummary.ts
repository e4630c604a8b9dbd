import { useEffect, useState } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import {
  getSettleMemberView,
  type SettleMemberView,
  takeMemberChanged,
} from "../../shop/members/settleMemberView";
import { readDepositLine } from "../../shop/receipt/depositLine";
import { joinTexts } from "../../ui/joinTexts";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";

/**
 * The pauses before each try to read the member's new points. The backend may send them only some
 * time after the payment.
 */
const PAUSES_MS = [0, 2000, 5000];

/**
 * `memberLine`: the member's points and vouchers after the payment, once the backend has sent them.
 * Until then, the balance of the deposit that has paid for the sale; empty if none has.
 * `hasChanged`: the member's data, such as the points, have changed with the payment.
 */
export function useMemberSummary(salesNum: string): { memberLine: string; hasChanged: boolean } {
  const { t } = useLang();
  const [view, setView] = useState<SettleMemberView | null>(null);
  const [hasChanged, setHasChanged] = useState(false);
  const [depositLine, setDepositLine] = useState("");
  useEffect(() => whenLoaded(readDepositLine(salesNum), setDepositLine), [salesNum]);
  useEffect(() => {
    if (salesNum === "") return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isShown = true;
    const readSummary = async (attempt: number) => {
      const [isChanged, found] = await Promise.all([
        takeMemberChanged(salesNum),
        getSettleMemberView(salesNum),
      ]);
      if (!isShown) return;
      if (isChanged) setHasChanged(true);
      if (found) setView(found);
      else scheduleRead(attempt + 1);
    };
    const scheduleRead = (attempt: number) => {
      const pause = PAUSES_MS[attempt];
      if (pause !== undefined) timer = setTimeout(() => void readSummary(attempt), pause);
    };
    scheduleRead(0);
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [salesNum]);
  const memberLine = view
    ? joinTexts([
        view.name,
        `${view.points} ${t("mem_points")}`,
        fillPlaceholders(t("mem_kr_vouchers"), { n: view.vouchers }),
      ])
    : depositLine;
  return { memberLine, hasChanged };
}
