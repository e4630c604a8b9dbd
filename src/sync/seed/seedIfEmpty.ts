import { initDb, queryFirst } from "../../base/db/database";
import { markSeedDone } from "../../base/seedReady";
import { seedDemoData } from "./demoData";
import { migrateLegacyPinColumns } from "./legacyPins";
import { purgeOlderDemo } from "./olderDemo";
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
  const now = seedNow();
  const marks = await loadSeedMarks();
  if (marks.purge !== "1") await purgeOlderDemo(now);
  if (marks.pins !== "1") await migrateLegacyPinColumns();
  await seedStaff();
  await seedShop(now);
  await trimTestUsers();
  await seedDemoData(now);
}
