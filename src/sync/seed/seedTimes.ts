import { dbNowLocal } from "../../base/time/format";

/** UTC, in the form of the database. */
export function seedNow(): string {
  return new Date().toISOString().slice(0, 19).replace("T", " ");
}

/** A clock time of the day before, as the device counts days. */
export function yesterdayAt(time: string): string {
  const day = new Date();
  day.setDate(day.getDate() - 1);
  return `${dbNowLocal(day).slice(0, 10)} ${time}`;
}
