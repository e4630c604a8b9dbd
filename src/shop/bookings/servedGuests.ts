import { dayFromToday } from "../../base/time/days";
import { getBranchId } from "../../session/binding";
import { getSession } from "../../session/session";
import { listTables, type TableRow } from "../tables/tableRows";
import { judgeReserved } from "../tables/tableState";
import { isTaken, tableStateOf } from "../tables/tableStates";
import { loadBookings, pullBookings } from "./bookingList";
import { listScheduled } from "./bookings";
import { bookedTableNo } from "./bookingTables";
import { mapResvStatusToLocal, type ServerReservation } from "./merchantReservations";

/** He lists those of former days, too. */
const MOST_RESERVATIONS = 1000;

/** He says so, and nobody here has said anything else since. */
const isReservedThere = ({ status, statusThere, syncDate }: TableRow) =>
  syncDate !== null && tableStateOf(statusThere) === "dipesan" && !isTaken(tableStateOf(status));

/**
 * After the merchant's tables have been read. He never hears that guests with a reservation have left, and goes on
 * keeping their table for them. Where he keeps it for nobody else, it is free. That is judged anew each time, by what
 * he says of his reservations then: other guests may have reserved it meanwhile, for whom he has the same word.
 */
export async function freeServedTables(): Promise<void> {
  const tables = (await listTables()).filter(isReservedThere);
  if (tables.length === 0 || getSession()?.offline) return;
  const branchId = getBranchId();
  const served = new Set(
    (await loadBookings(branchId))
      .filter(({ status }) => status === "Selesai")
      .map(({ serverId }) => serverId),
  );
  const isAnyServed = [...served].some((id) => id !== undefined);
  const reservations = isAnyServed ? await pullBookings(branchId, MOST_RESERVATIONS) : [];
  // Somebody may expect the table of whom he hasn't said anything: then all stays as it was judged last.
  if (!reservations || reservations.length === MOST_RESERVATIONS) return;
  const bookings = await loadBookings(branchId);
  for (const table of tables) {
    const no = bookedTableNo(table.number);
    const expected = reservations.filter(
      (each) =>
        bookedTableNo(each.table) === no &&
        mapResvStatusToLocal(each.status, each.displayStatus) === "Terjadwal",
    );
    // Whoever never came stands on his list for good, too.
    const isOver = ({ id, date }: ServerReservation) =>
      served.has(id) || (date !== "" && date < dayFromToday(0));
    const isServed = expected.some(({ id }) => served.has(id)) && expected.every(isOver);
    await judgeReserved(table, isServed && listScheduled(bookings, no).length === 0);
  }
}
