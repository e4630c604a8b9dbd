import { dayFromToday } from "../../base/time/days";

/** Stored and shown so, in every language. */
export const TODAY = "Hari ini";
export const TOMORROW = "Besok";

const STEPS = ["Terjadwal", "Datang", "Selesai"] as const;

type BookingStatus = (typeof STEPS)[number];

/** Guests who will come. What isn't known of them is "-". */
export type BookingRecord = {
  id: string;
  name: string;
  /** How many they are. */
  tamu: number;
  /** As `bookedTableNo` writes it. */
  table: string;
  phone: string;
  note: string;
  /** What people call the day: one of the words above, else the day itself. */
  date: string;
  /** YYYY-MM-DD by the device's calendar. Older records lack it, and keep their `date` as it is. */
  day?: string;
  time: string;
  status: BookingStatus;
  /** The merchant's reservation that this is. */
  serverId?: number;
  /** What he had said when this device gave them another table or day, of which he never hears. */
  toldPlace?: { table: string; day: string | undefined };
  /** Since they came, guests have left this table: it isn't kept for them any more. */
  leftTable?: string;
  /**
   * What the list says already and the table itself may not, since the two are stored apart: an app may end in between,
   * and the next one finishes it. Whoever leaves is shown to nobody.
   */
  unfinished?: "reserve" | "leave";
  /** The table that its guests had before, until that is released. */
  formerTable?: string;
};

/** undefined after the last one. Nothing leads back. */
export function nextStatus(status: BookingStatus): BookingStatus | undefined {
  return STEPS[STEPS.indexOf(status) + 1];
}

export function wordForDay(day: string, now = new Date()): string {
  if (day === dayFromToday(0, now)) return TODAY;
  return day === dayFromToday(1, now) ? TOMORROW : day;
}

/** The day that is called so now. */
export function dayOf(date: string, now = new Date()): string {
  if (date === TODAY) return dayFromToday(0, now);
  return date === TOMORROW ? dayFromToday(1, now) : date;
}
