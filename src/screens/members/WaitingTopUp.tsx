import { useEffect, useReducer } from "react";
import { fill } from "../../base/i18n/fill";
import { waitingTopUp } from "../../shop/members/topUp";
import { onPushProgress } from "../../sync/push/push";
import { Clock } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** The text table has no words for these. */
const ownTexts = {
  id: "{n} sudah dibayarkan anggota ini dan masih menunggu server. Jangan dicatat lagi.",
  en: "This member has already paid in {n}, which waits for the server. Don't enter it again.",
};

/** Whoever comes next must not pay in the same money once more. */
export function WaitingTopUp({ memberId }: { memberId: string }) {
  const { lang } = useLang();
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => onPushProgress(drawAgain), []);
  const amount = waitingTopUp(memberId);
  return amount > 0 ? (
    <NoticeBand icon={Clock} text={fill(ownTexts[lang], { n: rp(amount) })} />
  ) : null;
}
