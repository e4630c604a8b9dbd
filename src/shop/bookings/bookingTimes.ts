/** Reads and compares the times of bookings. */

import { dayFromToday, shopDayOf } from "../../base/time/days";
import { dbNowInTz } from "../../base/time/format";
import type { BookingRecord } from "./bookingRecord";

/**
 * Whether a booking can have this text as its time. Words are allowed ("after lunch"), but no empty
 * text and no impossible time ("25:99").
 */
export function isValidBookingTime(time: string): boolean {
  const minutes = minutesSinceMidnight(time);
  return minutes === null ? !/^[\d\s.:]*$/.test(time) : minutes < 24 * 60;
}

/**
 * Whether two times of the same day are less than an hour apart. If one of them isn't a clock time
 * ("after lunch"), both texts must be equal.
 */
export function isWithinOneHour(a: string, b: string): boolean {
  const [first, second] = [minutesSinceMidnight(a), minutesSinceMidnight(b)];
  if (first === null || second === null) return a.toLowerCase() === b.toLowerCase();
  return Math.abs(first - second) < 60;
}

/**
 * The first and the last hour that can be meant with each of these words. Times such as "12 malam" or
 * "1 am" are left out, because guests then mean the night after the booked day.
 */
const HOURS_OF_WORD: Readonly<Record<string, readonly [first: number, last: number]>> = {
  am: [5, 11],
  pagi: [5, 11],
  siang: [10, 15],
  sore: [14, 19],
  pm: [12, 23],
  malam: [18, 23],
};
const CLOCK_TIME = /^(\d{1,2})[.:]?([0-5]\d)?\s*(am|pagi|siang|sore|pm|malam)?$/i;

/**
 * The minutes since midnight for a clock time such as "19:30", "7", "7.30 pm" or "7 malam". null for
 * any other text. It doesn't check that the hour is below 24.
 */
export function minutesSinceMidnight(time: string): number | null {
  const [, typedHour, minutes = 0, word = ""] = CLOCK_TIME.exec(time.trim()) ?? [];
  const [first, last] = HOURS_OF_WORD[word.toLowerCase()] ?? [0, 99];
  const hour = [Number(typedHour), Number(typedHour) + 12].find((h) => h >= first && h <= last);
  return hour === undefined ? null : hour * 60 + Number(minutes);
}

/**
 * Whether the booking is for today. Until 4 a.m., this is also true if it was for the day before. A
 * booking without a day counts as one for today.
 */
export const isForToday = ({ day }: Pick<BookingRecord, "day">) =>
  !day || day.startsWith(dayFromToday(0)) || day.startsWith(shopDayOf(Date.now()));

/**
 * Whether the booking begins more than `minutes` from now, by the branch's clock. With -30, this is
 * also true if it began less than 30 minutes ago. A time that can't be read ("after lunch") counts
 * as 00:00.
 */
export function beginsLaterThan(minutes: number, { day, time }: BookingRecord): boolean {
  const [today = "", clock = ""] = dbNowInTz().slice(0, 16).split(" ");
  const days = (Date.parse((day || today).slice(0, 10)) - Date.parse(today)) / 86_400_000;
  return (
    days * 24 * 60 + (minutesSinceMidnight(time) ?? 0) - (minutesSinceMidnight(clock) ?? 0) >
    minutes
  );
}

/**
 * Whether the guests who sat down `seated` minutes ago can be those of the booking. They can if
 * they came at most half an hour before or after the booked time. If that time can't be read
 * ("after lunch"), they can if the booking is marked as arrived.
 */
export const canHaveArrived = (booking: BookingRecord, seated: number): boolean =>
  minutesSinceMidnight(booking.time) === null
    ? booking.status !== "Terjadwal"
    : !beginsLaterThan(30 - seated, booking) && beginsLaterThan(-31 - seated, booking);

/** Whether the booking began at least an hour ago. False if its time can't be read. */
export const isLongPast = (booking: BookingRecord): boolean =>
  minutesSinceMidnight(booking.time) !== null && !beginsLaterThan(-60, booking);

/**
 * Guesses who has just left the booked table, after `seated` minutes: the booking's guests, or others
 * who had come too early for it. Returns null if the booking's guests are still to come, or if their
 * time can't be read. `seated` is 0 if the guests paid immediately, or if nobody has sat there.
 */
export function guessWhoLeft(booking: BookingRecord, seated: number): "guests" | "others" | null {
  const isExpected = booking.status === "Terjadwal";
  if (isExpected && minutesSinceMidnight(booking.time) === null) return null;
  // Guests who are marked as arrived may have come up to an hour early.
  if (!beginsLaterThan((isExpected ? 30 : 60) - seated, booking)) return "guests";
  return beginsLaterThan(0, booking) ? null : "others";
}
