/** Demo data live only on a device that has never known a merchant. */

import { getApiMode } from "../../backend/api/apiMode";
import { initDb } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { inTurn } from "../../base/turns";
import { getTerminal, loadBinding } from "../../session/binding";
import { checkServerState, loadServerState } from "../../session/server";
import { seedDemoCatalogue } from "./demoCatalogue";
import { seedDemoExpense } from "./demoExpense";
import { seedDemoGuests } from "./demoGuests";
import { moveFirstSaleToYesterday, seedDemoSales } from "./demoSales";
import { seedDemoShift } from "./demoShift";
import { removeDemoData } from "./removeDemoData";
import { loadSeedMarks } from "./seedMarks";

const TURN = "demo data";

/** In this run, it has been looked after. */
let isOver = false;

/** As far as the device can tell now. One that works on examples is a terminal of no merchant. */
function knowsMerchant(): boolean {
  const mode = getApiMode();
  return mode === "real" || (mode === "local" && getTerminal().branchId !== "");
}

export function seedDemoData(now: string): Promise<void> {
  return inTurn(TURN, async () => {
    const marks = await loadSeedMarks();
    if (marks.merchant === "1") return;
    // Before its server is known, every device looks like one that has none.
    const isKnown = await checkServerState().then(
      () => true,
      () => false,
    );
    if (!isKnown) return;
    await Promise.all([loadServerState(), loadBinding()]);
    if (knowsMerchant()) return endDemo();

    await seedDemoGuests(now);
    await seedDemoShift(now);
    await seedDemoSales(now);
    await moveFirstSaleToYesterday().catch(noteFailure("date a demo sale"));
    if (marks.demo === "1") return;
    await seedDemoExpense(now).catch(noteFailure("write a demo expense"));
    await seedDemoCatalogue(now);
  });
}

/** To be called when a server was chosen or the device has become a terminal. Never fails. */
export async function dropDemoData(): Promise<void> {
  if (isOver || !knowsMerchant()) return;
  await inTurn(TURN, async () => {
    await initDb();
    if (knowsMerchant()) await endDemo();
  }).catch(noteFailure("remove the demo data"));
}

/** Once for each database: later, the ids may be the merchant's. */
async function endDemo(): Promise<void> {
  if ((await loadSeedMarks()).merchant !== "1") await removeDemoData();
  isOver = true;
}
