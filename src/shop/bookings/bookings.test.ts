import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { waitUntil } from "../../../tests/unit/stoppedTime";
import { setCachedMerchantType } from "../../backend/merchant/cachedMerchant";
import { keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { exec, initDb } from "../../base/db/database";
import { getJSON, removeItem, setJSON } from "../../base/store";
import { pushAll } from "../../sync/push/push";
import { toBookedTableNo } from "../tables/tableNumbers";
import { listTables } from "../tables/tableRows";
import { changeBookings, loadBookings, pullBookings } from "./bookingList";
import type { BookingRecord } from "./bookingRecord";
import {
  advanceBooking,
  type BookingDraft,
  checkDraft,
  createBooking,
  createQuickDraft,
  deleteBooking,
  findConflictingBooking,
  updateBooking,
} from "./bookings";
import { loadBookingTables, smallestFit } from "./bookingTables";
import { describeNextBooking } from "./keptTables";

const CANCEL = "PUT api/merchant/reservations/{id}/cancel";
const KEY = "tamboru.booking.list.B001";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectTill();
  await initDb();
  await removeItem(KEY);
  await changeBookings("B001", () => []);
  await exec(`DELETE FROM ms_table; INSERT INTO ms_table (id, tableNo, capacity, status) VALUES
    ('7', 'A-01', 2, 'kosong'), ('2', 'A2', 4, 'OCCUPIED'), ('5', 'A5', 6, 'RESERVED')`);
});
afterEach(async () => {
  jest.useRealTimers();
  await backend.close();
});

const budi: BookingDraft = {
  name: " Budi ",
  phone: "",
  guests: "",
  table: "A1",
  date: "Hari ini",
  time: "19:00",
  note: "",
};
const list = () => loadBookings("B001");
const loadFirst = async () => (await list())[0] as BookingRecord;
const loadTableStates = async () => (await listTables()).map(({ status }) => status);
const listSentTransitions = () =>
  backend.requests.filter(({ path }) => path.includes("/transition")).map(({ body }) => body);
const listQueuedOps = () => listOutbox().map(({ payload }) => payload.op);
const waitForBackend = () => new Promise((resolve) => setTimeout(resolve, 150));

test("a booking for tomorrow is shown as one for today on the next day", async () => {
  jest.useFakeTimers({ now: new Date(2026, 11, 22, 20), doNotFake: ["setTimeout", "nextTick"] });
  await createBooking("B001", { ...budi, date: "Besok" });
  expect(await loadFirst()).toMatchObject({ name: "Budi", tamu: 2, phone: "-", date: "Besok" });
  jest.setSystemTime(new Date(2026, 11, 23, 9));
  expect((await loadFirst()).date).toBe("Hari ini");
  // If it is saved again with the same date, it stays on its day.
  const { id, date, day } = await loadFirst();
  await updateBooking("B001", id, { ...budi, date, day, guests: "4" });
  jest.setSystemTime(new Date(2026, 11, 24, 9));
  expect(await loadFirst()).toMatchObject({ tamu: 4, date: "2026-12-23", status: "Terjadwal" });
  await setJSON(KEY, [{ ...(await loadFirst()), day: undefined, date: "Besok" }]);
  expect((await loadFirst()).date).toBe("Besok");
});

test("only a free table is reserved, and only a reserved one is released", async () => {
  await createBooking("B001", budi);
  await createBooking("B001", { ...budi, table: "A2" });
  expect(await loadTableStates()).toEqual(["dipesan", "OCCUPIED", "RESERVED"]);
  const [atFree, atTaken] = (await list()) as [BookingRecord, BookingRecord];
  await deleteBooking("B001", atTaken, fail);
  await waitForBackend();
  expect(listSentTransitions()).toEqual([]);
  await deleteBooking("B001", atFree, fail);
  await waitUntil(() => listSentTransitions().length > 0);
  expect(await loadTableStates()).toEqual(["kosong", "OCCUPIED", "RESERVED"]);
  expect(listSentTransitions()).toEqual([expect.objectContaining({ status: "AVAILABLE" })]);
  expect(await list()).toEqual([]);
});

