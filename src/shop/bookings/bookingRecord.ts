import { dayFromToday } from "../../base/time/days";

/**
 * Indonesian for "today". It is stored like this in every language, and so is `TOMORROW`. The
 * booking form translates both, the list of bookings doesn't.
 */
export const TODAY = "Hari ini";
export const TOMORROW = "Besok";

const BOOKING_STATUSES = ["Terjadwal", "Datang", "Selesai"] as const;

type BookingStatus = (typeof BOOKING_STATUSES)[number];

/** A booking for a table. An unknown name, table, phone number or note is "-". */
export type BookingRecord = {
  id: string;
  name: string;
  /** The number of guests. */
  tamu: number;
  /** The table number as `toBookedTableNo` writes it: "A2". */
  table: string;
  phone: string;
  note: string;
  /** The day as it is shown: `TODAY`, `TOMORROW` or a date such as "2025-03-14". */
  date: string;
  /**
   * The day as YYYY-MM-DD. Bookings of older app versions don't have it. If their `date` says
   * "today", it still does so on the next day.
   */
  day?: string;
  time: string;
  status: BookingStatus;
  /** The id of this booking's reservation in the backend, if it has one. */
  serverId?: number;
  /**
   * The table and day that the reservation had in the backend when staff first edited this booking
   * on this device. Such edits are never sent to the backend.
   */
  toldPlace?: { table: string; day: string | undefined };
  /**
   * True if the booking's reservation was cancelled in the backend. False if staff have edited the
   * booking since: its guests are expected after all.
   */
  isCancelled?: boolean;
  /**
   * The table that guests have left around the booked time or later. `leftBy`: whether they were
   * probably those of the booking. `haveGuestsLeft` decides whether the table is still kept.
   */
  leftTable?: string;
  leftBy?: "guests" | "others";
  /**
   * What must still be done for this booking. If the app ends before that, the next start does it.
   * "reserve": reserve its table. "leave": delete the booking, which is already hidden, and release
   * its table if nobody needs it.
   */
  unfinished?: "reserve" | "leave";
  /**
   * The table that was booked before staff chose another one. It still has to be released, unless
   * another booking needs it.
   */
  formerTable?: string;
};

/** The status that follows this one: "Datang" after "Terjadwal". undefined after the last one. */
export function nextStatus(status: BookingStatus): BookingStatus | undefined {
  return BOOKING_STATUSES[BOOKING_STATUSES.indexOf(status) + 1];
}

export function toDayLabel(day: string, now = new Date()): string {
  if (day === dayFromToday(0, now)) return TODAY;
  return day === dayFromToday(1, now) ? TOMORROW : day;
}

/**
 * Turns `TODAY` or `TOMORROW` into a date such as "2025-03-14". Returns any other text as it is.
 */
export function toIsoDay(date: string, now = new Date()): string {
  if (date === TODAY) return dayFromToday(0, now);
  return date === TOMORROW ? dayFromToday(1, now) : date;
}
