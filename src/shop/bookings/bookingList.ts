import { KR_OP_RESV_CANCEL } from "../../backend/outbox/entries";
import { whenRestored } from "../../backend/outbox/outbox";
import { findWaiting } from "../../backend/outbox/waiting";
import { getJSON, updateJSON } from "../../base/store";
import { isPlanned } from "../tables/floorPlan";
import { type BookingRecord, wordForDay } from "./bookingRecord";
import { bookedTableNo } from "./bookingTables";
import { pullServerReservations, type ServerReservation } from "./merchantReservations";
import { mergeServerResvs } from "./mergeReservations";

/** The bookings of each branch, in the order in which they were made. */

const listKey = (branchId: string) => `tamboru.booking.list.${branchId || "unbound"}`;

/** What the merchant has told of each branch. It is stored with the next change of the list. */
const news = new Map<string, readonly ServerReservation[]>();

/** Rejects when something else than a list is stored: that is left alone. */
export async function loadBookings(branchId: string): Promise<BookingRecord[]> {
  return (await loadAll(branchId)).filter(({ unfinished }) => unfinished !== "leave");
}

/** Those whose tables an earlier run may not have got to. */
export async function listUnfinished(branchId: string): Promise<BookingRecord[]> {
  return (await loadAll(branchId)).filter(({ unfinished }) => unfinished);
}

const loadAll = async (branchId: string) =>
  withNews(branchId, await getJSON<unknown>(listKey(branchId), []));

/** Gives the list as it is then. Rejects, and has stored nothing, when the old one can't be read. */
export async function changeBookings(
  branchId: string,
  change: (bookings: readonly BookingRecord[]) => readonly BookingRecord[],
): Promise<readonly BookingRecord[]> {
  let told: readonly ServerReservation[] | undefined;
  const changed = await updateJSON<readonly BookingRecord[]>(listKey(branchId), [], (stored) => {
    told = news.get(branchId);
    return change(withNews(branchId, stored));
  });
  // Otherwise a booking that was deleted would come back from there.
  if (news.get(branchId) === told) news.delete(branchId);
  return changed;
}

/**
 * Asks the merchant for the reservations of this branch, and gives what he has said. Without an answer all stays as it
 * is.
 */
export async function pullBookings(
  branchId: string,
  limit = 100,
): Promise<readonly ServerReservation[] | null> {
  const [answer] = await Promise.all([pullServerReservations(limit), whenRestored()]);
  if (!answer.ok) return null;
  // The merchant hasn't heard yet that these guests aren't coming. A cancel that was refused brings them back.
  const cancelled = new Set(
    findWaiting(KR_OP_RESV_CANCEL)
      .filter(({ isRefused }) => !isRefused)
      .map(({ payload }) => payload.serverId),
  );
  news.set(
    branchId,
    answer.data.filter(({ id }) => !cancelled.has(id)),
  );
  return answer.data;
}

function withNews(branchId: string, stored: unknown): BookingRecord[] {
  if (!Array.isArray(stored)) throw new Error("The stored bookings are no list.");
  const now = new Date();
  const bookings = (stored as BookingRecord[]).map((booking) => {
    const { table, date, day } = booking;
    const number = bookedTableNo(table);
    return {
      ...booking,
      table: isPlanned(number) ? number : table,
      date: day ? wordForDay(day, now) : date,
    };
  });
  return mergeServerResvs(bookings, news.get(branchId) ?? [], now);
}
