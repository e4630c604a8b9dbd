import { initDb, queryFirst } from "../../base/db/database";
import { markSeedDone } from "../../base/seedReady";
import { seedDemoData } from "./demoData";
import { migrateLegacyPinColumns } from "./legacyPins";
import { purgeOlderDemo } from "./olderDemo";
import { loadSeedMarks } from "./seedMarks";
import { seedShopDefaults } from "./seedShopDefaults";
import { seedStaff } from "./seedStaff";
import { dbNowUtc } from "./seedTimes";
import { trimTestUsers } from "./trimTestUsers";

/**
 * Writes the built-in data that are missing, such as the first users. Without them, nobody could
 * sign in on a device that has never reached the backend. Call it at each start. Rejects if the
 * data can't be written; users who are stored already can still sign in. `seeded`: there were no
 * users before, or the demo data weren't complete. So it is always true on a merchant's device,
 * which has no demo data.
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

/**
 * Removes the demo data and the plain-text PINs of older app versions, and writes the built-in data
 * that are missing. Each step is short, so that other database work can run in between. If there is
 * nothing to do, nothing is written.
 */
export async function ensureSeeded(): Promise<void> {
  await initDb();
  const now = dbNowUtc();
  const marks = await loadSeedMarks();
  if (marks.purge !== "1") await purgeOlderDemo(now);
  if (marks.pins !== "1") await migrateLegacyPinColumns();
  await seedStaff();
  await seedShopDefaults(now);
  await trimTestUsers();
  await seedDemoData(now);
}
