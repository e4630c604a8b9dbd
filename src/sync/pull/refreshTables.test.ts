import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { exec, initDb, query, run } from "../../base/db/database";
import { removeItem } from "../../base/store";
import { getTerminal, setTerminal } from "../../session/binding";
import { isLoggedIn, saveSession } from "../../session/session";
import { createBooking, createQuickDraft } from "../../shop/bookings/bookings";
import { reserveForNextGuests } from "../../shop/bookings/keptTables";
import { mergeTables } from "../../shop/moves/tableActions";
import { loadFloor } from "../../shop/orders/floor";
import { listSavedBills } from "../../shop/orders/savedBills";
import { deleteSavedBill, storeBill } from "../../shop/orders/storeBill";
import { listTables } from "../../shop/tables/tableRows";
import { clearTable, occupyTable, waitForTableReports } from "../../shop/tables/tableState";
import { tableStateOf } from "../../shop/tables/tableStates";
import { changeTimers, readTimers, setGuestsLeftHandler } from "../../shop/tables/tableTimers";
import { pullMaster } from "./pullMaster";
import { refreshTables } from "./refreshTables";

const REAL_TIMERS = [
  "setTimeout",
  "clearTimeout",
  "setImmediate",
  "setInterval",
  "nextTick",
] as const;
const TRANSITION = "POST api/v1/terminals/{id}/tables/{tableId}/transition";

/** What `performance.now()` returns. It stands still, so that no pull counts as a slow one. */
let clockMs = 0;

let backend: DemoBackend;
beforeEach(async () => {
  // After an hour, no pause of the test before is left.
  clockMs += 3_600_000;
  jest.spyOn(performance, "now").mockImplementation(() => clockMs);
  backend = await connectTill();
  await initDb();
  await exec(`DELETE FROM ms_table; DELETE FROM tr_draftorder; DELETE FROM tr_saleshead;
    UPDATE tr_sync SET pullDateTime = ''`);
  await refreshTables();
});
afterEach(async () => {
  jest.useRealTimers();
  await backend.close();
});

const tableAt = (number: string) => {
  const table = backend.merchant.floor.tables.find(({ tableNumber }) => tableNumber === number);
  if (!table) throw new Error(`The merchant has no table ${number}.`);
  return table;
};

async function readStoredStates(...numbers: string[]) {
  const rows = await query<{ tableNo: string; status: string }>(
    "SELECT tableNo, status FROM ms_table",
  );
  return numbers.map((number) =>
    tableStateOf(rows.find(({ tableNo }) => tableNo === number)?.status),
  );
}

test("after an outage, the device and the backend both have all changes of the tables", async () => {
  tableAt("B1").status = "OCCUPIED";
  await refreshTables();
  expect(await readStoredStates("A3", "B1", "B2")).toEqual(["kosong", "terisi", "kosong"]);

  const endFailure = backend.answerAlways("*", { status: 503 });
  await occupyTable("A3");
  await clearTable("B1");
  tableAt("B2").status = "OCCUPIED";
  await refreshTables();
  expect(tableAt("A3").status).toBe("AVAILABLE");
  endFailure();

  await refreshTables();
  expect([tableAt("A3").status, tableAt("B1").status]).toEqual(["OCCUPIED", "AVAILABLE"]);
  expect(await readStoredStates("A3", "B1", "B2")).toEqual(["terisi", "kosong", "terisi"]);
  expect((await readTimers()).map(({ id }) => id).sort()).toEqual(["A3", "B2"]);

  // The backend has this table state now, so another device may change it.
  tableAt("A3").status = "AVAILABLE";
  await refreshTables();
  expect(await readStoredStates("A3")).toEqual(["kosong"]);
});

test("an old answer doesn't mark a table as occupied whose guests have just left", async () => {
  await occupyTable("A3");
  await waitForTableReports();
  await refreshTables();
  const { id: tableId, tableNumber: tableNo } = tableAt("A3");
  const body = [{ tableId, tableNo, status: "OCCUPIED" }];
  const oldAnswer = backend.holdNext("GET main/get-table", { body });
  const refreshed = refreshTables();
  await oldAnswer.arrived;
  await new Promise<void>((resolve) => void clearTable("A3", resolve));
  oldAnswer.send();
  await refreshed;
  expect(await readStoredStates("A3")).toEqual(["kosong"]);
  await refreshTables();
  tableAt("A3").status = "OCCUPIED";
  await refreshTables();
  expect(await readStoredStates("A3")).toEqual(["terisi"]);
});

