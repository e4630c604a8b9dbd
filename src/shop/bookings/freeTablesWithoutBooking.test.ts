import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { exec, initDb, queryFirst } from "../../base/db/database";
import { dayFromToday } from "../../base/time/days";
import { setCachedTimezone } from "../../base/time/zone";
import { refreshTables } from "../../sync/pull/refreshTables";
import { freeEmptyTable } from "../moves/tableActions";
import { freeTablesWithoutOrders } from "../orders/tableUse";
import { clearTable, occupyTable } from "../tables/tableState";
import { tableStateOf } from "../tables/tableStates";
import { setGuestsLeftHandler } from "../tables/tableTimers";
import { changeBookings, loadBookings, pullBookings } from "./bookingList";
import {
  advanceBooking,
  createBooking,
  createQuickDraft,
  deleteBooking,
  findConflictingBooking,
  updateBooking,
} from "./bookings";
import { freeTablesWithoutBooking } from "./freeTablesWithoutBooking";
import { describeNextBooking, reserveForNextGuests, reserveTodaysTables } from "./keptTables";

// The backend's answers have the real date. The tests set another one.
jest.mock("../../backend/api/backendClock", () => ({
  ...jest.requireActual("../../backend/api/backendClock"),
  getBackendTime: () => Date.now(),
}));

let backend: DemoBackend;
beforeEach(async () => {
  setCachedTimezone("Asia/Jakarta");
  // It is the same day for the device and the branch.
  const now = Date.parse("2026-12-22T11:30:00Z");
  jest.useFakeTimers({
    now,
    doNotFake: ["setTimeout", "clearTimeout", "setImmediate", "nextTick"],
  });
  backend = await connectTill();
  await initDb();
  await exec("DELETE FROM ms_table; UPDATE tr_sync SET pullDateTime = ''");
  await changeBookings("B001", () => []);
});
afterEach(async () => {
  jest.useRealTimers();
  await backend.close();
});

const RESERVED = "reserved";
const FREE = "kosong";

async function refreshState(tableNo = "A5"): Promise<string | undefined> {
  await refreshTables();
  await freeTablesWithoutBooking();
  const sql = "SELECT status FROM ms_table WHERE tableNo = ?";
  return (await queryFirst<{ status: string }>(sql, [tableNo]))?.status;
}

/** Changes Rizky's booking, which comes from the backend, to its next status. */
async function advanceRizky(): Promise<void> {
  const rizky = (await loadBookings("B001")).find(({ serverId }) => serverId === 301);
  if (rizky) await advanceBooking("B001", rizky);
}

test("a table is free after its guests have left, and reserved for the next ones", async () => {
  await pullBookings("B001");
  await advanceRizky();
  expect(await refreshState()).toBe(RESERVED);
  await advanceRizky();
  expect(await refreshState()).toBe(FREE);
  expect(await refreshState()).toBe(FREE);

  const { reservations } = backend.merchant;
  const [rizky] = reservations;
  if (!rizky) throw new Error("Nobody has reserved.");
  // The backend's state of the table is still "reserved".
  reservations.push({ ...rizky, id: 399, reservationTime: "21:00" });
  expect(await refreshState()).toBe(RESERVED);
  reservations.pop();
  for (const days of [-1, 1]) {
    reservations.push({ ...rizky, id: 398 + days, reservationDate: dayFromToday(days) });
    expect(await refreshState()).toBe(FREE);
  }

  const missing = Array.from({ length: 200 }, (_, n) => ({
    ...rizky,
    id: 400 + n,
    tableNumber: "B1",
  }));
  reservations.push(...missing);
  expect(await refreshState()).toBe(RESERVED);
  reservations.splice(-missing.length);
  expect(await refreshState()).toBe(FREE);

  const end = backend.answerAlways("GET api/merchant/reservations", { status: 503 });
  expect(await refreshState()).toBe(FREE);
  end();
  expect(await refreshState()).toBe(FREE);
});