test.each(["1-1", "VIP (Smoking)", "T5 (Patio)"])(
  "a booking for table %s reserves no other one",
  async (table) => {
    await exec(`DELETE FROM ms_table; INSERT INTO ms_table (id, tableNo, status) VALUES
      ('10', '1-1', 'kosong'), ('11', '2-1', 'kosong'), ('12', 'VIP (AC)', 'kosong'),
      ('13', 'VIP (Smoking)', 'kosong'), ('14', 'T5 (Patio)', 'kosong')`);
    await createBooking(
      "B001",
      createQuickDraft({ table, name: "Wati", time: "21:00", guests: "" }),
    );
    const reserved = (await listTables()).filter(({ status }) => status === "dipesan");
    expect(reserved.map(({ number }) => number)).toEqual([table]);
    // The booking stays at its table if the merchant adds similar ones.
    await exec(
      `INSERT INTO ms_table (id, tableNo) VALUES ('20', '11'), ('21', 'VIP'), ('22', 'T5')`,
    );
    await listTables();
    expect(describeNextBooking(await list(), table)).toMatch(/Wati/);
  },
);

test("if a booking gets another table, that one is reserved and the former one is free", async () => {
  await createBooking("B001", budi);
  await exec("UPDATE ms_table SET status = 'kosong' WHERE id = '2'");
  const { id } = await loadFirst();
  await updateBooking("B001", id, { ...budi, table: "A2" });
  expect(await loadTableStates()).toEqual(["kosong", "dipesan", "RESERVED"]);
  await waitUntil(() => listSentTransitions().length > 0);
  expect(listSentTransitions()).toEqual([expect.objectContaining({ status: "AVAILABLE" })]);
  // That also works for guests who have arrived but haven't ordered yet.
  await advanceBooking("B001", await loadFirst());
  await updateBooking("B001", id, budi);
  expect(await loadTableStates()).toEqual(["dipesan", "kosong", "RESERVED"]);
});

test("a table stays reserved for the next booking, and for guests who have arrived", async () => {
  await createBooking("B001", budi);
  const quick = createQuickDraft({ table: "A-01", name: "Wati", time: "21:00", guests: "" });
  await createBooking("B001", quick);
  expect((await list())[1]).toMatchObject({ table: "A1", tamu: 2, date: "Hari ini" });
  await deleteBooking("B001", await loadFirst(), fail);
  expect((await loadTableStates())[0]).toBe("dipesan");
  const wati = await loadFirst();
  await advanceBooking("B001", wati);
  // A double tap.
  await advanceBooking("B001", wati);
  expect((await loadFirst()).status).toBe("Datang");
  await deleteBooking("B001", await loadFirst(), fail);
  expect((await loadTableStates())[0]).toBe("dipesan");
});

test.each([
  [{ time: "19.45" }, true],
  [{ time: "7.45 pm" }, true],
  [{ time: "7 malam" }, true],
  [{ time: "7:30 am" }, false],
  [{ time: "20:00" }, false],
  [{ date: "Besok" }, false],
  [{ table: "A2" }, false],
])("a second booking with %j conflicts with the first: %s", async (change, clashes) => {
  await createBooking("B001", budi);
  expect(Boolean(await findConflictingBooking("B001", { ...budi, name: "Wati", ...change }))).toBe(
    clashes,
  );
  const own = await loadFirst();
  expect(await findConflictingBooking("B001", budi, own.id)).toBeUndefined();
});

test("bookings without a table don't conflict with each other", async () => {
  const withoutTable = { ...budi, table: "-" };
  await createBooking("B001", withoutTable);
  expect(await findConflictingBooking("B001", { ...withoutTable, name: "Wati" })).toBeUndefined();
});

test("a salon without tables can have several bookings at the same time", async () => {
  await createBooking("B001", budi);
  await exec("DELETE FROM ms_table");
  const wati = { ...budi, name: "Wati" };
  expect(await findConflictingBooking("B001", wati)).toBeDefined();
  setCachedMerchantType("SERVICE");
  expect(await findConflictingBooking("B001", wati)).toBeUndefined();
  setCachedMerchantType("RESTAURANT");
});

test("a reserved table shows the name and time of its next booking", async () => {
  jest.useFakeTimers({ now: new Date(2026, 11, 22, 12), doNotFake: ["setTimeout", "nextTick"] });
  for (const [name, date, time] of [
    ["Wati", "Besok", "9:00"],
    ["Budi", "Hari ini", "19:00"],
    ["Sari", "Hari ini", "18.30"],
  ] as const) {
    await createBooking("B001", { ...budi, name, date, time });
  }
  expect(describeNextBooking(await list(), "A-01")).toBe("18.30 · Sari");
  expect(describeNextBooking(await list(), "A2")).toBe("");
  // Late guests are expected for an hour. Then the next booking is shown.
  for (const [clock, next] of [
    ["18:45", "18.30 · Sari"],
    ["19:35", "19:00 · Budi"],
    ["20:30", "Besok 9:00 · Wati"],
  ] as const) {
    jest.setSystemTime(Date.parse(`2026-12-22T${clock}+07:00`));
    expect(describeNextBooking(await list(), "A1")).toBe(next);
  }
  jest.setSystemTime(new Date(2026, 11, 23, 8));
  expect(describeNextBooking(await list(), "A1")).toBe("9:00 · Wati");
});

