/*
 * Checks that a till with unpaid orders at tables keeps those tables occupied at the backend, and
 * that a till without any sends nothing. Each test starts with a new backend, no stored orders and
 * a running refresh. The refresh is driven by a faked clock, while its requests run in real time.
 */
import type { DemoBackend } from "../../demo/backend";
import { connectTill } from "../../tests/unit/device";
import { exec, initDb } from "../base/db/database";
import * as network from "../platform/network";
import { listSavedBills } from "../shop/orders/savedBills";
import { deleteSavedBill, storeBill } from "../shop/orders/storeBill";
import { refreshTables } from "../sync/pull/refreshTables";
import { startTableRefresh } from "./tableRefresh";

let backend: DemoBackend;
let stopRefresh: () => void;
beforeEach(async () => {
  // These stay real, because requests to the backend need them to finish, and so do the waits in
  // `passIdleMinute` and in the loop below.
  jest.useFakeTimers({ doNotFake: ["setTimeout", "setImmediate", "nextTick", "queueMicrotask"] });
  backend = await connectTill();
  await initDb();
  await exec("DELETE FROM tr_draftorder; DELETE FROM tr_saleshead");
  await refreshTables();
  stopRefresh = startTableRefresh();
});
afterEach(() => {
  stopRefresh();
  jest.useRealTimers();
  return backend.close();
});

const tableAt = (number: string) => {
  const table = backend.merchant.floor.tables.find(({ tableNumber }) => tableNumber === number);
  if (!table) throw new Error(`The merchant has no table ${number}.`);
  return table;
};

/** Lets a minute pass in which nobody uses the till. Returns how many requests the backend got. */
async function passIdleMinute(): Promise<number> {
  const before = backend.requests.length;
  // Longer than the pause of 45 seconds, so at least one refresh falls due. The real 300 ms after
  // it give its requests time to arrive.
  jest.advanceTimersByTime(60_000);
  await new Promise((resolve) => setTimeout(resolve, 300));
  return backend.requests.length - before;
}

test("an idle till marks its guests' table as occupied again, as long as it has guests", async () => {
  expect(await passIdleMinute()).toBe(0);
  const items = [{ id: "m1", name: "Kopi", basePrice: 20_000, qty: 1 }];
  await storeBill({ title: "A3", mode: "DINE IN", items, salesNum: "N1", table: "A3" });
  await refreshTables();

  // Another till has freed the table after its guests had paid for a drink.
  tableAt("A3").status = "AVAILABLE";
  // A refresh that falls due without a network must send nothing and leave the table as it is.
  const online = jest.spyOn(network, "readNetworkState").mockResolvedValue({ isConnected: false });
  expect(await passIdleMinute()).toBe(0);
  online.mockRestore();
  jest.advanceTimersByTime(60_000);
  // Gives way to the requests on each round. If the table is never marked, the test ends by its
  // time limit.
  while (tableAt("A3").status !== "OCCUPIED") await new Promise(setImmediate);

  // Once the bills are gone, this till has no claim to the table, and the refresh frees it.
  for (const bill of await listSavedBills()) await deleteSavedBill(bill);
  await refreshTables();
  expect(tableAt("A3").status).toBe("AVAILABLE");
  // The guests who sit there now have ordered at another till.
  tableAt("A3").status = "OCCUPIED";
  // The table now belongs to another till's guests, so this till must neither ask about it nor
  // free it.
  expect(await passIdleMinute()).toBe(0);
});
