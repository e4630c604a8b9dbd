import type { HistoryStatus, HistoryTxn } from "../../shop/history/historyTxn";
import { Ban, Check, Clock, type Icon, X } from "../../ui/icons";
import { StateTag } from "../../ui/StateTag";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { STATUS_KEYS } from "./statusKeys";

const LOOKS = {
  Selesai: { tone: "ok", icon: Check },
  Batal: { tone: "orange", icon: X },
  Void: { tone: "no", icon: Ban },
} as const satisfies Record<HistoryStatus, { tone: string; icon: Icon }>;

/** How a sale stands. Guests who still have to pay come before all else. */
export function SaleTag({ sale: { status, owed } }: { sale: HistoryTxn }) {
  const { t } = useLang();
  return owed ? (
    <StateTag tone="part" icon={Clock} text={`${t("suc_remain")} ${rp(owed)}`} />
  ) : (
    <StateTag {...LOOKS[status]} text={t(STATUS_KEYS[status])} />
  );
}
