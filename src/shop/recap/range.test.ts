/** @jest-environment ./tests/unit/deviceInSydney.js */
import { rangeBounds } from "./range";

afterEach(() => jest.useRealTimers());

test("periods begin and end at midnight by the device's clock, also around a change of the clocks", () => {
  jest.useFakeTimers({ now: new Date("2027-04-04T10:00:00+10:00") });
  const beginOfDay = new Date("2027-04-04T00:00:00+11:00").toISOString();
  const endOfDay = new Date("2027-04-05T00:00:00+10:00").toISOString();
  expect(rangeBounds("Hari Ini")).toEqual({ since: beginOfDay, until: endOfDay });
  jest.setSystemTime(new Date("2027-04-10T10:00:00+10:00"));
  expect(rangeBounds("7 Hari").since).toBe(beginOfDay);
});
