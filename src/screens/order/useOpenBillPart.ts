import { useSyncExternalStore } from "react";
import type { Bill } from "../../shop/orders/bill";
import type { OpenBill } from "../../shop/orders/createOpenBill";
import {
  getTillSettings,
  subscribeTillSettings,
  type TillSettings,
} from "../../shop/orders/tillSettings";

/**
 * Returns a part of the open bill. The component renders again only if this part changes. `select`
 * must return a plain value or an existing part of the bill, never a new object.
 */
export function useOpenBillPart<T>(open: OpenBill, select: (bill: Bill) => T): T {
  return useSyncExternalStore(open.subscribe, () => select(open.get()));
}

export const selectWholeBill = (bill: Bill) => bill;

export function useTillSettings(): TillSettings {
  return useSyncExternalStore(subscribeTillSettings, getTillSettings);
}
