import type { Lang } from "../i18n/language";
import { getCachedCurrency } from "../money/currency";
import { getCachedTimezone, instantOf, tzOffsetMinutes } from "./zone";

/**
 * Records hold instants; people read dates and clock times. The functions that end in `InTz` show
 * the merchant's time, the others the device's.
 */

type DateAndTime = { date: string; time: string };

const DAY_MONTH_YEAR = { day: "numeric", month: "short", year: "numeric" } as const;

const dateFormats = new Map<string, Intl.DateTimeFormat>();

function dateFormat(locale: string, timeZone?: string): Intl.DateTimeFormat {
  const key = `${locale} ${timeZone ?? ""}`;
  let format = dateFormats.get(key);
  if (!format) {
    format = new Intl.DateTimeFormat(locale, { ...DAY_MONTH_YEAR, timeZone });
    dateFormats.set(key, format);
  }
  return format;
}

const isValid = (instant: Date) => !Number.isNaN(instant.getTime());
const twoDigits = (value: number) => String(value).padStart(2, "0");

/** "5 Jan 2026", or "-" for an invalid instant. */
export function fmtDate(instant: Date, lang: Lang = "id"): string {
  return isValid(instant) ? dateFormat(lang === "id" ? "id-ID" : "en-GB").format(instant) : "-";
}

/** "01:30", or nothing for an invalid instant. */
export function fmtTime(instant: Date): string {
  return isValid(instant)
    ? `${twoDigits(instant.getHours())}:${twoDigits(instant.getMinutes())}`
    : "";
}

/** "2026-01-05 01:30:00", the form in which the database compares local times. */
export function dbNowLocal(instant: Date = new Date()): string {
  if (!isValid(instant)) return "";
  const date = [instant.getFullYear(), instant.getMonth() + 1, instant.getDate()];
  return `${date.map(twoDigits).join("-")} ${fmtTime(instant)}:${twoDigits(instant.getSeconds())}`;
}

export function fmtSalesDate(stored: string | number, lang: Lang = "id"): DateAndTime {
  const instant = new Date(stored);
  return isValid(instant)
    ? { date: fmtDate(instant, lang), time: fmtTime(instant) }
    : { date: "-", time: "" };
}

export function fmtDateInTz(instant: Date, lang: Lang = "id", zone?: string | null): string {
  if (!isValid(instant)) return "-";
  const locale = lang === "id" && getCachedCurrency().code !== "AUD" ? "id-ID" : "en-AU";
  try {
    return dateFormat(locale, merchantTz(zone)).format(instant);
  } catch {
    return fmtDate(instant, lang);
  }
}

export function fmtTimeInTz(instant: Date, zone?: string | null): string {
  return isValid(instant) ? wallClock(instant, zone).slice(11, 16) : "";
}

/** Hour and minute of a stored time on the merchant's clocks; nothing for what is no time. */
export function fmtStoredTimeInTz(stored: string): string {
  return fmtTimeInTz(new Date(instantOf(stored)));
}

export function dbNowInTz(instant: Date = new Date(), zone?: string | null): string {
  return isValid(instant) ? wallClock(instant, zone) : "";
}

export function fmtSalesDateInTz(
  stored: string | number,
  lang: Lang = "id",
  zone?: string | null,
): DateAndTime {
  const instant = new Date(stored);
  return isValid(instant)
    ? { date: fmtDateInTz(instant, lang, zone), time: fmtTimeInTz(instant, zone) }
    : { date: "-", time: "" };
}

function merchantTz(zone?: string | null): string {
  return zone?.trim() || getCachedTimezone();
}

/** What the zone's clocks show, or UTC for an unknown zone. */
function wallClock(instant: Date, zone?: string | null): string {
  const offset = tzOffsetMinutes(instant, merchantTz(zone)) ?? 0;
  const shifted = new Date(instant.getTime() + offset * 60_000);
  return shifted.toISOString().slice(0, 19).replace("T", " ");
}
