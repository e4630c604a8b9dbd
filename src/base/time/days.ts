/**
 * Days as the device's calendar has them. A stored time without a zone is one of the device, and counts
 * as it stands.
 */

import { dbNowLocal } from "./format";

export const DAY_MS = 86_400_000;

/** "2026-03-02"; the empty text for what is no time. */
export function localDayOf(stored: string | number | Date): string {
  return dbNowLocal(new Date(stored)).slice(0, 10);
}

export function isToday(stored: string | null | undefined): boolean {
  return !!stored && localDayOf(stored) === localDayOf(new Date());
}

const NIGHT_MS = 4 * 3_600_000;

/** As `localDayOf`, but a bar's evening belongs to the day on which it began. */
export function shopDayOf(stored: string | number): string {
  return localDayOf(new Date(stored).getTime() - NIGHT_MS);
}

/** When the device's present day began. */
export function localMidnight(now: Date = new Date()): Date {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate());
}

/** The day that many days before or after today, as `localDayOf` writes it. */
export function dayFromToday(days: number, now: Date = new Date()): string {
  return localDayOf(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days));
}