test("if other guests have had a booked table, it is reserved again when the booked day begins", async () => {
  backend.merchant.reservations.length = 0;
  await refreshState();
  const tuti = createQuickDraft({ name: "Tuti", time: "19:00", guests: "2", table: "A5" });
  await createBooking("B001", { ...tuti, date: "Besok" });
  await occupyTable("A5");
  await clearTable("A5");
  await reserveTodaysTables();
  expect(tableStateOf(await refreshState())).toBe(FREE);
  jest.setSystemTime(Date.parse("2026-12-23T02:00:00Z"));
  await reserveTodaysTables();
  expect(await refreshState()).toBe("dipesan");
  // Staff free the table by hand, for example because the guest has called.
  await clearTable("A5");
  await reserveTodaysTables();
  expect(tableStateOf(await refreshState())).toBe(FREE);
});

test("a table stays reserved after midnight for guests who are due around then", async () => {
  setCachedTimezone("UTC");
  jest.setSystemTime(Date.parse("2026-12-31T22:00:00Z"));
  const [rizky] = backend.merchant.reservations;
  if (rizky) Object.assign(rizky, { reservationDate: "2026-12-31", reservationTime: "23:45" });
  await refreshState();
  const ani = { name: "Ani", guests: "2", time: "23:30", table: "B3" };
  await createBooking("B001", createQuickDraft({ ...ani, name: "Budi", time: "19:00" }));
  await createBooking("B001", createQuickDraft(ani));
  await createBooking("B001", createQuickDraft({ ...ani, time: "00:30", table: "B2" }));
  const listStates = async () => {
    const states = [await refreshState("B3"), await refreshState("B2"), await refreshState("A5")];
    return states.map((state) => tableStateOf(state));
  };
  expect(await listStates()).toEqual(["dipesan", "dipesan", "dipesan"]);
  jest.setSystemTime(Date.parse("2027-01-01T00:03:00Z"));
  expect(await listStates()).toEqual(["dipesan", "dipesan", "dipesan"]);
  expect(describeNextBooking(await loadBookings("B001"), "B3")).toBe("2026-12-31 23:30 · Ani");
  jest.setSystemTime(Date.parse("2027-01-01T04:00:00Z"));
  expect(await listStates()).toEqual([FREE, FREE, FREE]);
});

test("a table that is only reserved for another day is free today", async () => {
  const [rizky] = backend.merchant.reservations;
  if (rizky) rizky.reservationDate = dayFromToday(1);
  await pullBookings("B001");
  expect(await refreshState()).toBe(FREE);
});

test.each([{ tableNumber: "A4" }, { reservationDate: "2026-12-23" }])(
  "a table is kept for guests whom the merchant has moved there from %j",
  async (former) => {
    const [rizky] = backend.merchant.reservations;
    if (!rizky) throw new Error("Nobody has reserved.");
    const now = { ...rizky, reservationDate: dayFromToday(0) };
    Object.assign(rizky, former);
    await pullBookings("B001");
    // Stores the reservation on this device.
    await changeBookings("B001", (bookings) => bookings);
    Object.assign(rizky, now);
    expect(await refreshState()).toBe(RESERVED);
  },
);

test("a table is free if staff have given its guests another one", async () => {
  await pullBookings("B001");
  expect(await refreshState()).toBe(RESERVED);
  const rizky = (await loadBookings("B001")).find(({ serverId }) => serverId === 301);
  if (!rizky) throw new Error("Nobody has reserved.");
  const draft = { ...rizky, guests: "4" };
  await updateBooking("B001", rizky.id, { ...draft, table: "A4" });
  // The backend sends the table as reserved again, as with every full pull.
  await exec("UPDATE tr_sync SET pullDateTime = ''");
  expect([await refreshState(), await refreshState()]).toEqual([FREE, FREE]);
  await updateBooking("B001", rizky.id, draft);
  await exec("UPDATE tr_sync SET pullDateTime = ''");
  expect(await refreshState()).toBe(RESERVED);
});

