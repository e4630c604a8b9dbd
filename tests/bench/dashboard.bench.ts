import type { Database } from "../../src/platform/database.types";
import { setTerminal } from "../../src/session/binding";
import { loadDashboard } from "../../src/shop/dashboard/loadDashboard";
import { reportTimeRatio } from "./measure";
import { connectTo, createAppDatabase } from "./swappedDatabase";

/** Fills a database with a hundred sales and one shift for each day up to now. */
async function openFilledDatabase(name: string, storedSales: number): Promise<Database> {
  const database = await createAppDatabase(name);
  await database.exec(`BEGIN;
    CREATE TEMP TABLE sold AS WITH RECURSIVE sold(n) AS
      (SELECT 0 UNION ALL SELECT n + 1 FROM sold WHERE n < ${storedSales - 1})
      SELECT n, printf('TRX-%06d', n) AS salesNum,
        strftime('%Y-%m-%dT%H:%M:%fZ', 'now', (-864 * n) || ' seconds') AS at FROM sold;
    INSERT INTO tr_saleshead
      (salesNum, client_id, branchId, salesDate, grandTotal, paymentMethod, status, onlineOrderId)
      SELECT salesNum, salesNum, 'B001', at, 50000, iif(n % 3, 'Tunai', 'QRIS'),
        iif(n < 10, 'open', 'paid'), n FROM sold;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn, clockOut)
      SELECT salesNum, 'B001', 'closed', at, at FROM sold WHERE n % 100 = 0;
    INSERT INTO ms_table (id) SELECT n FROM sold WHERE n < 60;
    INSERT INTO ms_member (id) SELECT n FROM sold WHERE n < 1000;
    INSERT INTO ms_branchmenu (branchId, menuId, qty) SELECT 'B001', n, n FROM sold WHERE n < 100;
    COMMIT`);
  return database;
}

async function loadRepeatedly(database: Database): Promise<void> {
  connectTo(database);
  for (let n = 0; n < 20; n += 1) await loadDashboard();
}

test("measures how much slower the dashboard is with many stored sales", async () => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  const small = await openFilledDatabase("small.db", 3000);
  const large = await openFilledDatabase("large.db", 100_000);
  connectTo(small);
  const { yesterday } = await loadDashboard();
  expect(yesterday.trx).toBeGreaterThan(50);
  await reportTimeRatio(
    "loading the dashboard with 100,000 stored sales, against 3,000",
    1.5,
    () => loadRepeatedly(large),
    () => loadRepeatedly(small),
  );
}, 120_000);
