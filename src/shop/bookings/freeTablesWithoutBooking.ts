import { getBranchId } from "../../session/binding";
import { getSession } from "../../session/session";
import { isSameTable, toBookedTableNo } from "../tables/tableNumbers";
import { listTables, type TableRow } from "../tables/tableRows";
import { setFreeDespiteReservation } from "../tables/tableState";
import { hasSeatedGuests, tableStateOf } from "../tables/tableStates";
import { loadBookings, pullBookings } from "./bookingList";
import { isForToday } from "./bookingTimes";
import {
  haveGuestsLeft,
  listActiveBookingsOfTable,
  listTodaysActiveBookingsOfTable,
  releaseTable,
} from "./keptTables";
import { mapResvStatusToLocal, type ServerReservation } from "./merchantReservations";

/** The most reservations that the backend returns in one answer. Those of past days count too. */
const MAX_RESERVATIONS = 200;

/**
 * Whether the table is reserved in the backend. False if this device has a newer state that the
 * backend doesn't know yet, or if guests sit there.
 */
const isReservedInBackend = ({ status, statusThere, syncDate }: TableRow) =>
  syncDate !== null &&
  tableStateOf(statusThere) === "dipesan" &&
  !hasSeatedGuests(tableStateOf(status));

/** Whether this device itself has reserved the table. */
const isReservedOnDevice = (table: TableRow) =>
  tableStateOf(table.status) === "dipesan" && !isReservedInBackend(table);

/**
 * Frees reserved tables that no booking needs any more. Does nothing if the backend can't be
 * reached. Call it after a pull of the tables. In the backend, a table may still be reserved
 * although its guests have left, have moved to another table or come on another day. On the booked
 * day, the table is reserved here again.
 */
export async function freeTablesWithoutBooking(): Promise<void> {
  const all = await listTables();
  const [tables, own] = [all.filter(isReservedInBackend), all.filter(isReservedOnDevice)];
  if (tables.length + own.length === 0 || getSession()?.offline) return;
  const branchId = getBranchId();
  const hasReservations = (await loadBookings(branchId)).some(
    ({ serverId }) => serverId !== undefined,
  );
  const reservations =
    hasReservations || own.length > 0 ? await pullBookings(branchId, MAX_RESERVATIONS) : [];
  // Without an answer from the backend, the tables stay as they are.
  if (!reservations) return;
  // A full list may lack some reservations. Then no table is freed, because it may be reserved for
  // one of those.
  const isComplete = reservations.length < MAX_RESERVATIONS;
  const bookings = await loadBookings(branchId);
  for (const { number } of isComplete ? own : []) {
    if (listActiveBookingsOfTable(bookings, number).length === 0) await releaseTable(number);
  }
  for (const table of tables) {
    const { number } = table;
    const expected = reservations.filter(
      (each) =>
        isSameTable(toBookedTableNo(each.table), number) &&
        mapResvStatusToLocal(each.status, each.displayStatus) === "Terjadwal",
    );
    const isTableKept = ({ id, date }: ServerReservation) => {
      const booking = bookings.find(({ serverId }) => serverId === id);
      if (booking && haveGuestsLeft(booking)) return false;
      // Staff may have changed the table or the day on this device. That counts only while the
      // backend still has the old ones (`toldPlace`). If it has others, the merchant has changed
      // the reservation there, and the backend is right.
      const { toldPlace } = booking ?? {};
      const isLocalEditValid =
        toldPlace && isSameTable(toldPlace.table, number) && toldPlace.day === date.trim();
      return booking && isLocalEditValid
        ? isSameTable(booking.table, number) && isForToday(booking)
        : isForToday({ day: date });
    };
    const isFree = expected.length > 0 && !expected.some(isTableKept);
    await setFreeDespiteReservation(
      table,
      isComplete && isFree && listTodaysActiveBookingsOfTable(bookings, number).length === 0,
    );
  }
}