test.each([
  ["kosong", null, "occupied", "kosong"],
  ["gabung", null, "free", "gabung"],
  ["dipesan", null, "AVAILABLE", "dipesan"],
  ["dipesan", null, " Occupied ", " Occupied "],
  ["dipesan", "posted", "free", "free"],
  ["terisi", "posted", "free", "free"],
])(
  "a table that is %s here (`syncDate` %j) and %j in the backend is stored as %s",
  async (status, syncDate, backendStatus, expected) => {
    await run("UPDATE ms_table SET status = ?, syncDate = ? WHERE id = '3'", [status, syncDate]);
    // The backend accepts no table states, so that only the rule for pulled states decides.
    backend.answerAlways(TRANSITION, { status: 503 });
    const row = { tableId: 3, tableNo: "A-03", capacity: 6, status: backendStatus };
    backend.answerNext("GET main/get-table", { body: [row] });
    await refreshTables();
    expect(await query("SELECT tableNo, capacity, status FROM ms_table WHERE id = '3'")).toEqual([
      { tableNo: "A-03", capacity: 6, status: expected },
    ]);
  },
);

const items = [{ id: "m1", name: "Kopi", basePrice: 20_000, qty: 1 }];
const saveOrder = (salesNum: string, table: string) =>
  storeBill({ title: table, mode: "DINE IN", items, salesNum, table });

/** Deletes the saved orders at these tables, as if their guests had paid or left. */
async function endOrders(...tables: string[]): Promise<void> {
  for (const bill of await listSavedBills()) {
    if (tables.includes(bill.table ?? "")) await deleteSavedBill(bill);
  }
  await refreshTables();
}

test("a table with an order of this device stays occupied if another device frees it", async () => {
  await saveOrder("N1", "A3");
  await refreshTables();
  await changeTimers((timers) => timers.map((timer) => ({ ...timer, elapsed: 30 })));
  // Two partly paid sales. The one without `updatedAt` was made on another device, and may have
  // been paid there.
  await exec(`INSERT INTO tr_saleshead (salesNum, tableNo, grandTotal, updatedAt) VALUES
    ('N2', 'B1', 9, NULL), ('N3', 'B2', 9, '2026-08-01T10:00:00.000Z')`);
  tableAt("A3").status = "AVAILABLE";
  await refreshTables();
  expect(await readStoredStates("A3", "B1", "B2")).toEqual(["terisi", "kosong", "terisi"]);
  expect((await readTimers())[0]).toMatchObject({ id: "A3", elapsed: expect.closeTo(30, 0) });
  expect(tableAt("A3").status).toBe("OCCUPIED");

  await endOrders("A3");
  expect([...(await readStoredStates("A3")), tableAt("A3").status]).toEqual([
    "kosong",
    "AVAILABLE",
  ]);
});

test("a table is free once guests have paid their order at another till", async () => {
  const pullSale = async (status: string, pull: () => Promise<unknown>) => {
    const body = [{ salesNum: "N1", tableNo: "A3", grandTotal: 9, status }];
    backend.answerNext("GET main/get-sales", { body });
    await pull();
    return (await loadFloor()).find(({ no }) => no === "A3");
  };
  const unpaid = { state: "terisi", orders: [{ salesNum: "N1" }] };
  expect(await pullSale("open", () => pullMaster(["sales"]))).toMatchObject(unpaid);
  // While the guests are there, the sales aren't pulled with the tables.
  tableAt("A3").status = "OCCUPIED";
  backend.requests.length = 0;
  await refreshTables();
  expect(backend.requests.map(({ path }) => path)).not.toContain("main/get-sales");
  tableAt("A3").status = "AVAILABLE";
  expect(await pullSale("paid", refreshTables)).toMatchObject({ state: "kosong", orders: [] });
});