test.each([false, true])(
  "a table that this device has reserved is free once its guests have cancelled (booking stored: %j)",
  async (isStored) => {
    const { reservations } = backend.merchant;
    await refreshState();
    await exec(`UPDATE ms_table SET status = 'dipesan', statusThere = 'AVAILABLE', syncDate = NULL
    WHERE tableNo = 'A5'`);
    expect(await refreshState()).toBe("dipesan");
    // Stores the reservation on this device.
    if (isStored) await changeBookings("B001", (bookings) => bookings);
    const end = backend.answerAlways("GET api/merchant/reservations", { status: 503 });
    for (const each of reservations) each.status = "CANCELLED";
    expect(await refreshState()).toBe("dipesan");
    end();
    expect(await refreshState()).toBe(FREE);
  },
);

test("a table is free today if its guests have cancelled and others have booked it for tomorrow", async () => {
  const { reservations } = backend.merchant;
  const [rizky] = reservations;
  if (!rizky) throw new Error("Nobody has reserved.");
  await pullBookings("B001");
  // Stores the reservation on this device.
  await changeBookings("B001", (bookings) => bookings);
  reservations.push({ ...rizky, id: 399, reservationDate: dayFromToday(1) });
  expect(await refreshState()).toBe(RESERVED);
  rizky.status = "CANCELLED";
  expect(await refreshState()).toBe(FREE);
});

test("a cancelled booking keeps its table only if staff have edited it since", async () => {
  const [rizky] = backend.merchant.reservations;
  if (!rizky) throw new Error("Nobody has reserved.");
  const stateOf = async () => tableStateOf(await refreshState("A4"));
  const edit = async (guests: string) => {
    const booking = (await loadBookings("B001")).find(({ serverId }) => serverId === rizky.id);
    if (booking) await updateBooking("B001", booking.id, { ...booking, guests, table: "A4" });
  };
  await refreshState();
  await pullBookings("B001");
  await edit("4");
  expect(await stateOf()).toBe("dipesan");
  rizky.status = "CANCELLED";
  expect(await stateOf()).toBe(FREE);
  const draft = createQuickDraft({
    name: "Wati",
    time: rizky.reservationTime,
    guests: "2",
    table: "A4",
  });
  expect(await findConflictingBooking("B001", draft)).toBeUndefined();
  // The guests have called and will come after all.
  await edit("5");
  expect([await stateOf(), await stateOf()]).toEqual(["dipesan", "dipesan"]);
});

test("guests who have come keep their table if their reservation is cancelled afterwards", async () => {
  const [rizky] = backend.merchant.reservations;
  if (!rizky) throw new Error("Nobody has reserved.");
  await refreshState();
  await pullBookings("B001");
  await advanceRizky();
  await exec("UPDATE ms_table SET status = 'dipesan', syncDate = NULL WHERE tableNo = 'A5'");
  rizky.status = "CANCELLED";
  expect([await refreshState(), await refreshState()]).toEqual(["dipesan", "dipesan"]);
});

const findBookingAt = async (table: string, name = "") => {
  const booking = (await loadBookings("B001")).find(
    (each) => each.table === table && each.name.includes(name),
  );
  if (!booking) throw new Error("Nobody has booked.");
  return booking;
};

const ENDS: [string, (table: string) => unknown][] = [
  [
    "they have ordered and left",
    async (table) => {
      await occupyTable(table);
      await clearTable(table);
    },
  ],
  ["staff free the table", (number) => freeEmptyTable({ id: "", number }, () => {})],
  [
    "their booking is marked as finished",
    async (table) => advanceBooking("B001", await findBookingAt(table)),
  ],
  [
    "staff delete the booking",
    async (table) => deleteBooking("B001", await findBookingAt(table), () => {}),
  ],
  ["the next day", () => jest.setSystemTime(Date.now() + 86_400_000)],
];

test.each(
  ENDS.flatMap(([end, bringAbout]) => [
    { end, bringAbout, by: "this device", table: "A4" },
    { end, bringAbout, by: "the merchant", table: "A5" },
  ]),
)("a table that $by has reserved is kept for guests who have arrived, until $end", async (stay) => {
  const { bringAbout, table, by } = stay;
  const state = async () => tableStateOf(await refreshState(table));
  setGuestsLeftHandler(reserveForNextGuests);
  await state();
  const sari = { name: "Sari", phone: "", guests: "", date: "Hari ini", time: "12:00", note: "" };
  if (by === "this device") await createBooking("B001", { ...sari, table });
  else await pullBookings("B001");
  await advanceBooking("B001", await findBookingAt(table));
  expect([await state(), await state()]).toEqual(["dipesan", "dipesan"]);
  await bringAbout(table);
  await state();
  expect([await state(), await state()]).toEqual([FREE, FREE]);
});

