import { getCachedMerchantType } from "../../backend/merchant/cachedMerchant";
import { keepFromPush } from "../../backend/outbox/askedLive";
import { KR_OP_RESV_CANCEL } from "../../backend/outbox/entries";
import { dropItem, enqueueSync, persistOutbox, whenRestored } from "../../backend/outbox/outbox";
import { findWaiting } from "../../backend/outbox/waiting";
import { initDb } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import type { TextKey } from "../../base/i18n/lookup";
import { uniqueMs } from "../../base/ids";
import { readCount } from "../../base/reading";
import { listTables } from "../tables/tableRows";
import { postTableState, queueTableOp } from "../tables/tableState";
import { matchTimers } from "../tables/tableTimers";
import { changeBookings, listUnfinished, loadBookings } from "./bookingList";
import { type BookingRecord, dayOf, nextStatus, TODAY, wordForDay } from "./bookingRecord";
import { type BookingTable, bookedTableNo } from "./bookingTables";
import { isSameHour, isTime } from "./bookingTimes";
import { keepsTable, listKeeping, releaseTable, reserveForToday, reserveTable } from "./keptTables";
import { cancelServerReservation } from "./merchantReservations";

/** What staff write down of a guest who calls, as typed. */
export type BookingDraft = Pick<BookingRecord, "name" | "phone" | "table" | "date" | "time"> & {
  guests: string;
  note: string;
  /** Of a booking that was made before, as long as nobody chooses another date. */
  day?: string;
};

const guestsOf = (typed: string) => readCount(typed) || 2;

/** What is missing; null when it can be saved. */
export function checkDraft(
  branchId: string,
  { name, time, table, guests }: BookingDraft,
  tables: readonly BookingTable[],
): TextKey | null {
  if (branchId === "") return "terminal_unbound_hint";
  if (name.trim() === "") return "bok_warn_name";
  if (!isTime(time)) return "bok_warn_time";
  const chosen = tables.find(({ no }) => no === table);
  return chosen && guestsOf(guests) > chosen.kap ? "bok_warn_capacity" : null;
}

function fromDraft(draft: BookingDraft) {
  const { name, phone, note, table, time, guests, day = dayOf(draft.date) } = draft;
  return {
    name: name.trim(),
    tamu: guestsOf(guests),
    table,
    time: time.trim(),
    phone: phone.trim() || "-",
    note: note.trim() || "-",
    date: wordForDay(day),
    day,
  };
}

export async function createBooking(branchId: string, draft: BookingDraft): Promise<void> {
  const fields = fromDraft(draft);
  const { table, name, time, tamu, date } = fields;
  const booking: BookingRecord = { id: `r${uniqueMs()}`, ...fields, status: "Terjadwal" };
  const stored = { ...booking, unfinished: "reserve" } as const;
  await changeBookings(branchId, (bookings) => [...bookings, stored]);
  queueTableOp("booking-create", { table, name, time, pax: tamu, date });
  await reserve(branchId, booking);
}

/** Gives whether the table that its guests had before is free now. */
async function reserve(branchId: string, booking: BookingRecord): Promise<boolean> {
  const { id, formerTable } = booking;
  if (keepsTable(booking)) await reserveTable(booking).catch(noteFailure("reserve a table"));
  const isFree = formerTable !== undefined && (await release(branchId, formerTable));
  await changeBookings(branchId, (bookings) =>
    bookings.map((each) =>
      each.id === id ? { ...each, unfinished: undefined, formerTable: undefined } : each,
    ),
  ).catch(noteFailure("note that a table is reserved"));
  return isFree;
}

type QuickBooking = Record<"table" | "name" | "time" | "guests", string>;

/** A booking of today, taken at the table itself. */
export function quickDraft({ table, ...typed }: QuickBooking): BookingDraft {
  return { ...typed, phone: "", note: "", date: TODAY, table: bookedTableNo(table) };
}

/**
 * Others who have the table within an hour of then. The booking that is changed has an id. To a salon without tables, as many can
 * come at once as work there.
 */
export async function findClash(
  branchId: string,
  draft: BookingDraft,
  id = "",
): Promise<BookingRecord | undefined> {
  if (getCachedMerchantType() === "SERVICE" && (await listTables()).length === 0) return undefined;
  const { table, day, time } = fromDraft(draft);
  const others = (await loadBookings(branchId)).filter(
    (each) => each.id !== id && each.status !== "Selesai" && each.table === table,
  );
  return others.find(
    (each) => (each.day ?? dayOf(each.date)) === day && isSameHour(each.time, time),
  );
}

