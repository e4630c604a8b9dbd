/** Tests a merchant who has both a table VIP-1 and a table C-01. */

import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { exec, initDb, withTransaction } from "../../base/db/database";
import { removeItem } from "../../base/store";
import { refreshTables } from "../../sync/pull/refreshTables";
import { createBooking, createQuickDraft } from "../bookings/bookings";
import { moveTable } from "../moves/moveTable";
import { mergeTables } from "../moves/tableActions";
import { loadFloor } from "../orders/floor";
import { storeBill } from "../orders/storeBill";
import { setTableNumbers } from "./tableNumbers";
import { waitForTableReports } from "./tableState";
import { changeTimers } from "./tableTimers";
import { listTimers } from "./timerList";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectTill();
  const { tables } = backend.merchant.floor;
  const [some, other, free] = tables;
  if (!some || !other || !free) throw new Error("The merchant has no tables.");
  tables.splice(0, tables.length, some, other, free);
  Object.assign(some, { tableNumber: "C-01" });
  Object.assign(other, { tableNumber: "VIP-1" });
  Object.assign(free, { tableNumber: "A3" });
  await initDb();
  await removeItem("tamboru.booking.list.B001");
  await exec(`DELETE FROM ms_table; DELETE FROM tr_draftorder; DELETE FROM tr_saleshead;
    UPDATE tr_sync SET pullDateTime = ''`);
  await refreshTables();
});
afterEach(() => backend.close());

const saveOrder = (salesNum: string, table: string, name: string) => {
  const items = [{ id: name, name, basePrice: 20_000, qty: 1 }];
  return storeBill({ title: table, mode: "DINE IN", items, salesNum, table });
};

/** Each table with its state on this device and in the backend: "VIP1 terisi OCCUPIED: Teh". */
async function describeFloor(): Promise<string[]> {
  await waitForTableReports();
  await refreshTables();
  return (await loadFloor()).map(({ id, no, state, orders }) => {
    const backendTable = backend.merchant.floor.tables.find((table) => String(table.id) === id);
    const dishes = orders.flatMap(({ bill }) => bill?.items.map(({ name }) => name) ?? []);
    return `${no} ${state} ${backendTable?.status}: ${dishes.join(", ")}`;
  });
}

test("an order at VIP1 leaves C1 free, on this device and in the backend", async () => {
  await saveOrder("N1", "VIP-1", "Teh");
  expect(await describeFloor()).toEqual([
    "A3 kosong AVAILABLE: ",
    "C1 kosong AVAILABLE: ",
    "VIP1 terisi OCCUPIED: Teh",
  ]);
});

test("after a restart, the timer of VIP1 is still shown at VIP1", async () => {
  await saveOrder("N1", "VIP-1", "Teh");
  await changeTimers((timers) => timers.map((timer) => ({ ...timer, elapsed: 30 })));
  const readTimes = async () => (await loadFloor()).map(({ no, seatedMin }) => [no, seatedMin]);
  const times = [
    ["A3", null],
    ["C1", null],
    ["VIP1", 30],
  ];
  expect(await readTimes()).toEqual(times);
  // As after a restart: the tables aren't listed yet, and the database is busy.
  const restart = () => {
    setTableNumbers([]);
    void withTransaction(() => new Promise((resolve) => setTimeout(resolve, 50)));
  };
  restart();
  expect(await readTimes()).toEqual(times);
  restart();
  expect(await listTimers()).toMatchObject([{ id: "VIP1" }]);
});

test("when guests of VIP1 move, the order of C1 stays at its table", async () => {
  await saveOrder("N1", "VIP-1", "Teh");
  await saveOrder("N2", "C1", "Kopi");
  await moveTable("VIP1", "A3");
  expect(await describeFloor()).toEqual([
    "A3 terisi OCCUPIED: Teh",
    "C1 terisi OCCUPIED: Kopi",
    "VIP1 kosong AVAILABLE: ",
  ]);
});

test("VIP1 and C1 can be merged, and keep both orders", async () => {
  await saveOrder("N1", "VIP-1", "Teh");
  await saveOrder("N2", "c-01", "Kopi");
  const [, c1, vip1] = await loadFloor();
  if (!c1 || !vip1) throw new Error("A table is missing.");
  await mergeTables(vip1, c1);
  const [, merged] = await loadFloor();
  expect(merged?.orders.flatMap(({ bill }) => bill?.items.map(({ name }) => name))).toEqual([
    "Kopi",
    "Teh",
  ]);
});

test("a booking for VIP1 reserves only that table", async () => {
  const draft = createQuickDraft({ table: "VIP-1", name: "Budi", time: "23:59", guests: "2" });
  await createBooking("B001", draft);
  expect((await loadFloor()).map(({ no, state }) => `${no} ${state}`)).toEqual([
    "A3 kosong",
    "C1 kosong",
    "VIP1 dipesan",
  ]);
});
