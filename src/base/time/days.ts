/**
 * Calculates days by the device's calendar. A stored time without a time zone counts as the
 * device's local time.
 */

import { dbNowLocal } from "./format";

export const DAY_MS = 86_400_000;

/** Returns the day of a time as "2026-03-02"; empty if the time is invalid. */
export function localDayOf(stored: string | number | Date): string {
  return dbNowLocal(new Date(stored)).slice(0, 10);
}

export function isToday(stored: string | null | undefined): boolean {
  return !!stored && localDayOf(stored) === localDayOf(new Date());
}

const NIGHT_MS = 4 * 3_600_000;

/**
 * Returns the working day to which a time belongs, as "2026-03-02". It lasts until 4 a.m. of the
 * next day, since a bar's evening may end late.
 */
export function shopDayOf(stored: string | number): string {
  return localDayOf(new Date(stored).getTime() - NIGHT_MS);
}

/**
 * Returns the beginning of the day that is `days` after today, by the device's calendar. Below 0,
 * it is before today. Days have 23 to 25 hours, because clocks change.
 */
export function localMidnight(days = 0, now: Date = new Date()): Date {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);
}

/** Returns the day that is `days` after today, as "2026-03-02". Below 0, it is before today. */
export function dayFromToday(days: number, now?: Date): string {
  return localDayOf(localMidnight(days, now));
}
