import { noteFailure } from "../../base/failures";
import { getItem, setItem } from "../../base/store";
import { dayFromToday } from "../../base/time/days";
import { getBranchId } from "../../session/binding";
import { loadFloor } from "../orders/floor";
import { findTable, listTables, type TableRow } from "../tables/tableRows";
import { reserveFree, setTableState } from "../tables/tableState";
import { readSeated } from "../tables/tableTimers";
import { changeBookings, loadBookings } from "./bookingList";
import { type BookingRecord, dayOf, TODAY } from "./bookingRecord";
import { bookedTableNo } from "./bookingTables";
import { isDueAfter, isOver, isToday, minutesOf } from "./bookingTimes";

/** Which tables are kept, and for whom. */

/** For whom the table is kept. */
export const listKeeping = (bookings: readonly BookingRecord[], table: string) =>
  bookings.filter((each) => each.table === table && keepsTable(each));

/** Those of former days never came, or have left. */
export function keepsTable(booking: BookingRecord): boolean {
  const today = dayFromToday(0);
  const { status, day = status === "Terjadwal" ? today : "" } = booking;
  return !hasGone(booking) && day >= today;
}

/** They may be elsewhere by now, but nothing is kept for them. */
export const hasGone = ({ status, table, leftTable }: BookingRecord) =>
  status === "Selesai" || (status === "Datang" && leftTable === table);

/** Those of other days don't keep the table now. */
export const listKeepingToday = (bookings: readonly BookingRecord[], table: string) =>
  listKeeping(bookings, table).filter(isToday);

/** After guests have left the tables: reserves them again for today's next ones. */
export async function reserveAgain(tables: readonly TableRow[]): Promise<void> {
  const bookings = await noteLeft(tables);
  for (const table of tables) {
    const expected = listKeepingToday(bookings, bookedTableNo(table.number));
    // Whoever was expected by now may be the one who has just left.
    if (expected.some((booking) => isDueAfter(0, booking))) await reserveFree(table);
  }
}

/** The last day for which the tables were reserved. */
const RESERVED_DAY_KEY = "tamboru.booking.reservedDay";

/**
 * Others may have had a table since it was booked here for today. Once a day, since staff may free it after that. What guests
 * have reserved with the merchant is his to keep: they may have cancelled it.
 */
export async function reserveForToday(): Promise<void> {
  const today = dayFromToday(0);
  if ((await getItem(RESERVED_DAY_KEY)) === today) return;
  const bookings = await loadBookings(getBranchId());
  const isOwn = ({ serverId, toldPlace }: BookingRecord) => serverId === undefined || toldPlace;
  const expected = bookings.filter(
    // An old record without its day may be of any.
    (each) => each.day && isOwn(each) && (minutesOf(each.time) === null || isDueAfter(0, each)),
  );
  for (const table of await listTables()) {
    const isBooked = listKeepingToday(expected, bookedTableNo(table.number)).length > 0;
    if (isBooked) await reserveFree(table);
  }
  await setItem(RESERVED_DAY_KEY, today);
}

/**
 * Nobody can tell whose dishes they were: whoever had come to the table by then counts as served, but for `except`. A look at
 * a booking says that its guests have come. They haven't where those who leave before its time came an hour before it, or
 * earlier.
 */
export async function noteLeft(
  tables: readonly Pick<TableRow, "number">[],
  except?: string,
): Promise<readonly BookingRecord[]> {
  const numbers = tables.map(({ number }) => bookedTableNo(number));
  const branchId = getBranchId();
  const [bookings, seated] = await Promise.all([loadBookings(branchId), readSeated()]);
  const isServed = (booking: BookingRecord) =>
    booking.status === "Datang" &&
    !isDueAfter(Math.max(0, 60 - seated(booking.table)), booking) &&
    booking.id !== except &&
    numbers.includes(booking.table) &&
    !hasGone(booking);
  if (!bookings.some(isServed)) return bookings;
  return changeBookings(branchId, (all) =>
    all.map((each) => (isServed(each) ? { ...each, leftTable: each.table } : each)),
  );
}

/** When the next guests of the table come, and who; empty when it is kept for nobody. */
export function describeExpected(bookings: readonly BookingRecord[], table: string): string {
  const when = ({ date, day = dayOf(date), time }: BookingRecord) =>
    `${day} ${String(minutesOf(time) ?? 0).padStart(4, "0")}`;
  const kept = listKeeping(bookings, bookedTableNo(table)).sort((a, b) =>
    when(a) < when(b) ? -1 : 1,
  );
  const next = kept.find((each) => !isOver(each)) ?? kept.at(-1);
  if (!next) return "";
  const { name, date, time } = next;
  return date === TODAY ? `${time} · ${name}` : `${date} ${time} · ${name}`;
}

/** Whoever sits there stays. A free table is kept for nobody who came before, or it would be once these have gone. */
export async function reserveTable({ id, table: reference }: BookingRecord): Promise<void> {
  const table = findTable(await loadFloor(), reference);
  if (table?.state !== "kosong") return;
  await reserveFree(table);
  await noteLeft([table], id);
}

export async function releaseTable(reference: string): Promise<boolean> {
  const table = findTable(await loadFloor(), reference);
  if (table?.state !== "dipesan") return false;
  await setTableState(table, "kosong").catch(noteFailure("release a reserved table"));
  return true;
}
