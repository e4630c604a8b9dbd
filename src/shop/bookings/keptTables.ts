/**
 * Finds out which tables are kept for bookings, and reserves or releases them. A table is kept
 * until the booking's guests have left it, or until the booked day is over: at 4 a.m., because
 * guests may be due around midnight.
 */

import { logAndReturn } from "../../base/failures";
import { getItem, setItem } from "../../base/store";
import { dayFromToday, shopDayOf } from "../../base/time/days";
import { getBranchId } from "../../session/binding";
import { loadFloor } from "../orders/floor";
import { canonTableNo, isSameTable } from "../tables/tableNumbers";
import { findTable, listTables, type TableRow } from "../tables/tableRows";
import { reserveIfFree, setTableState } from "../tables/tableState";
import { loadSeatedMinutes } from "../tables/tableTimers";
import { changeBookings, loadBookings } from "./bookingList";
import { type BookingRecord, TODAY, toIsoDay } from "./bookingRecord";
import {
  beginsLaterThan,
  guessWhoLeft,
  isForToday,
  isLongPast,
  minutesSinceMidnight,
} from "./bookingTimes";

/**
 * The bookings for this table whose guests are still expected or haven't left yet, including those
 * for later days.
 */
export function listActiveBookingsOfTable(bookings: readonly BookingRecord[], table: string) {
  const today = shopDayOf(Date.now());
  return bookings.filter((each) => isSameTable(each.table, table) && keepsTable(each, today));
}

/**
 * Whether the booking's table is kept for its guests. It no longer is once they have cancelled or
 * left, or when the booked day is over.
 */
export function keepsTable(booking: BookingRecord, today = shopDayOf(Date.now())): boolean {
  const { status, day = status === "Terjadwal" ? today : "" } = booking;
  return day >= today && !haveGuestsCancelled(booking) && !haveGuestsLeft(booking);
}

/** Whether the guests have cancelled in the backend, and haven't come nevertheless. */
export const haveGuestsCancelled = ({ status, isCancelled }: BookingRecord) =>
  status === "Terjadwal" && isCancelled === true;

/**
 * Whether the booking's guests have left the booked table. They may have moved to another one. It may
 * also be others who have left it, while the booked guests are late or wait for the table. So this is
 * false until half an hour after the booked time, unless the guests are marked as arrived. If those
 * who left had come too early for the booking, it is false until an hour after the booked time.
 */
export function haveGuestsLeft(booking: BookingRecord): boolean {
  const { status, table, leftTable, leftBy } = booking;
  if (status === "Selesai") return true;
  if (leftTable === undefined || !isSameTable(leftTable, table)) return false;
  if (leftBy === "others") return isLongPast(booking);
  return status === "Datang" || !beginsLaterThan(-30, booking);
}

/** Today's bookings for this table whose guests are still expected or haven't left yet. */
export const listTodaysActiveBookingsOfTable = (
  bookings: readonly BookingRecord[],
  table: string,
) => listActiveBookingsOfTable(bookings, table).filter(isForToday);

/**
 * Records in the bookings that their guests have left these tables. Then reserves the tables that
 * other guests have booked for today. Call it when guests have left the tables.
 */
export async function reserveForNextGuests(tables: readonly TableRow[]): Promise<void> {
  const bookings = await markGuestsLeft(tables);
  for (const table of tables) {
    const expected = listTodaysActiveBookingsOfTable(bookings, table.number);
    // A booking for "after lunch" doesn't count. It may be that of the guests who have just left.
    const hasClockTime = ({ time }: BookingRecord) => minutesSinceMidnight(time) !== null;
    if (expected.some(hasClockTime)) await reserveIfFree(table);
  }
}

/** The storage key for the day on which `reserveTodaysTables` last reserved tables. */
const RESERVED_DAY_KEY = "tamboru.booking.reservedDay";

