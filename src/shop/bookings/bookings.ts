import { getCachedMerchantType } from "../../backend/merchant/cachedMerchant";
import { lockForDirectSend } from "../../backend/outbox/directSends";
import { KR_OP_RESV_CANCEL } from "../../backend/outbox/entries";
import {
  enqueueSync,
  persistOutbox,
  removeOutboxItem,
  whenRestored,
} from "../../backend/outbox/outbox";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { initDb } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import type { TextKey } from "../../base/i18n/lookup";
import { uniqueTimestamp } from "../../base/ids";
import { readCount } from "../../base/reading";
import { isSameTable, toBookedTableNo } from "../tables/tableNumbers";
import { listTables } from "../tables/tableRows";
import { postTableState, queueTableOp } from "../tables/tableState";
import { updateTimers } from "../tables/tableTimers";
import { changeBookings, listUnfinishedBookings, loadBookings } from "./bookingList";
import { type BookingRecord, nextStatus, TODAY, toDayLabel, toIsoDay } from "./bookingRecord";
import type { BookingTable } from "./bookingTables";
import { isValidBookingTime, isWithinOneHour } from "./bookingTimes";
import {
  haveGuestsCancelled,
  haveGuestsLeft,
  keepsTable,
  listActiveBookingsOfTable,
  releaseTable,
  reserveTable,
  reserveTodaysTables,
} from "./keptTables";
import { cancelServerReservation } from "./merchantReservations";

/** A booking as staff have typed it. */
export type BookingDraft = Pick<BookingRecord, "name" | "phone" | "table" | "date" | "time"> & {
  guests: string;
  note: string;
  /**
   * The day of an existing booking, as YYYY-MM-DD. It is missing for a new booking, and after staff
   * have chosen another date.
   */
  day?: string;
};

const readGuestCount = (typed: string) => readCount(typed) || 2;

/**
 * Checks the booking form. Returns the message for the first mistake, such as a missing name; null
 * if there is none. Doesn't check whether the table is already booked: `findConflictingBooking`
 * does that.
 */
export function checkDraft(
  branchId: string,
  { name, time, table, guests }: BookingDraft,
  tables: readonly BookingTable[],
): TextKey | null {
  if (branchId === "") return "terminal_unbound_hint";
  if (name.trim() === "") return "bok_warn_name";
  if (!isValidBookingTime(time)) return "bok_warn_time";
  const seats = tables.find(({ no }) => no === table)?.kap || Infinity;
  return readGuestCount(guests) > seats ? "bok_warn_capacity" : null;
}

function toBookingFields(draft: BookingDraft) {
  const { name, phone, note, table, time, guests, day = toIsoDay(draft.date) } = draft;
  return {
    name: name.trim(),
    tamu: readGuestCount(guests),
    table,
    time: time.trim(),
    phone: phone.trim() || "-",
    note: note.trim() || "-",
    date: toDayLabel(day),
    day,
  };
}

export async function createBooking(branchId: string, draft: BookingDraft): Promise<void> {
  const fields = toBookingFields(draft);
  const { table, name, time, tamu, date } = fields;
  const booking: BookingRecord = { id: `r${uniqueTimestamp()}`, ...fields, status: "Terjadwal" };
  const stored = { ...booking, unfinished: "reserve" } as const;
  await changeBookings(branchId, (bookings) => [...bookings, stored]);
  queueTableOp("booking-create", { table, name, time, pax: tamu, date });
  await reserveAndReleaseTables(branchId, booking);
}

/**
 * Reserves the booking's table if it is free, and releases the table that was booked before.
 * Returns whether that earlier table was freed.
 */
async function reserveAndReleaseTables(branchId: string, booking: BookingRecord): Promise<boolean> {
  const { id, formerTable } = booking;
  if (keepsTable(booking)) await reserveTable(booking).catch(logAndReturn("reserve a table"));
  const isFree = formerTable !== undefined && (await releaseIfUnneeded(branchId, formerTable));
  await changeBookings(branchId, (bookings) =>
    bookings.map((each) =>
      each.id === id ? { ...each, unfinished: undefined, formerTable: undefined } : each,
    ),
  ).catch(logAndReturn("store that a table is reserved"));
  return isFree;
}

type QuickBooking = Record<"table" | "name" | "time" | "guests", string>;

