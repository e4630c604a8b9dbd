import type { OpenBill } from "../../shop/orders/createOpenBill";
import { Lock } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";
import { useBill } from "../order/useBill";

/** Why no tap changes a dish of this order. */
export function LockedNotice({ open }: { open: OpenBill }) {
  const { t } = useLang();
  const isLocked = useBill(open, (bill) => bill.isLocked === true);
  return isLocked ? <NoticeBand isFlat icon={Lock} text={t("orderLocked")} /> : null;
}
