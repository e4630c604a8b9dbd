/*
 * Resets the database to a fixed set of shop rows, and reads its rows back so that a test can
 * compare them. Both exported functions get their table names from the database itself, so a new
 * table is emptied and read without a change here.
 */
import { keepOnlyItems, whenRestored } from "../../src/backend/outbox/outbox";
import { exec, initDb, query } from "../../src/base/db/database";
import { setItem } from "../../src/base/store";
import { setTerminal } from "../../src/session/binding";

/**
 * Binds the device to a small shop without any sales. Replaces the clock and the timers with Jest's
 * fake ones; the date is 22 December 2026.
 */
export async function openShop(): Promise<void> {
  // From here on, a faked timer fires only when the test moves the clock. Callbacks of `nextTick`
  // still run by themselves.
  jest.useFakeTimers({ now: Date.parse("2026-12-22T03:00:00Z"), doNotFake: ["nextTick"] });
  await setItem("tamboru.device.id", "3fa2000000000000");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  // Both have to finish before the queue and the tables are emptied.
  await Promise.all([initDb(), whenRestored()]);
  keepOnlyItems([]);
  const tables = await listTables();
  // One transaction replaces the old rows. The new ones include edge cases: two open shifts in
  // B001 and one in B002, and a `qty` of 2, 0 and NULL.
  await exec(`BEGIN;
    ${tables.map((table) => `DELETE FROM ${table};`).join("")}
    INSERT INTO tr_shiftlog (id, branchId, clockIn, status) VALUES
      ('shift-0', 'B001', '2026-12-21T01:00:00Z', 'open'),
      ('shift-1', 'B001', '2026-12-22T01:00:00Z', 'open'),
      ('shift-2', 'B002', '2026-12-22T02:00:00Z', 'open');
    INSERT INTO ms_menu (id, menuName, price, stationId) VALUES ('m1', 'Kopi', 15000, 'st-bar');
    INSERT INTO ms_branchmenu (branchId, menuId, stationId, qty, syncDate) VALUES
      ('B001', 'm1', ' ', 2, 'known'),
      ('B001', 'at-0', NULL, 0, 'known'),
      ('B001', 'at-null', NULL, NULL, 'known');
    INSERT INTO ms_member (id, depositBalance, syncDate) VALUES
      ('M1', 50000, 'known'), ('M222222', 20000, 'known'), ('MC42', 100000, 'known');
    INSERT INTO ms_voucher (id, voucherCode, amount, quota, status, syncDate) VALUES
      ('1', 'ONCE', 5000, 1, 'available', 'known'), ('2', 'TEN', 5000, 10, 'available', 'known');
    COMMIT`);
}

/** Returns all rows of the database by table, except the counter for sales numbers. */
export async function contentOf(): Promise<Record<string, unknown[]>> {
  const content: Record<string, unknown[]> = {};
  for (const table of await listTables()) {
    // An empty table stays in the result, as an empty array.
    if (table !== "tr_sales_seq") content[table] = await query(`SELECT * FROM ${table}`);
  }
  return content;
}

/**
 * The filter on `type` leaves out indexes and views.
 */
async function listTables(): Promise<string[]> {
  const tables = await query<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table'",
  );
  return tables.map(({ name }) => name);
}