/**
 * Turns the short form for one table into a draft of a booking for today. That form has no phone
 * number and no note.
 */
export function createQuickDraft({ table, ...typed }: QuickBooking): BookingDraft {
  return { ...typed, phone: "", note: "", date: TODAY, table: toBookedTableNo(table) };
}

/**
 * Finds another active booking for the same table, less than an hour earlier or later on the
 * same day. Returns undefined if there is none, and always for a booking without a table and for a
 * salon without tables. `id`: the booking that is being edited, which is skipped; empty for a new
 * booking.
 */
export async function findConflictingBooking(
  branchId: string,
  draft: BookingDraft,
  id = "",
): Promise<BookingRecord | undefined> {
  // A salon without tables can serve several guests at once.
  if (getCachedMerchantType() === "SERVICE" && (await listTables()).length === 0) return undefined;
  const { table, day, time } = toBookingFields(draft);
  if (isSameTable(table, "")) return undefined;
  const otherBookings = (await loadBookings(branchId)).filter(
    (each) =>
      each.id !== id &&
      each.status !== "Selesai" &&
      !haveGuestsCancelled(each) &&
      isSameTable(each.table, table),
  );
  return otherBookings.find(
    (each) => (each.day ?? toIsoDay(each.date)) === day && isWithinOneHour(each.time, time),
  );
}

/**
 * Saves an edited booking. If staff have chosen another table, reserves that table if it is free,
 * and releases the old one unless another booking needs it. The tables stay as they are if the
 * booking is finished or its day is over.
 */
export async function updateBooking(
  branchId: string,
  id: string,
  draft: BookingDraft,
): Promise<void> {
  const fields = toBookingFields(draft);
  const { table, name, time, tamu, date } = fields;
  const change = (booking: BookingRecord): BookingRecord => {
    const { serverId, day, toldPlace = { table: booking.table, day } } = booking;
    const changed = { ...booking, ...fields, ...(serverId !== undefined && { toldPlace }) };
    if (haveGuestsCancelled(booking)) changed.isCancelled = false;
    // A new time means that the guests are still to come. So it was others who have left the table.
    const hasNewTime = time !== booking.time || fields.day !== day;
    if (booking.status === "Terjadwal" && hasNewTime) changed.leftTable = undefined;
    if ((isSameTable(booking.table, table) && keepsTable(booking)) || !keepsTable(changed))
      return changed;
    return { ...changed, unfinished: "reserve", formerTable: booking.table };
  };
  const bookings = await changeBookings(branchId, (all) =>
    all.map((booking) => (booking.id === id ? change(booking) : booking)),
  );
  queueTableOp("booking-update", { id, table, name, time, pax: tamu, date });
  const moved = bookings.find((booking) => booking.id === id && booking.unfinished === "reserve");
  if (moved && (await reserveAndReleaseTables(branchId, moved))) {
    void postTableState(moved.formerTable ?? "", "kosong");
  }
}

/**
 * Gives the booking its next status, such as "Datang" after "Terjadwal". Does nothing if the status
 * has changed since the screen showed it, so that a double tap doesn't skip a status.
 */
export async function advanceBooking(
  branchId: string,
  { id, status }: Pick<BookingRecord, "id" | "status">,
): Promise<void> {
  const next = nextStatus(status);
  if (!next) return;
  const advance = (booking: BookingRecord): BookingRecord => ({
    ...booking,
    status: next,
    // If the table is still kept for the guests, it was others who have left it.
    leftTable: haveGuestsLeft(booking) ? booking.leftTable : undefined,
  });
  await changeBookings(branchId, (bookings) =>
    bookings.map((each) => (each.id === id && each.status === status ? advance(each) : each)),
  );
}

export function describeCancellation({
  name,
  table,
}: Pick<BookingRecord, "name" | "table">): string {
  return `Batal reservasi ${name} meja ${table}`;
}

/**
 * Deletes the booking. Releases its table, unless the guests have arrived or the table is kept for
 * another booking. If the backend has a reservation for the booking, that is cancelled too, without
 * waiting for the answer. If the backend refuses, the booking is shown again and `onRefused` gets
 * the backend's message. If there is no answer, the cancellation is queued.
 */
