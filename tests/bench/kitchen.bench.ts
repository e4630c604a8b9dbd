import type { Database } from "../../src/platform/database.types";
import { setTerminal } from "../../src/session/binding";
import { MAX_LISTED_TICKETS, refreshKitchenTickets } from "../../src/shop/kitchen/storedTickets";
import { reportTimeRatio } from "./measure";
import { connectTo, createAppDatabase } from "./swappedDatabase";

/**
 * Fills a database with a hundred sales and kitchen tickets for each day up to now. The latest 20
 * aren't served yet.
 */
async function openFilledDatabase(name: string, storedTickets: number): Promise<Database> {
  const database = await createAppDatabase(name);
  await database.exec(`BEGIN;
    CREATE TEMP TABLE sold AS WITH RECURSIVE sold(n) AS
      (SELECT 0 UNION ALL SELECT n + 1 FROM sold WHERE n < ${storedTickets - 1})
      SELECT n, printf('TRX-%06d', n) AS salesNum,
        strftime('%Y-%m-%dT%H:%M:%fZ', 'now', (-864 * n) || ' seconds') AS at FROM sold;
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, createdAt, updatedAt, status)
      SELECT salesNum, salesNum, 'B001', at, at, 'paid' FROM sold;
    INSERT INTO tr_salesmenu (id, salesNum, menuName, qty) SELECT salesNum, salesNum, 'Kopi', 1 FROM sold;
    INSERT INTO tr_kitchenticket (id, ticketNo, salesNum, status, createdAt, updatedAt)
      SELECT 'kt-' || salesNum, salesNum, salesNum,
        CASE WHEN n < 10 THEN 'Baru' WHEN n < 20 THEN 'Diproses' ELSE 'Selesai' END, at, at FROM sold;
    COMMIT`);
  return database;
}

/**
 * Reads the tickets again and again, with the result of the last read, as the kitchen screen does
 * while it is open.
 */
async function readRepeatedly(database: Database): Promise<void> {
  connectTo(database);
  let { tickets } = await refreshKitchenTickets();
  for (let n = 0; n < 100; n += 1) tickets = (await refreshKitchenTickets(tickets)).tickets;
}

test("measures how much slower the kitchen's screen is with many stored tickets", async () => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  const small = await openFilledDatabase("small.db", MAX_LISTED_TICKETS);
  const large = await openFilledDatabase("large.db", 100_000);
  connectTo(large);
  const { tickets } = await refreshKitchenTickets();
  expect(tickets.map(({ no }) => no)).toEqual(
    Array.from({ length: MAX_LISTED_TICKETS }, (_, n) => `TRX-${String(n).padStart(6, "0")}`),
  );
  await reportTimeRatio(
    "the kitchen's read of its tickets with 100,000 stored ones, against 200",
    1.5,
    () => readRepeatedly(large),
    () => readRepeatedly(small),
  );
}, 120_000);
