import type { BookingRecord } from "./bookingRecord";
import type { ServerReservation } from "./merchantReservations";
import { mergeServerResvs } from "./mergeReservations";

const now = new Date(2026, 11, 22, 20);

const booking: BookingRecord = {
  id: "r1",
  name: "Budi",
  tamu: 4,
  table: "A-02",
  phone: "-",
  note: "-",
  date: "Hari ini",
  time: "19:00",
  status: "Terjadwal",
};
const reservation: ServerReservation = {
  id: 5,
  status: "CONFIRMED",
  displayStatus: "",
  partySize: 4,
  date: "2026-12-22",
  time: "19:00",
  table: "A2",
  name: "BUDI ",
  phone: "",
  note: "",
  email: "",
  orderId: null,
};

const merge = (bookings: BookingRecord[], ...reservations: Partial<ServerReservation>[]) =>
  mergeServerResvs(
    bookings,
    reservations.map((each) => ({ ...reservation, ...each })),
    now,
  );

test("a reservation is linked to one equal booking, which keeps its data", () => {
  const twin = { ...booking, id: "r2" };
  const merged = merge([booking, twin], {});
  expect(merged).toEqual([{ ...booking, serverId: 5 }, twin]);
  expect(merge(merged, { status: "COMPLETED", partySize: 9 })).toEqual(merged);
  expect(merge([booking], { status: "CANCELLED" })).toEqual([{ ...booking, serverId: 5 }]);
});

test.each([
  [{ time: "19:00:00" }, { id: "srv-5", time: "19:00", date: "Hari ini", table: "A2" }],
  [{ date: "2026-12-23" }, { date: "Besok", day: "2026-12-23" }],
  [
    { date: "2026-12-21", table: "" },
    { date: "2026-12-21", table: "-" },
  ],
  [
    { name: "Wati", partySize: 0 },
    { tamu: 2, phone: "-", note: "-", status: "Terjadwal" },
  ],
  [
    { name: "Wati", displayStatus: "Seated" },
    { status: "Datang", serverId: 5 },
  ],
])("a reservation with %j is added", (change, added) => {
  expect(merge([booking], change)).toEqual([booking, expect.objectContaining(added)]);
});

test("a reservation whose guests won't come isn't added", () => {
  expect(merge([], { status: "NO_SHOW" })).toEqual([]);
});
