import type { HistoryStatus, HistoryTxn } from "../../shop/history/historyTxn";
import { isVoidQueued } from "../../shop/voids/queuedVoids";
import { Ban, Check, Clock, CloudOff, type Icon, X } from "../../ui/icons";
import { StateTag } from "../../ui/StateTag";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SALE_STATUS_KEYS } from "./statusKeys";

const LOOKS = {
  Selesai: { tone: "ok", icon: Check },
  Batal: { tone: "orange", icon: X },
  Void: { tone: "no", icon: Ban },
} as const satisfies Record<HistoryStatus, { tone: string; icon: Icon }>;

/** A label with the sale's status. If an amount is still due, it shows that instead. */
export function SaleTag({ sale: { no, orderId, status, owed } }: { sale: HistoryTxn }) {
  const { t } = useLang();
  if (owed) return <StateTag tone="part" icon={Clock} text={`${t("suc_remain")} ${rp(owed)}`} />;
  const word = t(SALE_STATUS_KEYS[status]);
  return status === "Void" && isVoidQueued(no, orderId) ? (
    <StateTag tone="part" icon={CloudOff} text={`${word} · ${t("hist_void_untaken")}`} />
  ) : (
    <StateTag {...LOOKS[status]} text={word} />
  );
}
