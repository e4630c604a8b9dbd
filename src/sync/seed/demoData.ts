/**
 * Writes and removes the demo data. Only a device that has never been connected to a merchant has
 * them.
 */

import { getApiMode } from "../../backend/api/apiMode";
import { initDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { runInOrder } from "../../base/runInOrder";
import { getTerminal, loadBinding } from "../../session/binding";
import { ensureServerChoiceReadable, loadServerState } from "../../session/server";
import { seedDemoMenuAndTables } from "./demoCatalogue";
import { seedDemoExpense } from "./demoExpense";
import { seedDemoMembersAndVouchers } from "./demoGuests";
import { moveFirstSaleToYesterday, seedDemoSales } from "./demoSales";
import { seedDemoShift } from "./demoShift";
import { removeDemoData } from "./removeDemoData";
import { loadSeedMarks } from "./seedMarks";

const TASK_KEY = "demo data";

/** Whether the demo data are known to be removed, so that this needn't be checked again. */
let isDemoRemoved = false;

/**
 * Whether the device is connected to a merchant: it uses a server, or belongs to a branch. False
 * until the stored server and terminal have been read, and for a device that works with built-in
 * examples.
 */
function isConnectedToMerchant(): boolean {
  const mode = getApiMode();
  return mode === "real" || (mode === "local" && getTerminal().branchId !== "");
}

/**
 * Writes the demo data, unless the device has ever been connected to a merchant. If it is connected
 * now, removes them.
 */
export function seedDemoData(now: string): Promise<void> {
  return runInOrder(TASK_KEY, async () => {
    const marks = await loadSeedMarks();
    if (marks.merchant === "1") return;
    // Until the stored server address is read, every device seems to have no server.
    const isServerReadable = await ensureServerChoiceReadable().then(
      () => true,
      () => false,
    );
    if (!isServerReadable) return;
    await Promise.all([loadServerState(), loadBinding()]);
    if (isConnectedToMerchant()) return endDemo();

    await seedDemoMembersAndVouchers(now);
    await seedDemoShift(now);
    await seedDemoSales(now);
    await moveFirstSaleToYesterday().catch(logAndReturn("date a demo sale"));
    if (marks.demo === "1") return;
    await seedDemoExpense(now).catch(logAndReturn("write a demo expense"));
    await seedDemoMenuAndTables(now);
  });
}

/**
 * Removes the demo data if the device is connected to a merchant. Call it when a server was chosen
 * or a terminal was bound. Never rejects.
 */
export async function removeDemoDataOnceConnected(): Promise<void> {
  if (isDemoRemoved || !isConnectedToMerchant()) return;
  await runInOrder(TASK_KEY, async () => {
    await initDb();
    if (isConnectedToMerchant()) await endDemo();
  }).catch(logAndReturn("remove the demo data"));
}

/**
 * Removes the demo data, but only once for each database. Later, the merchant's own rows may have
 * the same ids.
 */
async function endDemo(): Promise<void> {
  if ((await loadSeedMarks()).merchant !== "1") await removeDemoData();
  isDemoRemoved = true;
}
