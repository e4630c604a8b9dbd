import { useEffect, useReducer } from "react";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { sumOfUnconfirmedTopUps } from "../../shop/members/topUp";
import { onPushProgress } from "../../sync/push/push";
import { Clock } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/**
 * Says that a top-up of this member is still queued, so that the same money isn't paid in again.
 * Shows nothing if none is queued.
 */
export function QueuedTopUpNotice({ memberId }: { memberId: string }) {
  const { t } = useLang();
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => onPushProgress(renderAgain), []);
  const amount = sumOfUnconfirmedTopUps(memberId);
  return amount > 0 ? (
    <NoticeBand icon={Clock} text={fillPlaceholders(t("mem_topup_unsent"), { n: rp(amount) })} />
  ) : null;
}
