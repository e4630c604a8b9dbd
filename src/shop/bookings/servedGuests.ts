import { getBranchId } from "../../session/binding";
import { getSession } from "../../session/session";
import { listTables, type TableRow } from "../tables/tableRows";
import { judgeReserved } from "../tables/tableState";
import { isTaken, tableStateOf } from "../tables/tableStates";
import { loadBookings, pullBookings } from "./bookingList";
import { bookedTableNo } from "./bookingTables";
import { isToday } from "./bookingTimes";
import { hasGone, listKeeping, listKeepingToday, releaseTable } from "./keptTables";
import { mapResvStatusToLocal, type ServerReservation } from "./merchantReservations";

/** More he doesn't hand out at once, those of former days among them. */
const MOST_RESERVATIONS = 200;

/** He says so, and nobody here has said anything else since. */
const isReservedThere = ({ status, statusThere, syncDate }: TableRow) =>
  syncDate !== null && tableStateOf(statusThere) === "dipesan" && !isTaken(tableStateOf(status));

/** This device keeps it for somebody. */
const isReservedHere = (table: TableRow) =>
  tableStateOf(table.status) === "dipesan" && !isReservedThere(table);

/**
 * After the merchant's tables have been read. He never hears that guests with a reservation have left or were given
 * another table, and keeps one today for those of other days too. Where he keeps it for nobody else, it is free. That
 * is judged anew each time, by what he says of his reservations then: other guests may have reserved it meanwhile, for
 * whom he has the same word. What this device has reserved ends when it keeps the table for nobody any more.
 */
export async function freeServedTables(): Promise<void> {
  const all = await listTables();
  const [tables, own] = [all.filter(isReservedThere), all.filter(isReservedHere)];
  if (tables.length + own.length === 0 || getSession()?.offline) return;
  const branchId = getBranchId();
  const knowsAny = (await loadBookings(branchId)).some(({ serverId }) => serverId !== undefined);
  const reservations =
    knowsAny || own.length > 0 ? await pullBookings(branchId, MOST_RESERVATIONS) : [];
  // Without an answer all stays as it was judged last.
  if (!reservations) return;
  // Somebody may expect a table who isn't on his list: then his word holds.
  const isWhole = reservations.length < MOST_RESERVATIONS;
  const bookings = await loadBookings(branchId);
  for (const { number } of isWhole ? own : []) {
    if (listKeeping(bookings, bookedTableNo(number)).length === 0) await releaseTable(number);
  }
  for (const table of tables) {
    const no = bookedTableNo(table.number);
    const expected = reservations.filter(
      (each) =>
        bookedTableNo(each.table) === no &&
        mapResvStatusToLocal(each.status, each.displayStatus) === "Terjadwal",
    );
    const isKept = ({ id, date }: ServerReservation) => {
      const booking = bookings.find(({ serverId }) => serverId === id);
      if (booking && hasGone(booking)) return false;
      // He may have given them another place himself since.
      const { toldPlace } = booking ?? {};
      const isMovedHere = toldPlace?.table === no && toldPlace.day === date.trim();
      return booking && isMovedHere
        ? booking.table === no && isToday(booking)
        : isToday({ day: date });
    };
    const isFree = expected.length > 0 && !expected.some(isKept);
    await judgeReserved(table, isWhole && isFree && listKeepingToday(bookings, no).length === 0);
  }
}
