/**
 * What is rung up lives with the app, which the device may end in the background. So it is noted as long as the app is
 * there, and the next start saves it. Whoever comes back to the app finds everything as it was.
 */

import { getJSON, removeItem, setJSON } from "../../base/store";
import { appState } from "../../platform/appState";
import { listTables } from "../tables/tableRows";
import type { OpenBill } from "./createOpenBill";
import { drawSalesNum } from "./savedBills";
import { type BillToStore, storeBill } from "./storeBill";

const KEY = "tamboru.unsavedOrder";

/** Gives the way to stop. */
export function noteWhileAway(open: OpenBill): () => void {
  let isNoted = false;
  const forget = () => {
    if (isNoted) void removeItem(KEY);
    isNoted = false;
  };
  const follow = () => {
    const order = appState.isActive() ? null : open.findUnsaved();
    if (!order) return forget();
    isNoted = true;
    void setJSON(KEY, order);
  };
  // Also watches the bill. If it is saved while the app is in the background, the copy is deleted.
  // Otherwise the next start would save the bill a second time.
  const stops = [appState.subscribe(follow), open.subscribe(follow)];
  return () => {
    for (const stop of stops) stop();
    forget();
  };
}

/** What the last run has left. */
export async function saveUnsavedOrder(): Promise<void> {
  const order = await getJSON<BillToStore>(KEY);
  if (!order) return;
  const salesNum = order.salesNum || (await drawSalesNum());
  // Should the app end here, the next start saves it under the same number, and not once more.
  await setJSON(KEY, { ...order, salesNum });
  // Nothing else may have listed the tables yet, and without them VIP1 passes for C1.
  await listTables();
  await storeBill({ ...order, salesNum, isKeptByTill: true });
  await removeItem(KEY);
}
