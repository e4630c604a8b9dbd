import { bareTableNo, toBookedTableNo } from "../tables/tableNumbers";
import { type BookingRecord, toDayLabel, toIsoDay } from "./bookingRecord";
import { mapResvStatusToLocal, type ServerReservation } from "./merchantReservations";

/**
 * Adds the backend's reservations to the bookings, except cancelled ones. If a booking has the same
 * name, time, table and day as a reservation, the reservation isn't added: the booking only gets
 * the reservation's id (`serverId`). A booking that already has a reservation's id isn't changed,
 * even if the reservation has changed.
 */
export function mergeServerResvs(
  bookings: readonly BookingRecord[],
  reservations: readonly ServerReservation[],
  now = new Date(),
): BookingRecord[] {
  const ids = new Set(bookings.map(({ id }) => id));
  // Each reservation is linked to one booking only. If two equal bookings had the same reservation,
  // deleting one of them would cancel the other too.
  const linkedIds = new Set(bookings.map(({ serverId }) => serverId));
  const candidates = reservations.map(({ id, name, time, table, date }) => ({
    id,
    key: keyOf(name, time, table, date),
  }));
  const days = new Set(reservations.map(({ date }) => date.trim()));

  const linked = bookings.map((booking) => {
    if (booking.serverId !== undefined) return booking;
    const { name, time, table, date, day = toIsoDay(date, now) } = booking;
    // Comparing the whole key is slow, and there may be years of past bookings.
    if (!days.has(day.trim())) return booking;
    const key = keyOf(name, time, table, day);
    const match = candidates.find((each) => each.key === key && !linkedIds.has(each.id));
    if (!match) return booking;
    linkedIds.add(match.id);
    return { ...booking, serverId: match.id };
  });
  const added = reservations
    .filter(({ id }) => !linkedIds.has(id) && !ids.has(`srv-${id}`))
    .flatMap((reservation) => toBooking(reservation, now) ?? []);
  return [...linked, ...added];
}

function keyOf(name: string, time: string, table: string, day: string): string {
  return [name.trim().toLowerCase(), time.trim(), bareTableNo(table), day.trim()].join("|");
}

function toBooking(reservation: ServerReservation, now: Date): BookingRecord | null {
  const { id, name, partySize, table, phone, note, time } = reservation;
  const status = mapResvStatusToLocal(reservation.status, reservation.displayStatus);
  if (!status) return null;
  const day = reservation.date.trim();
  return {
    id: `srv-${id}`,
    name,
    tamu: partySize > 0 ? partySize : 2,
    status,
    serverId: id,
    table: toBookedTableNo(table) || table || "-",
    phone: phone || "-",
    note: note || "-",
    date: toDayLabel(day, now),
    day,
    time: time.slice(0, 5),
  };
}