/**
 * Reserves the tables that are booked for later today. It does so only once a day: if staff free a
 * table afterwards, it stays free. Bookings that have a reservation in the backend are skipped,
 * unless staff have edited them on this device. The backend reserves their tables itself, and the
 * guests may have cancelled.
 */
export async function reserveTodaysTables(): Promise<void> {
  const today = dayFromToday(0);
  if ((await getItem(RESERVED_DAY_KEY)) === today) return;
  const bookings = await loadBookings(getBranchId());
  const isOwnOrEdited = ({ serverId, toldPlace }: BookingRecord) =>
    serverId === undefined || toldPlace;
  const expected = bookings.filter(
    // Bookings of older app versions have no `day`, so they may be for another day.
    (each) =>
      each.day?.startsWith(today) &&
      isOwnOrEdited(each) &&
      (minutesSinceMidnight(each.time) === null || beginsLaterThan(0, each)),
  );
  for (const table of await listTables()) {
    const isBooked = listTodaysActiveBookingsOfTable(expected, table.number).length > 0;
    if (isBooked) await reserveIfFree(table);
  }
  await setItem(RESERVED_DAY_KEY, today);
}

/**
 * Records in the bookings that their guests have left these tables (`leftTable`). Returns all
 * bookings. Only bookings that match `canChange` are changed.
 */
export async function markGuestsLeft(
  tables: readonly Pick<TableRow, "number">[],
  canChange: (booking: BookingRecord) => boolean = () => true,
): Promise<readonly BookingRecord[]> {
  const numbers = tables.map(({ number }) => canonTableNo(number));
  const branchId = getBranchId();
  const [bookings, seated] = await Promise.all([loadBookings(branchId), loadSeatedMinutes()]);
  // The times are compared last: that is slow, and there may be years of past bookings.
  const whoLeft = (booking: BookingRecord) =>
    canChange(booking) && numbers.includes(canonTableNo(booking.table)) && keepsTable(booking)
      ? guessWhoLeft(booking, seated(booking.table))
      : null;
  if (!bookings.some(whoLeft)) return bookings;
  return changeBookings(branchId, (all) =>
    all.map((each) => {
      const leftBy = whoLeft(each);
      return leftBy ? { ...each, leftTable: each.table, leftBy } : each;
    }),
  );
}

/**
 * The time and name of the table's next booking: "19:00 · Ani". Begins with the date if that isn't
 * today. If all bookings are at least an hour late, returns the last one. Empty if the table isn't
 * kept for any booking.
 */
export function describeNextBooking(bookings: readonly BookingRecord[], table: string): string {
  const sortKey = ({ date, day = toIsoDay(date), time }: BookingRecord) =>
    `${day} ${String(minutesSinceMidnight(time) ?? 0).padStart(4, "0")}`;
  const bookingsOfTable = listActiveBookingsOfTable(bookings, table).sort((a, b) =>
    sortKey(a) < sortKey(b) ? -1 : 1,
  );
  const next = bookingsOfTable.find((each) => !isLongPast(each)) ?? bookingsOfTable.at(-1);
  if (!next) return "";
  const { name, date, time } = next;
  return date === TODAY ? `${time} · ${name}` : `${date} ${time} · ${name}`;
}

/**
 * Reserves the booking's table if it is free. Guests of other bookings who have arrived are marked as
 * having left. Otherwise the table would still be kept for them.
 */
export async function reserveTable({ id, table: reference }: BookingRecord): Promise<void> {
  const table = findTable(await loadFloor(), reference);
  if (table?.state !== "kosong") return;
  await reserveIfFree(table);
  await markGuestsLeft([table], (each) => each.id !== id && each.status === "Datang");
}

/** Frees the table if it is reserved. Returns whether it was reserved. */
export async function releaseTable(reference: string): Promise<boolean> {
  const table = findTable(await loadFloor(), reference);
  if (table?.state !== "dipesan") return false;
  await setTableState(table, "kosong").catch(logAndReturn("release a reserved table"));
  return true;
}
