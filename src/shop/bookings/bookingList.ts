/** Stores the bookings of each branch. New ones are added at the end. */

import { KR_OP_RESV_CANCEL } from "../../backend/outbox/entries";
import { whenRestored } from "../../backend/outbox/outbox";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { getJSON, updateJSON } from "../../base/store";
import { isBuiltInTable } from "../tables/floorPlan";
import { toBookedTableNo } from "../tables/tableNumbers";
import { type BookingRecord, TODAY, TOMORROW, toIsoDay } from "./bookingRecord";
import {
  mapResvStatusToLocal,
  pullServerReservations,
  type ServerReservation,
} from "./merchantReservations";
import { mergeServerResvs } from "./mergeReservations";

const listKey = (branchId: string) => `tamboru.booking.list.${branchId || "unbound"}`;

/**
 * The reservations last pulled from the backend, by branch id. They are only in memory until
 * `changeBookings` stores them.
 */
const pulledReservations = new Map<string, readonly ServerReservation[]>();

/**
 * The branch's bookings, without those that are being deleted. Rejects if the stored value isn't a
 * list.
 */
export async function loadBookings(branchId: string): Promise<BookingRecord[]> {
  return (await loadAllBookings(branchId)).filter(({ unfinished }) => unfinished !== "leave");
}

/** Bookings that aren't fully saved or deleted yet, for example because the app ended too early. */
export async function listUnfinishedBookings(branchId: string): Promise<BookingRecord[]> {
  return (await loadAllBookings(branchId)).filter(({ unfinished }) => unfinished);
}

const loadAllBookings = async (branchId: string) =>
  withPulledReservations(branchId, await getJSON<unknown>(listKey(branchId), []));

/**
 * Changes the stored bookings and returns the new list. Both the old and the new list include
 * bookings that are being deleted. Rejects if the stored list can't be read; it then stays as it
 * is.
 */
export async function changeBookings(
  branchId: string,
  change: (bookings: readonly BookingRecord[]) => readonly BookingRecord[],
): Promise<readonly BookingRecord[]> {
  let storedReservations: readonly ServerReservation[] | undefined;
  const changed = await updateJSON<readonly BookingRecord[]>(listKey(branchId), [], (stored) => {
    storedReservations = pulledReservations.get(branchId);
    return change(withPulledReservations(branchId, stored));
  });
  // The reservations are stored now. If `pulledReservations` kept them, a deleted booking would
  // come back.
  if (pulledReservations.get(branchId) === storedReservations) pulledReservations.delete(branchId);
  return changed;
}

/**
 * Pulls at most `limit` reservations of the branch from the backend and returns them. Those that
 * this device doesn't have yet are also added to its bookings, unless they were cancelled here or
 * in the backend. Returns null if the pull fails; the known bookings then stay as they are.
 */
export async function pullBookings(
  branchId: string,
  limit = 100,
): Promise<readonly ServerReservation[] | null> {
  const [answer] = await Promise.all([pullServerReservations(limit), whenRestored()]);
  if (!answer.ok) return null;
  // Leaves out reservations whose cancellation is still queued. If the backend has refused to
  // cancel a reservation, it is listed again.
  const cancelled = new Set(
    findUnsentItems(KR_OP_RESV_CANCEL)
      .filter(({ isRefused }) => !isRefused)
      .map(({ payload }) => payload.serverId),
  );
  pulledReservations.set(
    branchId,
    answer.data.filter(({ id }) => !cancelled.has(id)),
  );
  return answer.data;
}

function withPulledReservations(branchId: string, stored: unknown): BookingRecord[] {
  if (!Array.isArray(stored)) throw new Error("The stored bookings are no list.");
  const now = new Date();
  const dayLabels = new Map([TODAY, TOMORROW].map((label) => [toIsoDay(label, now), label]));
  const bookings = (stored as BookingRecord[]).map((booking) => {
    const { table, date, day } = booking;
    const number = toBookedTableNo(table);
    return {
      ...booking,
      table: isBuiltInTable(number) ? number : table,
      date: day ? (dayLabels.get(day) ?? day) : date,
    };
  });
  const reservations = pulledReservations.get(branchId) ?? [];
  const reservationsById = new Map(reservations.map((each) => [`srv-${each.id}`, each]));
  return mergeServerResvs(bookings, reservations, now).map((booking) =>
    markIfCancelled(booking, reservationsById.get(booking.id)),
  );
}

/**
 * Marks a booking that came from the backend if its reservation is cancelled there. `reservation`:
 * the one that became this booking, if it was just pulled. Bookings that were made on this device
 * have none. So they aren't marked, because the guests may have booked anew.
 */
function markIfCancelled(booking: BookingRecord, reservation?: ServerReservation): BookingRecord {
  if (!reservation) return booking;
  const { status, displayStatus } = reservation;
  const isCancelled = mapResvStatusToLocal(status, displayStatus) === null;
  return { ...booking, isCancelled: isCancelled ? (booking.isCancelled ?? true) : undefined };
}
