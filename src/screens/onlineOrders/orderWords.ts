import type { TextKey } from "../../base/i18n/lookup";
import type { OnlineOrderRow, OnlineOrderStatus } from "../../shop/onlineOrders/onlineOrder";

type Translate = (key: TextKey) => string;

export const STATUS_LOOKS = {
  Baru: { key: "qel_st_new", tone: "orange" },
  Diproses: { key: "qel_st_proses", tone: "info" },
  Selesai: { key: "qel_st_done", tone: "ok" },
  Batal: { key: "qel_st_cancel", tone: "no" },
} as const satisfies Record<OnlineOrderStatus, { key: TextKey; tone: string }>;

export function typeLabel({ type }: OnlineOrderRow, t: Translate): string {
  return t(type === "Diantar" ? "qel_type_delivery" : "qel_type_pickup");
}

/** When the guest wants it. */
export function scheduleOf({ time }: OnlineOrderRow, t: Translate): string {
  return time === "--:--" ? t("qel_soon") : time;
}
