import { setItem } from "../../src/base/store";
import { loadBookings, pullBookings } from "../../src/shop/bookings/bookingList";
import type { BookingRecord } from "../../src/shop/bookings/bookingRecord";
import * as backend from "../../src/shop/bookings/merchantReservations";
import { reportTimeRatio } from "./measure";

/** Ten bookings for each day of the last year. Every other one has a reservation in the backend. */
const bookings = Array.from({ length: 3650 }, (_, n): BookingRecord => {
  const day = new Date(Date.now() - Math.floor(n / 10) * 86_400_000).toISOString().slice(0, 10);
  const source = n % 2 === 0 ? { id: `srv-${n}`, serverId: n } : { id: `r${n}` };
  const guests = { name: `Guest ${n}`, tamu: 2, phone: "-", note: "-" };
  return {
    ...source,
    ...guests,
    table: `A${n % 40}`,
    date: day,
    day,
    time: "19:00",
    status: "Selesai",
  };
});

async function loadRepeatedly(branchId: string): Promise<void> {
  for (let n = 0; n < 10; n += 1) await loadBookings(branchId);
}

test("measures how much slower a year's bookings are read after a pull of reservations", async () => {
  const latest = bookings.slice(0, 200).filter(({ serverId }) => serverId !== undefined);
  const data = latest.map(({ serverId = 0, name, table, date, time }) => {
    const texts = { displayStatus: "", phone: "", note: "", email: "" };
    const place = { partySize: 2, date, time, table };
    return { id: serverId, status: "CONFIRMED", name, orderId: null, ...texts, ...place };
  });
  jest.spyOn(backend, "pullServerReservations").mockResolvedValue({ ok: true, data });
  for (const branchId of ["pulled", "stored"]) {
    await setItem(`tamboru.booking.list.${branchId}`, JSON.stringify(bookings));
  }
  await pullBookings("pulled");
  expect(await loadBookings("pulled")).toHaveLength(bookings.length);
  await reportTimeRatio(
    "reading a year's bookings after a pull of reservations, against before",
    1.5,
    () => loadRepeatedly("pulled"),
    () => loadRepeatedly("stored"),
  );
}, 120_000);
