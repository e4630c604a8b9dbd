import { getCachedCurrency } from "../money/currency";
import { readText } from "../reading";

export const TZ_PERTH = "Australia/Perth";
export const TZ_JAKARTA = "Asia/Jakarta";
export const TZ_UTC = "UTC";

/** Time-zone abbreviations, without daylight saving time. */
const SHORT_NAMES: Readonly<Record<string, string>> = {
  [TZ_JAKARTA]: "WIB",
  "Asia/Makassar": "WITA",
  "Asia/Jayapura": "WIT",
  [TZ_PERTH]: "AWST",
  "Australia/Sydney": "AEST",
  "Australia/Melbourne": "AEST",
  [TZ_UTC]: "UTC",
};

let cachedZone = TZ_JAKARTA;
let isSetInThisRun = false;

/** The branch's time zone. */
export function getCachedTimezone(): string {
  return cachedZone;
}

/**
 * Sets the branch's time zone and returns it. If `zone` is empty or the device doesn't know it, the
 * usual one for the branch's currency is used.
 */
export function setCachedTimezone(zone: unknown): string {
  cachedZone = normalizeTz(zone) ?? fallbackForCurrency();
  isSetInThisRun = true;
  return cachedZone;
}

/**
 * Applies the time zone that an earlier run of the app has stored. Does nothing if this run has
 * already set one.
 */
export function restoreCachedTimezone(zone: unknown): void {
  if (!isSetInThisRun) cachedZone = normalizeTz(zone) ?? fallbackForCurrency();
}

export function getTimezoneShort(zone?: string | null): string {
  const name = zone?.trim() || cachedZone;
  return SHORT_NAMES[name] ?? name;
}

/**
 * Returns the trimmed name of a time zone; null if it is empty, or if the device doesn't know it.
 */
export function normalizeTz(zone: unknown): string | null {
  const name = readText(zone).trim();
  if (name === "") return null;
  try {
    getClockFormatter(name);
    return name;
  } catch {
    return null;
  }
}

function fallbackForCurrency(): string {
  return getCachedCurrency().code === "AUD" ? TZ_PERTH : TZ_JAKARTA;
}

// Creating a formatter takes much longer than using it, and a list formats a time in each row.
const clockFormatters = new Map<string, Intl.DateTimeFormat>();

function getClockFormatter(zone: string): Intl.DateTimeFormat {
  let formatter = clockFormatters.get(zone);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat("en-US", {
      timeZone: zone,
      hour12: false,
      year: "numeric",
      month: "2-digit",
      day: "2-digit",
      hour: "2-digit",
      minute: "2-digit",
      second: "2-digit",
    });
    clockFormatters.set(zone, formatter);
  }
  return formatter;
}

/**
 * Reads a stored time as milliseconds; NaN if it isn't a time. Without a time zone, as in
 * "2026-01-05 01:30:00", it counts as a time in the branch's time zone.
 */
export function parseStoredTime(stored: string): number {
  if (!/^\d{4}-\d\d-\d\d[ T]\d\d:\d\d(:\d\d)?$/.test(stored)) return Date.parse(stored);
  const asUtc = Date.parse(`${stored.replace(" ", "T")}Z`);
  const offsetAt = (time: number) =>
    (tzOffsetMinutes(new Date(time), getCachedTimezone()) ?? 0) * 60_000;
  // `asUtc` is some hours too late or too early, and the clocks may change in between. So the offset
  // is read again at the time that the first one leads to.
  return asUtc - offsetAt(asUtc - offsetAt(asUtc));
}

// The offsets so far. A formatter is slow on a tablet, and a list needs an offset for each time.
const offsets = new Map<string, number | null>();

/**
 * Returns how many minutes a time zone is ahead of UTC at that time; null if the zone is unknown or
 * the time is invalid.
 */
export function tzOffsetMinutes(instant: Date, zone: string): number | null {
  // Clocks only change at the beginning of a quarter of an hour.
  const key = `${zone} ${Math.floor(instant.getTime() / 900_000)}`;
  const known = offsets.get(key);
  if (known !== undefined) return known;
  const offset = calculateOffset(instant, zone);
  offsets.set(key, offset);
  return offset;
}

function calculateOffset(instant: Date, zone: string): number | null {
  try {
    const fields = new Map<string, number>();
    for (const { type, value } of getClockFormatter(zone).formatToParts(instant)) {
      fields.set(type, Number(value));
    }
    const read = (name: string) => fields.get(name) ?? Number.NaN;
    const wallClock = Date.UTC(
      read("year"),
      read("month") - 1,
      read("day"),
      // Some JavaScript engines write midnight as 24.
      read("hour") % 24,
      read("minute"),
      read("second"),
    );
    const minutes = Math.round((wallClock - instant.getTime()) / 60_000);
    return Number.isFinite(minutes) ? minutes : null;
  } catch {
    return null;
  }
}