test("a reservation from the backend is stored with the next change, and its cancellation is sent", async () => {
  await pullBookings("B001");
  expect((await list()).map(({ id }) => id)).toEqual(["srv-301", "srv-302", "srv-304"]);
  expect(await getJSON(KEY)).toEqual([]);
  const rizky = await loadFirst();
  await deleteBooking("B001", rizky, fail);
  await waitForBackend();
  expect(backend.merchant.reservations[0]?.status).toBe("CANCELLED");
  expect((await list()).map(({ id }) => id)).toEqual(["srv-302", "srv-304"]);
  expect((await loadTableStates())[2]).toBe("kosong");
});

test("a booking comes back if the backend refuses to cancel it, and a cancellation without an answer is queued", async () => {
  await pullBookings("B001");
  const rizky = await loadFirst();
  backend.answerNext(CANCEL, { status: 409, body: { success: false, message: "sudah duduk" } });
  const refusal = await new Promise((resolve) => void deleteBooking("B001", rizky, resolve));
  expect(refusal).toContain("sudah duduk");
  expect((await loadTableStates())[2]).toBe("RESERVED");
  expect((await list()).map(({ id }) => id)).toEqual(["srv-302", "srv-304", "srv-301"]);
  expect(listQueuedOps()).not.toContain("booking-server-cancel");

  backend.answerNext(CANCEL, { status: 503 });
  await deleteBooking("B001", rizky, fail);
  await waitForBackend();
  expect(listQueuedOps()).toContain("booking-server-cancel");
  backend.answerNext(CANCEL, { status: 503 });
  await pushAll();
  // The backend still has the reservation, but its cancellation is queued.
  await pullBookings("B001");
  expect((await list()).map(({ id }) => id)).toEqual(["srv-302", "srv-304"]);
});

test("while the backend is slow to cancel a reservation, it stays hidden, and the next booking keeps the table", async () => {
  keepOnlyItems([]);
  await pullBookings("B001");
  const rizky = await loadFirst();
  const answer = backend.holdNext(CANCEL, { body: { success: true, data: {} } });
  await deleteBooking("B001", rizky, fail);
  // Staff open the floor plan and give the table to other guests.
  await pullBookings("B001");
  await createBooking("B001", { ...budi, table: rizky.table });
  expect((await list()).map(({ name }) => name)).not.toContain(rizky.name);
  answer.send();
  await waitForBackend();
  expect((await loadTableStates())[2]).toBe("RESERVED");
  expect(listQueuedOps()).not.toContain("booking-server-cancel");
});

test("a stored value that isn't a list is never replaced", async () => {
  await setJSON(KEY, { old: true });
  await expect(list()).rejects.toThrow();
  await expect(createBooking("B001", budi)).rejects.toThrow();
});

test.each([
  [{ name: " " }, "bok_warn_name"],
  [{ time: "" }, "bok_warn_time"],
  [{ time: "25:99" }, "bok_warn_time"],
  [{ time: "24:00" }, "bok_warn_time"],
  [{ time: "setelah makan siang" }, null],
  [{ guests: "3" }, "bok_warn_capacity"],
  [{ guests: "0" }, null],
  [{ table: "Z9", guests: "99" }, null],
  [{ table: "A8", guests: "8" }, null],
])("checking a booking with %j returns the message %j", async (change, warning) => {
  await exec("INSERT INTO ms_table (id, tableNo, capacity) VALUES ('8', 'A8', NULL)");
  const tables = await loadBookingTables();
  expect(checkDraft("B001", { ...budi, ...change }, tables)).toBe(warning);
  expect(checkDraft("", { ...budi, ...change }, tables)).toBe("terminal_unbound_hint");
});

test("the smallest table with enough seats is found", async () => {
  await exec("DELETE FROM ms_table");
  const tables = await loadBookingTables();
  const found = [0, Number.NaN, 2.4, 3, 5, 9].map((guests) => smallestFit(tables, guests)?.no);
  expect(found).toEqual(["A1", "A1", "A1", "A3", "B2", undefined]);
});

test.each([
  [" a-02 (4 kursi) ", "A2"],
  ["A3 (6 pax)", "A3"],
  ["VIP-1", "VIP1"],
  ["T-1A", "T1A"],
  ["A00", "A0"],
])("the table %j is booked as %s", (table, number) => {
  expect(toBookedTableNo(table)).toBe(number);
});

function fail(message: string): never {
  throw new Error(message);
}