test("if the backend calls a table free whose order is unpaid, slow pulls of the sales aren't repeated with each refresh", async () => {
  const countPulls = () => backend.requests.filter(({ path }) => path === "main/get-sales").length;
  const body = [{ salesNum: "N1", tableNo: "A3", grandTotal: 9, status: "open" }];
  backend.answerAlways("GET main/get-sales", { body });
  await pullMaster(["sales"]);
  // Each pull of the sales takes ten seconds.
  jest.spyOn(performance, "now").mockImplementation(() => clockMs + 10_000 * countPulls());
  for (const [pulls, pauseMs] of [
    [2, 0],
    [2, 0],
    [2, 15_000],
    [3, 60_000],
    [3, 0],
  ] as const) {
    clockMs += pauseMs;
    await refreshTables();
    expect(countPulls()).toBe(pulls);
  }
  expect((await loadFloor()).find(({ no }) => no === "A3")).toMatchObject({
    state: "terisi",
    orders: [{ salesNum: "N1" }],
  });
});

test.each([
  ["got lost", { drop: "after" }],
  ["is an error of a proxy", { status: 502, isBooked: true }],
  ["never came", { drop: "before" }],
] as const)(
  "a table is free after its last order was paid, although an answer %s",
  async (_, answer) => {
    // These guests haven't ordered yet, or have ordered at another till.
    tableAt("B1").status = "OCCUPIED";
    await refreshTables();
    const endFailure = backend.answerAlways(TRANSITION, answer);
    await saveOrder("N1", "A3");
    await refreshTables();
    await saveOrder("N2", "B2");
    await endOrders("A3");
    endFailure();
    await refreshTables();
    await refreshTables();
    expect(["A3", "B1", "B2"].map((number) => tableAt(number).status)).toEqual([
      "AVAILABLE",
      "OCCUPIED",
      "OCCUPIED",
    ]);
    expect(await readStoredStates("A3", "B1", "B2")).toEqual(["kosong", "terisi", "terisi"]);
  },
);

const book = (table: string, time: string, date = "Hari ini") =>
  createBooking("B001", { ...createQuickDraft({ table, time, name: "Budi", guests: "" }), date });

test.each([
  ["all requests arrive", undefined],
  ["an answer gets lost", { drop: "after" }],
  ["the backend is down", { status: 503 }],
] as const)(
  "a table is reserved again if earlier guests leave before the booking, and %s",
  async (_, answer) => {
    setGuestsLeftHandler(reserveForNextGuests);
    // 17:00 in the branch's time zone.
    jest.useFakeTimers({ now: Date.parse("2026-12-22T10:00:00Z"), doNotFake: [...REAL_TIMERS] });
    await removeItem("tamboru.booking.list.B001");
    await Promise.all([book("A3", "20:00"), book("B2", "12:00"), book("B3", "20:00", "Besok")]);
    const endFailure = answer && backend.answerAlways(TRANSITION, answer);
    for (const table of ["A3", "B2", "B3"]) await saveOrder(table, table);
    // Guests of another till.
    await book("B1", "20:00");
    tableAt("B1").status = "OCCUPIED";
    await refreshTables();
    expect(await readStoredStates("A3", "B1")).toEqual(["terisi", "terisi"]);
    await endOrders("A3", "B2", "B3");
    tableAt("B1").status = "AVAILABLE";
    await refreshTables();
    const seen = ["dipesan", "kosong", "kosong", "dipesan"];
    expect(await readStoredStates("A3", "B2", "B3", "B1")).toEqual(seen);
    endFailure?.();
    await refreshTables();
    await refreshTables();
    expect(await readStoredStates("A3", "B2", "B3", "B1")).toEqual(seen);
    expect(tableAt("A3").status).toBe("AVAILABLE");
    // Another device seats guests there. Later, this one frees the table by hand.
    tableAt("A3").status = "OCCUPIED";
    await refreshTables();
    expect(await readStoredStates("A3")).toEqual(["terisi"]);
    await clearTable("A3");
    expect(await readStoredStates("A3")).toEqual(["dipesan"]);
    await clearTable("A3");
    await refreshTables();
    expect(await readStoredStates("A3")).toEqual(["kosong"]);
  },
);

