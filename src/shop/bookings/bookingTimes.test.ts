import { minutesSinceMidnight } from "./bookingTimes";

test.each([
  ["19.30", "19:30"],
  ["7", "7:00"],
  ["7:30PM", "19:30"],
  ["7.30 am", "7:30"],
  ["12 pm", "12:00"],
  ["19.30 malam", "19:30"],
  ["11 malam", "23:00"],
  ["6 pagi", "6:00"],
  ["11 siang", "11:00"],
  ["1 siang", "13:00"],
  ["5 sore", "17:00"],
  // These are in the night after the booked day.
  ["12 am", null],
  ["12 malam", null],
  ["1 malam", null],
  ["1 am", null],
  ["19:30 am", null],
  ["7 people", null],
  ["after lunch", null],
])("a booking for %j is for %s", (typed, clockTime) => {
  const [hours, minutes] = clockTime?.split(":").map(Number) ?? [];
  const expected = hours === undefined ? null : hours * 60 + (minutes ?? 0);
  expect(minutesSinceMidnight(typed)).toBe(expected);
});
