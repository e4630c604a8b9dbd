import { dayFromToday } from "../../base/time/days";
import { dbNowInTz } from "../../base/time/format";
import type { BookingRecord } from "./bookingRecord";

/** When guests who have booked come, judged by the branch's clocks. */

/** "After lunch" is one, and 25:99 isn't. */
export function isTime(time: string): boolean {
  const minutes = minutesOf(time);
  return minutes === null ? !/^[\d\s.:]*$/.test(time) : minutes < 24 * 60;
}

/** Times are typed freely. What can't be read as one has to be the same text. */
export function isSameHour(a: string, b: string): boolean {
  const [first, second] = [minutesOf(a), minutesOf(b)];
  if (first === null || second === null) return a.toLowerCase() === b.toLowerCase();
  return Math.abs(first - second) < 60;
}

export function minutesOf(time: string): number | null {
  const [, hours, minutes = 0] = /^(\d{1,2})[.:]?([0-5]\d)?$/.exec(time.trim()) ?? [];
  return hours === undefined ? null : Number(hours) * 60 + Number(minutes);
}

export const isToday = ({ day }: Pick<BookingRecord, "day">) =>
  !day || day.startsWith(dayFromToday(0));

/** In more than so many minutes, by the branch's clocks. Of a time that can't be read nobody knows. */
export function isDueAfter(minutes: number, { day, time }: BookingRecord): boolean {
  const [today = "", clock = ""] = dbNowInTz().slice(0, 16).split(" ");
  const days = (Date.parse((day || today).slice(0, 10)) - Date.parse(today)) / 86_400_000;
  return days * 24 * 60 + (minutesOf(time) ?? 0) - (minutesOf(clock) ?? 0) > minutes;
}

/**
 * Whether they may be those who have sat there for so many minutes: guests come half an hour early or late at most. Later, others
 * have got their table. Where the time can't be read, whoever was still expected just now hasn't come before.
 */
export const mayHaveCome = (booking: BookingRecord, seated: number): boolean =>
  minutesOf(booking.time) === null
    ? booking.status !== "Terjadwal"
    : !isDueAfter(30 - seated, booking) && isDueAfter(-31 - seated, booking);

/** Late guests may still come, but not an hour after their time. Of one that can't be read nobody knows. */
export function isOver(booking: BookingRecord): boolean {
  const minutes = minutesOf(booking.time);
  const now = minutesOf(dbNowInTz().slice(11, 16)) ?? 0;
  return isToday(booking) && minutes !== null && minutes + 60 <= now;
}
