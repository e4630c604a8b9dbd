import { getLang } from "../../base/i18n/language";
import type { TextKey } from "../../base/i18n/lookup";
import { fmtDateInTz, fmtMomentInTz } from "../../base/time/format";
import { parseStoredTime } from "../../base/time/zone";
import type { OnlineOrderRow, OnlineOrderStatus } from "../../shop/onlineOrders/onlineOrder";

type Translate = (key: TextKey) => string;

export const ORDER_STATUS_LOOKS = {
  Baru: { key: "qel_st_new", tone: "orange" },
  Diproses: { key: "qel_st_proses", tone: "info" },
  Selesai: { key: "qel_st_done", tone: "ok" },
  Batal: { key: "qel_st_cancel", tone: "no" },
} as const satisfies Record<OnlineOrderStatus, { key: TextKey; tone: string }>;

export function orderTypeLabel({ type }: OnlineOrderRow, t: Translate): string {
  return t(type === "Diantar" ? "qel_type_delivery" : "qel_type_pickup");
}

/**
 * The time of the order, or a text such as "soon" if it isn't known. An order of another day also
 * shows its date.
 */
export function orderTimeText({ time, orderedAt }: OnlineOrderRow, t: Translate): string {
  if (time === "--:--") return t("qel_soon");
  const orderDate = new Date(parseStoredTime(orderedAt));
  const isToday = fmtDateInTz(orderDate) === fmtDateInTz(new Date());
  return isToday ? time : fmtMomentInTz(orderDate, getLang());
}