test.each([
  ["after lunch", "05:00", "05:40"],
  ["half an hour before", "10:00", "11:30"],
])(
  "an evening booking that was opened too early keeps its table when other guests leave %s",
  async (_, came, left) => {
    jest.setSystemTime(Date.parse(`2026-12-22T${came}:00Z`));
    setGuestsLeftHandler(reserveForNextGuests);
    await refreshState();
    await pullBookings("B001");
    const wati = { name: "Wati", phone: "", guests: "", date: "Besok", time: "09:00", note: "" };
    await createBooking("B001", { ...wati, table: "A5" });
    await occupyTable("A5");
    await advanceRizky();
    await advanceBooking("B001", await findBookingAt("A5", "Wati"));
    jest.setSystemTime(Date.parse(`2026-12-22T${left}:00Z`));
    await clearTable("A5");
    expect(tableStateOf(await refreshState())).toBe("dipesan");
    expect(await findBookingAt("A5", "Wati")).not.toHaveProperty("leftTable");
  },
);

test.each([
  ["free", "its guests", "18:50", "19:40", FREE],
  ["free", "its guests, who came late", "19:45", "21:00", FREE],
  ["reserved", "guests who came long before", "18:00", "19:40", "dipesan"],
  ["reserved", "others, while its guests are late", "18:45", "19:20", "dipesan"],
])(
  "a table whose booking nobody has opened is %s after %s have left",
  async (_state, _who, came, left, state) => {
    setGuestsLeftHandler(reserveForNextGuests);
    await refreshState();
    await pullBookings("B001");
    jest.setSystemTime(Date.parse(`2026-12-22T${came}:00+07:00`));
    await occupyTable("A5");
    jest.setSystemTime(Date.parse(`2026-12-22T${left}:00+07:00`));
    await clearTable("A5");
    // The merchant still has the table as reserved.
    expect([await refreshState(), await refreshState()].map(tableStateOf)).toEqual([state, state]);
    const rizky = await findBookingAt("A5");
    await updateBooking("B001", rizky.id, { ...rizky, guests: "4" });
    expect(tableStateOf(await refreshState())).toBe(state);
    await updateBooking("B001", rizky.id, { ...rizky, guests: "4", time: "22:00" });
    expect(tableStateOf(await refreshState())).toBe("dipesan");
  },
);

/** One table is booked on this device, the other one in the backend, both for 19:00. */
const BOOKED_TABLES = ["A4", "A5"];

async function bookTables(): Promise<void> {
  setGuestsLeftHandler(reserveForNextGuests);
  await refreshState();
  const wati = createQuickDraft({ name: "Wati", time: "19:00", guests: "2", table: "A4" });
  await createBooking("B001", wati);
  await pullBookings("B001");
}

/** Sets the clock, and then does something with each of the booked tables. */
async function doAt<T>(time: string, step: (table: string) => Promise<T>): Promise<T[]> {
  jest.setSystemTime(Date.parse(`2026-12-22T${time}:00+07:00`));
  const results: T[] = [];
  for (const table of BOOKED_TABLES) results.push(await step(table));
  return results;
}

const readState = async (table: string) => tableStateOf(await refreshState(table));
const payAtOnce = (table: string) => freeTablesWithoutOrders([table]);
const editGuestCount = async (table: string) => {
  const booking = await findBookingAt(table);
  await updateBooking("B001", booking.id, { ...booking, guests: "3" });
};

