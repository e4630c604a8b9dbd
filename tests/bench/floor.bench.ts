import type { Database } from "../../src/platform/database.types";
import { setTerminal } from "../../src/session/binding";
import { loadFloor } from "../../src/shop/orders/floor";
import { reportTimeRatio } from "./measure";
import { connectTo, createAppDatabase } from "./swappedDatabase";

/**
 * Fills a database with sales, and with guests at ten tables. Five tables have a saved bill, five
 * an open sale.
 */
async function openFilledDatabase(name: string, storedSales: number): Promise<Database> {
  const database = await createAppDatabase(name);
  await database.exec(`BEGIN;
    CREATE TEMP TABLE sold AS WITH RECURSIVE sold(n) AS
      (SELECT 0 UNION ALL SELECT n + 1 FROM sold WHERE n < ${storedSales - 1})
      SELECT n, printf('TRX-%06d', n) AS salesNum FROM sold;
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, tableNo, salesDate, grandTotal, status)
      SELECT salesNum, salesNum, 'B001', n % 14, '2026-12-22', 50000, iif(n < 5, 'open', 'paid') FROM sold;
    INSERT INTO tr_salesmenu (id, salesNum) SELECT salesNum, salesNum FROM sold;
    INSERT INTO ms_table (id, tableNo, status) SELECT n, n, 'terisi' FROM sold WHERE n < 14;
    INSERT INTO tr_draftorder (id, payload)
      SELECT n, json_object('branchId', 'B001', 'salesNum', 'NEW-' || n, 'table', n || '', 'total', 50000,
        'items', json('[{"id":"m1","name":"Kopi","basePrice":50000,"qty":1}]'))
      FROM sold WHERE n BETWEEN 5 AND 9;
    COMMIT`);
  return database;
}

async function loadRepeatedly(database: Database): Promise<void> {
  connectTo(database);
  for (let n = 0; n < 100; n += 1) await loadFloor();
}

test("measures how much slower the table map is with many stored sales", async () => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  const small = await openFilledDatabase("small.db", 100);
  const large = await openFilledDatabase("large.db", 100_000);
  connectTo(small);
  const floor = await loadFloor();
  expect(floor.map(({ orders }) => orders.length)).toEqual([
    ...Array(10).fill(1),
    ...Array(4).fill(0),
  ]);
  await reportTimeRatio(
    "reading all that the table map shows with 100,000 stored sales, against 100",
    1.5,
    () => loadRepeatedly(large),
    () => loadRepeatedly(small),
  );
}, 120_000);
