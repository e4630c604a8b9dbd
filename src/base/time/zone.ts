import { getCachedCurrency } from "../money/currency";
import { readText } from "../reading";

export const TZ_PERTH = "Australia/Perth";
export const TZ_JAKARTA = "Asia/Jakarta";
export const TZ_UTC = "UTC";

/** As people there call it, all year round. */
const SHORT_NAMES: Readonly<Record<string, string>> = {
  [TZ_JAKARTA]: "WIB",
  "Asia/Makassar": "WITA",
  "Asia/Jayapura": "WIT",
  [TZ_PERTH]: "AWST",
  "Australia/Sydney": "AEST",
  "Australia/Melbourne": "AEST",
  [TZ_UTC]: "UTC",
};

let cached = TZ_JAKARTA;
let setInThisRun = false;

/** The merchant's time zone. */
export function getCachedTimezone(): string {
  return cached;
}

/** A name that the device doesn't know gives way to the usual zone of the branch currency. */
export function setCachedTimezone(zone: unknown): string {
  cached = normalizeTz(zone) ?? fallbackForCurrency();
  setInThisRun = true;
  return cached;
}

/** For the value of an earlier run: one that was set in this run stays. */
export function restoreCachedTimezone(zone: unknown): void {
  if (!setInThisRun) cached = normalizeTz(zone) ?? fallbackForCurrency();
}

export function getTimezoneShort(zone?: string | null): string {
  const name = zone?.trim() || cached;
  return SHORT_NAMES[name] ?? name;
}

/** The name as it was written, or null when the device's zone data lacks it. */
export function normalizeTz(zone: unknown): string | null {
  const name = readText(zone).trim();
  if (name === "") return null;
  try {
    wallClockIn(name);
    return name;
  } catch {
    return null;
  }
}

function fallbackForCurrency(): string {
  return getCachedCurrency().code === "AUD" ? TZ_PERTH : TZ_JAKARTA;
}

// Making a formatter costs far more than using it, and a list formats a time in every row.
const wallClocks = new Map<string, Intl.DateTimeFormat>();

function wallClockIn(zone: string): Intl.DateTimeFormat {
  let format = wallClocks.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat("en-US", {
      timeZone: zone,
      hour12: false,
      year: "numeric",
      month: "2-digit",
      day: "2-digit",
      hour: "2-digit",
      minute: "2-digit",
      second: "2-digit",
    });
    wallClocks.set(zone, format);
  }
  return format;
}

/** What was stored here is an instant; what was pulled may have the time on the merchant's clocks. */
export function instantOf(stored: string): number {
  if (!/^\d{4}-\d\d-\d\d[ T]\d\d:\d\d(:\d\d)?$/.test(stored)) return Date.parse(stored);
  const asUtc = Date.parse(`${stored.replace(" ", "T")}Z`);
  return asUtc - (tzOffsetMinutes(new Date(asUtc), getCachedTimezone()) ?? 0) * 60_000;
}

/** How far the zone's clocks are ahead of UTC at that instant; null for an unknown zone. */
export function tzOffsetMinutes(instant: Date, zone: string): number | null {
  try {
    const fields = new Map<string, number>();
    for (const { type, value } of wallClockIn(zone).formatToParts(instant)) {
      fields.set(type, Number(value));
    }
    const read = (name: string) => fields.get(name) ?? Number.NaN;
    const wallClock = Date.UTC(
      read("year"),
      read("month") - 1,
      read("day"),
      // Some engines write midnight as 24.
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
