import { useSyncExternalStore } from "react";
import type { Bill } from "../../shop/orders/bill";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import {
  getTillSettings,
  subscribeTillSettings,
  type TillSettings,
} from "../../shop/orders/tillSettings";

/**
 * Returns a part of the open bill. The component renders again only if this part changes. `select`
 * must return a plain value or an existing part of the bill, never a new object.
 */
export function useOpenBillPart<T>(open: OpenBillStore, select: (bill: Bill) => T): T {
  return useSyncExternalStore(open.subscribe, () => select(open.get()));
}

export const selectWholeBill = (bill: Bill) => bill;

export function useTillSettings(): TillSettings {
  return useSyncExternalStore(subscribeTillSettings, getTillSettings);
}