/** Guests who keep a table take their reservation along to another one. */
export async function updateBooking(
  branchId: string,
  id: string,
  draft: BookingDraft,
): Promise<void> {
  const fields = fromDraft(draft);
  const { table, name, time, tamu, date } = fields;
  const change = (booking: BookingRecord): BookingRecord => {
    const { serverId, day, toldPlace = { table: booking.table, day } } = booking;
    const changed = { ...booking, ...fields, ...(serverId !== undefined && { toldPlace }) };
    if (booking.table === table || !keepsTable(changed)) return changed;
    return { ...changed, unfinished: "reserve", formerTable: booking.table };
  };
  const bookings = await changeBookings(branchId, (all) =>
    all.map((booking) => (booking.id === id ? change(booking) : booking)),
  );
  queueTableOp("booking-update", { id, table, name, time, pax: tamu, date });
  const moved = bookings.find((booking) => booking.id === id && booking.unfinished === "reserve");
  if (moved && (await reserve(branchId, moved))) {
    void postTableState(moved.formerTable ?? "", "kosong");
  }
}

/** One step on from how the booking was shown. */
export async function stepBooking(
  branchId: string,
  { id, status }: Pick<BookingRecord, "id" | "status">,
): Promise<void> {
  const next = nextStatus(status);
  if (!next) return;
  await changeBookings(branchId, (bookings) =>
    bookings.map((each) =>
      each.id === id && each.status === status ? { ...each, status: next } : each,
    ),
  );
}

export function cancelReason({ name, table }: Pick<BookingRecord, "name" | "table">): string {
  return `Batal reservasi ${name} meja ${table}`;
}

/**
 * Resolves when the booking is gone from this device. Whoever has reserved with the merchant keeps the table until he
 * has heard of it, or can't be asked now. When he refuses, the guests are still expected, so the booking comes back, and
 * `onRefused` gets the reason.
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
  const leaveNow = async () => {
    if (await leave(branchId, booking)) void postTableState(table, "kosong");
  };
  if (serverId === undefined) return leaveNow();
  void cancelAtMerchant(serverId, booking).then(async (refusal) => {
    if (refusal === null) return leaveNow();
    await changeBookings(branchId, (bookings) => [...without(id, bookings), booking]).catch(
      noteFailure("put back a booking"),
    );
    onRefused(refusal);
  });
  // The app may end now and start next at another branch, which finishes its own bookings alone.
  await persistOutbox();
}

const without = (id: string, bookings: readonly BookingRecord[]) =>
  bookings.filter((each) => each.id !== id);

/** Gives whether the table is free now, of which the backend hears by whoever calls, or after a pull. */
async function leave(branchId: string, booking: BookingRecord): Promise<boolean> {
  // Whoever has come may still sit there.
  const isFree = booking.status === "Terjadwal" && (await release(branchId, booking.table));
  await changeBookings(branchId, (bookings) => without(booking.id, bookings)).catch(
    noteFailure("forget a booking"),
  );
  return isFree;
}

/** Frees the table, unless it is kept for others. */
const release = (branchId: string, table: string) =>
  loadBookings(branchId)
    .then((others) => listKeeping(others, table).length === 0 && releaseTable(table))
    .catch(noteFailure("release a reserved table", false));

/** At start-up: does for the tables what an earlier run couldn't any more. */
export async function finishBookings(branchId: string): Promise<void> {
  await Promise.all([initDb(), whenRestored()]);
  for (const booking of await listUnfinished(branchId)) {
    const { serverId, unfinished } = booking;
    if (unfinished === "reserve") {
      await reserve(branchId, booking);
      continue;
    }
    // The merchant may not have been asked. To be told twice does no harm.
    if (serverId !== undefined && findWaiting(KR_OP_RESV_CANCEL, { serverId }).length === 0) {
      queueCancel(serverId, booking);
    }
    await leave(branchId, booking);
  }
  // Guests may have left as the app ended.
  await matchTimers();
  await reserveForToday();
}

/** null unless the merchant refuses. */
async function cancelAtMerchant(serverId: number, booking: BookingRecord): Promise<string | null> {
  // Queued before it is asked: a pull must leave the guests out meanwhile, and the app may end.
  const { id, reason } = queueCancel(serverId, booking);
  const leaveToPush = keepFromPush(id);
  const answer = await cancelServerReservation(serverId, reason);
  if (answer.ok || answer.reason !== "offline") dropItem(id);
  leaveToPush();
  return answer.ok || answer.reason === "offline" ? null : answer.message;
}

function queueCancel(serverId: number, booking: BookingRecord): { id: string; reason: string } {
  const reason = cancelReason(booking).slice(0, 120);
  const at = new Date().toISOString();
  const { id } = enqueueSync("other", { op: KR_OP_RESV_CANCEL, serverId, reason, at });
  return { id, reason };
}