export async function deleteBooking(
  branchId: string,
  booking: BookingRecord,
  onRefused: (message: string) => void,
): Promise<void> {
  const { id, table, name, serverId } = booking;
  await changeBookings(branchId, (bookings) =>
    bookings.map((each) => (each.id === id ? { ...each, unfinished: "leave" } : each)),
  );
  queueTableOp("booking-cancel", { id, table, name });
  const deleteNow = async () => {
    if (await deleteAndReleaseTable(branchId, booking)) void postTableState(table, "kosong");
  };
  if (serverId === undefined) return deleteNow();
  // The table is released once the backend has cancelled the reservation, or if the backend can't
  // be reached.
  void cancelInBackend(serverId, booking).then(async (refusal) => {
    if (refusal === null) return deleteNow();
    await changeBookings(branchId, (bookings) => [...withoutBooking(id, bookings), booking]).catch(
      logAndReturn("restore a booking"),
    );
    onRefused(refusal);
  });
  // Stores the queue with the cancellation. If the app ends now and the next start is at another
  // branch, only this queue still cancels the reservation.
  await persistOutbox();
}

const withoutBooking = (id: string, bookings: readonly BookingRecord[]) =>
  bookings.filter((each) => each.id !== id);

/**
 * Deletes the booking from the list, and releases its table if nobody needs it. Returns whether the
 * table was freed. The free table isn't reported to the backend here: the caller does that, or the
 * next pull.
 */
async function deleteAndReleaseTable(branchId: string, booking: BookingRecord): Promise<boolean> {
  // Once the guests have arrived, the table isn't released: they may still sit there.
  const isFree =
    booking.status === "Terjadwal" && (await releaseIfUnneeded(branchId, booking.table));
  await changeBookings(branchId, (bookings) => withoutBooking(booking.id, bookings)).catch(
    logAndReturn("delete a booking"),
  );
  return isFree;
}

/**
 * Frees the reserved table, unless it is also kept for another booking. Returns whether it was
 * freed.
 */
const releaseIfUnneeded = (branchId: string, table: string) =>
  loadBookings(branchId)
    .then(
      (otherBookings) =>
        listActiveBookingsOfTable(otherBookings, table).length === 0 && releaseTable(table),
    )
    .catch(logAndReturn("release a reserved table", false));

/**
 * Finishes bookings that were being saved or deleted when the app ended. Then reserves the tables
 * that are booked for later today, unless that was already done today. Call it when the app starts.
 */
export async function finishInterruptedBookings(branchId: string): Promise<void> {
  await Promise.all([initDb(), whenRestored()]);
  for (const booking of await listUnfinishedBookings(branchId)) {
    const { serverId, unfinished } = booking;
    if (unfinished === "reserve") {
      await reserveAndReleaseTables(branchId, booking);
      continue;
    }
    // Perhaps the app ended before it asked the backend to cancel. A second request does no harm.
    if (serverId !== undefined && findUnsentItems(KR_OP_RESV_CANCEL, { serverId }).length === 0) {
      queueCancellation(serverId, booking);
    }
    await deleteAndReleaseTable(branchId, booking);
  }
  // Notices guests who left just before the app ended, and ends the timers of their tables.
  await updateTimers();
  await reserveTodaysTables();
}

/**
 * Cancels the reservation in the backend. Returns the backend's message if it refuses. Returns null
 * if the reservation is cancelled, and if there is no answer: the request then stays queued.
 */
async function cancelInBackend(serverId: number, booking: BookingRecord): Promise<string | null> {
  // The request is queued before it is sent. If the app ends now, the next start sends it. Until
  // then, a pull doesn't bring the booking back.
  const { id, reason } = queueCancellation(serverId, booking);
  const unlockEntry = lockForDirectSend(id);
  const answer = await cancelServerReservation(serverId, reason);
  if (answer.ok || answer.reason !== "offline") removeOutboxItem(id);
  unlockEntry();
  return answer.ok || answer.reason === "offline" ? null : answer.message;
}

function queueCancellation(
  serverId: number,
  booking: BookingRecord,
): { id: string; reason: string } {
  const reason = describeCancellation(booking).slice(0, 120);
  const at = new Date().toISOString();
  const { id } = enqueueSync("other", { op: KR_OP_RESV_CANCEL, serverId, reason, at });
  return { id, reason };
}
