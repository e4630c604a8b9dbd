import { useSyncExternalStore } from "react";
import type { Bill } from "../../shop/orders/bill";
import type { OpenBill } from "../../shop/orders/createOpenBill";
import {
  getTillSettings,
  subscribeTillSettings,
  type TillSettings,
} from "../../shop/orders/tillSettings";

/**
 * One thing of the open bill. Whoever asks is drawn again when that thing changes, not with each tap, so
 * what is selected has to be a plain value or a part of the bill as it is.
 */
export function useBill<T>(open: OpenBill, select: (bill: Bill) => T): T {
  return useSyncExternalStore(open.subscribe, () => select(open.get()));
}

export const wholeBill = (bill: Bill) => bill;

export function useTillSettings(): TillSettings {
  return useSyncExternalStore(subscribeTillSettings, getTillSettings);
}