test("the backend has merged tables as occupied, and as free once the guests have left", async () => {
  const readBackendStates = () => ["A3", "B2"].map((number) => tableAt(number).status);
  const endFailure = backend.answerAlways("*", { status: 503 });
  await saveOrder("N1", "A3");
  await saveOrder("N2", "B2");
  const [source, target] = (await listTables()).filter(({ number }) => /A3|B2/.test(number));
  if (source && target) await mergeTables({ ...source, total: 0 }, target);
  endFailure();
  await refreshTables();
  expect(readBackendStates()).toEqual(["OCCUPIED", "OCCUPIED"]);

  // Another device had an order at one of them, which was paid.
  tableAt("A3").status = "AVAILABLE";
  await refreshTables();
  expect([...(await readStoredStates("A3", "B2")), ...readBackendStates()]).toEqual([
    ...["gabung", "gabung"],
    ...["OCCUPIED", "OCCUPIED"],
  ]);
  await endOrders("B2");
  expect([...(await readStoredStates("A3", "B2")), ...readBackendStates()]).toEqual([
    ...["kosong", "kosong"],
    ...["AVAILABLE", "AVAILABLE"],
  ]);
});

test("a table that the backend refuses to free is occupied again, and isn't reported a second time", async () => {
  tableAt("B1").status = "OCCUPIED";
  await refreshTables();
  backend.answerAlways(TRANSITION, { status: 409, body: { error: "TABLE_IN_USE" } });
  await clearTable("B1");
  await refreshTables();
  await refreshTables();
  expect(await readStoredStates("B1")).toEqual(["terisi"]);
  // The backend also refuses the state of a table at which guests sit. The table stays occupied
  // here all the same.
  await saveOrder("N1", "A3");
  await refreshTables();
  await refreshTables();
  expect(await readStoredStates("A3")).toEqual(["terisi"]);
  expect(backend.requests.filter(({ path }) => path.endsWith("/transition"))).toHaveLength(2);
});

test("a table stays reserved although the backend, where it is free, refuses to free it", async () => {
  await removeItem("tamboru.booking.list.B001");
  const endFailure = backend.answerAlways(TRANSITION, { status: 503 });
  await saveOrder("N1", "B2");
  await endOrders("B2");
  await book("B2", "20:00");
  await waitForTableReports();
  endFailure();
  backend.answerAlways(TRANSITION, { status: 409, body: { error: "INVALID_TRANSITION" } });
  await refreshTables();
  await refreshTables();
  expect(await readStoredStates("B2")).toEqual(["dipesan"]);
});

test("if a table changes while its state is being sent, the last state is sent last", async () => {
  await run("UPDATE ms_table SET status = 'terisi', syncDate = NULL WHERE id = '3'");
  const answer = backend.holdNext(TRANSITION);
  const refreshed = refreshTables();
  await answer.arrived;
  await clearTable("A3");
  answer.send();
  await refreshed;
  await refreshTables();
  expect(tableAt("A3").status).toBe("AVAILABLE");
  expect(await readStoredStates("A3")).toEqual(["kosong"]);
});

test("a user who has signed in offline stays signed in", async () => {
  saveSession({ userId: "7", username: "bima", loginAt: "", offline: true });
  await run("UPDATE ms_table SET status = 'terisi', syncDate = NULL WHERE id = '3'");
  await refreshTables();
  expect(isLoggedIn()).toBe(true);
});

test("after a move to another branch, the former tables are deleted and their states aren't sent", async () => {
  await run("INSERT INTO ms_table (id, tableNo) VALUES ('t-1700', 'Bar')");
  await run("UPDATE ms_table SET status = 'terisi', syncDate = NULL WHERE id = '3'");
  setTerminal({ ...getTerminal(), branchId: "B002" });
  const endFailure = backend.answerAlways("*", { status: 503 });
  await refreshTables();
  expect(await readStoredStates("A3")).toEqual(["terisi"]);
  endFailure();
  backend.answerNext("GET main/get-table", { body: [] });
  await refreshTables();
  expect(await query("SELECT tableNo FROM ms_table")).toEqual([{ tableNo: "Bar" }]);
  expect(tableAt("A3").status).toBe("AVAILABLE");
});
