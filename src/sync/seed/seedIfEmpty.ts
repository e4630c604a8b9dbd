import { getApiMode } from "../../backend/api/apiMode";
import { initDb, queryFirst } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { markSeedDone } from "../../base/seedReady";
import { loadBinding } from "../../session/binding";
import { loadServerState } from "../../session/server";
import { seedDemoCatalogue } from "./demoCatalogue";
import { seedDemoExpense } from "./demoExpense";
import { seedDemoGuests } from "./demoGuests";
import { moveFirstSaleToYesterday, seedDemoSales } from "./demoSales";
import { seedDemoShift } from "./demoShift";
import { migrateLegacyPinColumns } from "./legacyPins";
import { purgeOlderDemo } from "./olderDemo";
import { removeDemoData } from "./removeDemoData";
import { loadSeedMarks } from "./seedMarks";
import { seedShop } from "./seedShop";
import { seedStaff } from "./seedStaff";
import { seedNow } from "./seedTimes";
import { trimTestUsers } from "./trimTestUsers";

/**
 * Makes sure, at every start, of the rows without which a device that has never reached the backend
 * lets nobody in. Rejects when they can't be written; the sign-in then goes on with what is there.
 * `seeded`: the device wasn't complete before.
 */
export async function seedIfEmpty(): Promise<{ seeded: boolean }> {
  await initDb();
  const seeded = !(await isComplete());
  try {
    await ensureSeeded();
  } finally {
    markSeedDone();
  }
  return { seeded };
}

async function isComplete(): Promise<boolean> {
  try {
    const found = await queryFirst(
      `SELECT 1 FROM ms_setting WHERE key1 = 'seed' AND key2 = 'local' AND value1 = '1'
         AND EXISTS (SELECT 1 FROM ms_posuser)`,
    );
    return found !== null;
  } catch {
    return false;
  }
}

/** Whatever is there already costs a few reads. Between the steps, everybody else's statements run. */
export async function ensureSeeded(): Promise<void> {
  await initDb();
  // Before its server is known, every device looks like one that has none.
  await Promise.all([loadServerState(), loadBinding()]);
  const now = seedNow();
  const marks = await loadSeedMarks();
  if (marks.purge !== "1") await purgeOlderDemo(now);
  if (marks.pins !== "1") await migrateLegacyPinColumns();
  await seedStaff();
  await seedShop(now);
  await trimTestUsers();
  if (getApiMode() === "real") {
    if (marks.demo !== undefined) await removeDemoData();
    return;
  }

  await seedDemoGuests(now);
  await seedDemoShift(now);
  await seedDemoSales(now);
  await moveFirstSaleToYesterday().catch(noteFailure("date a demo sale"));
  if (marks.demo === "1") return;
  await seedDemoExpense(now).catch(noteFailure("write a demo expense"));
  await seedDemoCatalogue(now);
}
