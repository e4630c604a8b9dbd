import { setCachedCurrency } from "../money/currency";
import {
  dbNowInTz,
  dbNowLocal,
  fmtClock,
  fmtClockHM,
  fmtDate,
  fmtDateInTz,
  fmtDateWithWeekday,
  fmtDayMonth,
  fmtDayMonthYear,
  fmtLongDate,
  fmtMomentInTz,
  fmtSalesDateInTz,
  fmtShift,
  fmtTime,
  fmtTimeInTz,
} from "./format";
import { getTimezoneShort, parseStoredTime, setCachedTimezone } from "./zone";

const newYear = new Date("2026-01-04T18:30:00Z");

beforeEach(() => {
  setCachedCurrency("IDR");
  setCachedTimezone("Asia/Jakarta");
});

test.each([
  ["Asia/Jakarta", "WIB", "2026-01-05 01:30:00"],
  ["Australia/Perth", "AWST", "2026-01-05 02:30:00"],
  // The abbreviation doesn't change in daylight saving time.
  ["Australia/Sydney", "AEST", "2026-01-05 05:30:00"],
  ["Europe/Paris", "Europe/Paris", "2026-01-04 19:30:00"],
])("shows the time in %s", (zone, short, clock) => {
  expect(setCachedTimezone(zone)).toBe(zone);
  expect(getTimezoneShort()).toBe(short);
  expect(dbNowInTz(newYear)).toBe(clock);
  expect(fmtTimeInTz(newYear)).toBe(clock.slice(11, 16));
});

test("midnight is hour 00 of the new day", () => {
  expect(dbNowInTz(new Date("2026-01-04T17:00:00.999Z"))).toBe("2026-01-05 00:00:00");
});

test("fmtDate uses the device's time zone, and fmtDateInTz the branch's time zone and language", () => {
  const evening = new Date("2026-06-30T17:30:00Z");
  expect(fmtDate(evening, "en")).toBe("30 Jun 2026");
  expect(fmtDateInTz(evening, "en")).toBe("1 July 2026");
  expect(fmtDateInTz(evening, "id")).toBe("1 Jul 2026");
  setCachedCurrency("AUD");
  expect(fmtDateInTz(evening, "id")).toBe("1 July 2026");
});

test.each([
  [fmtMomentInTz, "5 Jan 2026 01:30", "5 Jan 2026 01:30"],
  [fmtDayMonth, "5 Jan", "Jan 5"],
  [fmtDayMonthYear, "5 Jan 2026", "Jan 5, 2026"],
  [fmtDateWithWeekday, "Senin, 5 Jan 2026", "Monday, Jan 5, 2026"],
  [fmtLongDate, "Senin, 5 Januari 2026", "Monday, January 5, 2026"],
  [fmtClock, "01.30", "01:30 AM"],
  [fmtClockHM, "01:30", "01:30 AM"],
])("%p formats a time in the branch's time zone", (format, id, en) => {
  const plain = (text: string) => text.replace(/\s/g, " ");
  expect([format(newYear, "id"), format(newYear, "en")].map(plain)).toEqual([id, en]);
});

test("a shift's time without a time zone is read in the branch's time zone", () => {
  const shown = ["2026-01-04T18:30:00Z", "2026-01-05 01:30:00"].map((at) => fmtShift(at));
  expect(shown).toEqual(["5 Jan 2026 · 01:30", "5 Jan 2026 · 01:30"]);
  expect([fmtShift(null), fmtShift("yesterday")]).toEqual(["-", "yesterday"]);
});

test.each(["Australia/Sydney", "Australia/Adelaide", "Australia/Lord_Howe"])(
  "a stored time in %s is read correctly before and after each change of the clocks",
  (zone) => {
    setCachedTimezone(zone);
    const stored = ["04-03 23:30", "04-04 03:15", "10-02 23:30", "10-03 03:15"].map(
      (time) => `2027-${time}:00`,
    );
    expect(stored.map((each) => dbNowInTz(new Date(parseStoredTime(each))))).toEqual(stored);
  },
);

test("an unknown time zone isn't set but replaced with the currency's usual one; formatters that get one use the device's date and UTC", () => {
  expect(setCachedTimezone("Mars/Base")).toBe("Asia/Jakarta");
  setCachedCurrency("AUD");
  expect(setCachedTimezone("")).toBe("Australia/Perth");
  expect(fmtDateInTz(newYear, "en", "Mars/Base")).toBe("4 Jan 2026");
  expect(fmtTimeInTz(newYear, "Mars/Base")).toBe("18:30");
});

test("an invalid time is shown as a dash or not at all", () => {
  const invalidTime = new Date("");
  expect([
    fmtDate(invalidTime),
    fmtTime(invalidTime),
    dbNowLocal(invalidTime),
    dbNowInTz(invalidTime),
  ]).toEqual(["-", "", "", ""]);
  expect(fmtSalesDateInTz("")).toEqual({ date: "-", time: "" });
});
