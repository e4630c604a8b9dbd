import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { Lock } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";
import { useOpenBillPart } from "../order/useOpenBillPart";

/** Says that the dishes of this order can't be changed. Shows nothing if they can. */
export function LockedOrderNotice({ open }: { open: OpenBillStore }) {
  const { t } = useLang();
  const isLocked = useOpenBillPart(open, (bill) => bill.isLocked === true);
  return isLocked ? <NoticeBand isFlat icon={Lock} text={t("orderLocked")} /> : null;
}
