import { DAY_MS, localDayOf } from "../../base/time/days";
import type { OnlineOrderRow, OnlineOrderStatus } from "./onlineOrder";

export const ORDER_TYPE_FILTERS = ["Semua", "Diantar", "Ambil Sendiri"] as const;
export const ORDER_DAY_FILTERS = ["today", "yesterday", "week"] as const;

export type OrderFilter = {
  status: OnlineOrderStatus;
  type: (typeof ORDER_TYPE_FILTERS)[number];
  /** "week" also shows all older orders, since they may still be open. */
  day: (typeof ORDER_DAY_FILTERS)[number];
};

export function matchesOrderFilter(
  order: OnlineOrderRow,
  { status, type, day }: OrderFilter,
): boolean {
  return (
    order.status === status &&
    (type === "Semua" || order.type === type) &&
    (day === "week" || dayOf(order.id) === day)
  );
}

/**
 * Reads the day of an order from its number. Only older numbers contain a date; orders without one
 * count as today's.
 */
function dayOf(id: string): "today" | "yesterday" | "older" {
  const [, ...date] = /TRX-(\d{4})(\d{2})(\d{2})-/.exec(id) ?? [];
  const now = Date.now();
  if (date.length === 0 || date.join("-") === localDayOf(now)) return "today";
  return date.join("-") === localDayOf(now - DAY_MS) ? "yesterday" : "older";
}
