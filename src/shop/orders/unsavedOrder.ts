/**
 * Stores a copy of the unsaved bill while the app is in the background, because the device may end
 * the app there. The next start saves the bill from this copy.
 */

import { createListeners } from "../../base/listeners";
import { getItem, removeItem, setJSON } from "../../base/store";
import { appState } from "../../platform/appState";
import { listTables } from "../tables/tableRows";
import type { OpenBillStore } from "./createOpenBillStore";
import { drawSalesNum, readSavedBill } from "./savedBills";
import { type BillToStore, storeBill } from "./storeBill";

const KEY = "tamboru.unsavedOrder";

/**
 * Stores a copy of the unsaved bill when the app goes to the background, and deletes it when the
 * app returns. Returns a function that ends this.
 */
export function copyUnsavedBillInBackground(billStore: OpenBillStore): () => void {
  let hasCopy = false;
  const deleteCopy = () => {
    if (hasCopy) void removeItem(KEY);
    hasCopy = false;
  };
  const updateCopy = () => {
    const order = appState.isActive() ? null : billStore.findUnsaved();
    if (!order) return deleteCopy();
    hasCopy = true;
    void setJSON(KEY, order);
  };
  // Also watches the bill. If it is saved while the app is in the background, the copy is deleted.
  // Otherwise the next start would save the bill a second time.
  const stops = [appState.subscribe(updateCopy), billStore.subscribe(updateCopy)];
  return () => {
    for (const stop of stops) stop();
    deleteCopy();
  };
}

const listeners = createListeners();

/**
 * Calls the listener when `saveUnsavedOrder` has saved a bill. This may be a moment after the
 * cashier has opened the list of saved bills.
 */
export const onUnsavedOrderSaved = listeners.subscribe;

/**
 * Saves the bill that was open and unsaved when the app ended in the background, unless its copy
 * can't be read. Call it when the app starts.
 */
export async function saveUnsavedOrder(): Promise<void> {
  const order: BillToStore | null = readSavedBill((await getItem(KEY)) ?? "");
  if (!order) return;
  const salesNum = order.salesNum || (await drawSalesNum());
  // Adds the number to the copy first. If the app ends here, the next start saves the bill under
  // the same number, and not a second time under another one.
  await setJSON(KEY, { ...order, salesNum });
  // Loads the tables first. Until then, VIP1 counts as another name for C1.
  await listTables();
  await storeBill({ ...order, salesNum, isKeptByTill: true });
  listeners.notify();
  await removeItem(KEY);
}
