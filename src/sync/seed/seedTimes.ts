import { dbNowLocal } from "../../base/time/format";

/** The present time in UTC, as "2026-01-05 01:30:00". */
export function dbNowUtc(): string {
  return new Date().toISOString().slice(0, 19).replace("T", " ");
}

/** A time of yesterday, by the device's calendar. `time`: such as "08:30:00". */
export function yesterdayAt(time: string): string {
  const day = new Date();
  day.setDate(day.getDate() - 1);
  return `${dbNowLocal(day).slice(0, 10)} ${time}`;
}