test.each([
  ["leave after twenty minutes", "18:55", occupyTable, "19:15", clearTable],
  ["pay at once, and staff then edit the booking", "18:50", payAtOnce, "18:55", editGuestCount],
] as const)(
  "if booked guests whom nobody has marked as arrived %s, their table is free half an hour after the booked time",
  async (_what, firstTime, firstStep, secondTime, secondStep) => {
    await bookTables();
    await doAt(firstTime, (table) => firstStep(table));
    await doAt(secondTime, (table) => secondStep(table));
    expect(await doAt("19:29", readState)).toEqual(["dipesan", "dipesan"]);
    expect(await doAt("19:30", readState)).toEqual([FREE, FREE]);
  },
);

test("if guests come long before the booked time and leave after it, the table is kept for an hour", async () => {
  await bookTables();
  await doAt("18:25", (table) => occupyTable(table));
  await doAt("19:50", (table) => clearTable(table));
  expect(await doAt("19:59", readState)).toEqual(["dipesan", "dipesan"]);
  expect(await doAt("20:00", readState)).toEqual([FREE, FREE]);
});

test("guests who come late keep their table although others had a quick drink there", async () => {
  await bookTables();
  await doAt("18:45", (table) => occupyTable(table));
  await doAt("19:05", (table) => clearTable(table));
  await doAt("19:20", async (table) => advanceBooking("B001", await findBookingAt(table)));
  expect(await doAt("19:40", readState)).toEqual(["dipesan", "dipesan"]);
});

test.each([
  ["20:30", "are expected"],
  ["20:35", "are expected"],
  ["21:05", "are expected"],
  ["20:35", "wait at the bar"],
])(
  "if the first guests leave at %s, a table is reserved for those who booked it for 20:30 and %s",
  async (left, where) => {
    await bookTables();
    const tono = { name: "Tono", time: "20:30", guests: "2" };
    for (const table of BOOKED_TABLES)
      await createBooking("B001", createQuickDraft({ ...tono, table }));
    await doAt("19:00", (table) => occupyTable(table));
    if (where === "wait at the bar")
      await doAt("20:30", async (table) =>
        advanceBooking("B001", await findBookingAt(table, "Tono")),
      );
    await doAt(left, (table) => clearTable(table));
    expect(await doAt(left, readState)).toEqual(["dipesan", "dipesan"]);
    expect(describeNextBooking(await loadBookings("B001"), "A4")).toBe("20:30 · Tono");
  },
);

test("a new booking for a free table changes nothing for guests who are late", async () => {
  await bookTables();
  await exec("UPDATE ms_table SET status = 'kosong'");
  const tono = { name: "Tono", time: "21:00", guests: "2" };
  await doAt("18:40", (table) => createBooking("B001", createQuickDraft({ ...tono, table })));
  const describe = async (table: string) => describeNextBooking(await loadBookings("B001"), table);
  expect(await doAt("19:40", describe)).toEqual(["19:00 · Wati", "19:00 · Rizky Ramadhan"]);
});

test("a table stays reserved for a booking that only this device has", async () => {
  await pullBookings("B001");
  await refreshState();
  const wati = { name: "Wati", phone: "", guests: "", date: "Hari ini", time: "21:00", note: "" };
  await createBooking("B001", { ...wati, table: "A5" });
  await advanceRizky();
  await advanceRizky();
  expect(await refreshState()).toBe(RESERVED);
  const [booking] = (await loadBookings("B001")).filter(({ name }) => name === "Wati");
  if (booking) await deleteBooking("B001", booking, () => {});
  expect(await refreshState()).toBe(FREE);
});

test("a table is free again when its booking gets another one, whoever had booked it before", async () => {
  await refreshState();
  await pullBookings("B001");
  const stateOf = async () => tableStateOf(await refreshState("C3"));
  expect([(await findBookingAt("C3")).status, await stateOf()]).toEqual(["Datang", FREE]);
  const budi = { name: "Budi", phone: "", guests: "", date: "Hari ini", time: "19:00", note: "" };
  await createBooking("B001", { ...budi, table: "C3" });
  const booking = (await loadBookings("B001")).find(({ name }) => name === budi.name);
  expect(await stateOf()).toBe("dipesan");
  if (booking) await updateBooking("B001", booking.id, { ...budi, table: "C4" });
  expect([await stateOf(), tableStateOf(await refreshState("C4"))]).toEqual([FREE, "dipesan"]);
});
