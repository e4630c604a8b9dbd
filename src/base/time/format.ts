/**
 * Formats times as texts, in the branch's time zone. Only `fmtDate`, `fmtTime`, `fmtSalesDate` and
 * `dbNowLocal` use the device's time zone.
 */

import type { Lang } from "../i18n/language";
import { getCachedCurrency } from "../money/currency";
import { getCachedTimezone, parseStoredTime, tzOffsetMinutes } from "./zone";

type DateAndTime = { date: string; time: string };

const DAY_MONTH = { day: "numeric", month: "short" } as const;
const DAY_MONTH_YEAR = { ...DAY_MONTH, year: "numeric" } as const;
const CLOCK = { hour: "2-digit", minute: "2-digit" } as const;

// Creating a formatter takes much longer than using it.
const formatters = new Map<string, Intl.DateTimeFormat>();

function getFormatter(
  options: Intl.DateTimeFormatOptions,
  locale: string,
  timeZone?: string,
): Intl.DateTimeFormat {
  const key = JSON.stringify([options, locale, timeZone]);
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, { ...options, timeZone });
    formatters.set(key, formatter);
  }
  return formatter;
}

const isValid = (instant: Date) => !Number.isNaN(instant.getTime());
const twoDigits = (value: number) => String(value).padStart(2, "0");

/** "5 Jan 2026" in the device's time zone, or "-" if the time is invalid. */
export function fmtDate(instant: Date, lang: Lang = "id"): string {
  return isValid(instant)
    ? getFormatter(DAY_MONTH_YEAR, lang === "id" ? "id-ID" : "en-GB").format(instant)
    : "-";
}

/** "01:30" in the device's time zone, or an empty text if the time is invalid. */
export function fmtTime(instant: Date): string {
  return isValid(instant)
    ? `${twoDigits(instant.getHours())}:${twoDigits(instant.getMinutes())}`
    : "";
}

/**
 * "2026-01-05 01:30:00" in the device's time zone. The database compares local times in this form.
 */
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
    return getFormatter(DAY_MONTH_YEAR, locale, merchantTz(zone)).format(instant);
  } catch {
    return fmtDate(instant, lang);
  }
}

export function fmtTimeInTz(instant: Date, zone?: string | null): string {
  return isValid(instant) ? formatWallClock(instant, zone).slice(11, 16) : "";
}

/** "5 Jan 2026 01:30". */
export function fmtMomentInTz(instant: Date, lang: Lang = "id"): string {
  return `${fmtDateInTz(instant, lang)} ${fmtTimeInTz(instant)}`;
}

/**
 * "22 Des 2026 · 14:05", in English "22 Dec 2026 · 02:05 pm", for a stored time such as the opening
 * of a shift. Returns "-" if there is none. A text that isn't a time is returned unchanged.
 */
export function fmtShift(stored: string | null | undefined, lang: Lang = "id"): string {
  if (!stored) return "-";
  const at = new Date(parseStoredTime(stored));
  if (!isValid(at)) return stored;
  const clock = getFormatter(CLOCK, lang === "id" ? "id-ID" : "en-AU", getCachedTimezone()).format(
    at,
  );
  return `${fmtDateInTz(at, lang)} · ${clock.replaceAll(".", ":")}`;
}

/** Returns a function that formats times the Indonesian way, or in English the American way. */
const createTimeFormat = (options: Intl.DateTimeFormatOptions) => (instant: Date, lang: Lang) =>
  getFormatter(options, lang === "en" ? "en-US" : "id-ID", getCachedTimezone()).format(instant);

/** "22 Des", "Dec 22". */
export const fmtDayMonth = createTimeFormat(DAY_MONTH);
/** "22 Des 2026", "Dec 22, 2026". */
export const fmtDayMonthYear = createTimeFormat(DAY_MONTH_YEAR);
/** "Selasa, 22 Des 2026", "Tuesday, Dec 22, 2026". */
export const fmtDateWithWeekday = createTimeFormat({ ...DAY_MONTH_YEAR, weekday: "long" });
/** "Selasa, 22 Desember 2026", "Tuesday, December 22, 2026". */
export const fmtLongDate = createTimeFormat({ ...DAY_MONTH_YEAR, month: "long", weekday: "long" });
/** "14.05", "02:05 PM". */
export const fmtClock = createTimeFormat(CLOCK);

/** "14:05", "02:05 PM". */
export function fmtClockHM(instant: Date, lang: Lang): string {
  return fmtClock(instant, lang).replaceAll(".", ":");
}

/**
 * The hour and minute of a stored time, in the branch's time zone; empty if the time is invalid.
 */
export function fmtStoredTimeInTz(stored: string): string {
  return fmtTimeInTz(new Date(parseStoredTime(stored)));
}

/** "2026-01-05 01:30:00" in the given time zone, or else the branch's. */
export function dbNowInTz(instant: Date = new Date(), zone?: string | null): string {
  return isValid(instant) ? formatWallClock(instant, zone) : "";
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

/** The date and time in a time zone. An unknown zone counts as UTC. */
function formatWallClock(instant: Date, zone?: string | null): string {
  const offset = tzOffsetMinutes(instant, merchantTz(zone)) ?? 0;
  const shifted = new Date(instant.getTime() + offset * 60_000);
  return shifted.toISOString().slice(0, 19).replace("T", " ");
}
