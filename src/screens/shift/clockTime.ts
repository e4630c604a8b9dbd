import type { Lang } from "../../base/i18n/language";

const localeOf = (lang: Lang) => (lang === "en" ? "en-US" : "id-ID");

/** "07.01" as "07:01", in English with AM or PM. */
export function fmtClockHM(time: Date, lang: Lang): string {
  return time
    .toLocaleTimeString(localeOf(lang), { hour: "2-digit", minute: "2-digit" })
    .replaceAll(".", ":");
}

/** "Rabu, 23 Desember 2026". */
export function fmtLongDate(time: Date, lang: Lang): string {
  return time.toLocaleDateString(localeOf(lang), {
    weekday: "long",
    day: "numeric",
    month: "long",
    year: "numeric",
  });
}
