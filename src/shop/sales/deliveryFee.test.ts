import { calculateDeliveryFee, defaultOngkirForMode } from "./deliveryFee";

const schedule = { base: 5_000, perKm: 2_000, min: 8_000, max: 10_000 };

test.each([
  ["cut to the highest", 3.2, schedule, 10_000],
  ["raised to the least", 0, schedule, 8_000],
  ["between the two", 2, schedule, 9_000],
  ["the highest below the least", 0, { ...schedule, max: 6_000 }, 6_000],
  ["no distance", Number.NaN, schedule, 0],
  ["a distance below nothing", -1, schedule, 0],
  ["nothing set", 3, { base: null, perKm: null, min: null, max: null }, 0],
])("%s", (_name, distance, set, fee) => {
  expect(calculateDeliveryFee(distance, set)).toBe(fee);
});

test("a bill starts with what the merchant has set", () => {
  expect(defaultOngkirForMode("DELIVERY", schedule)).toBe(5_000);
  expect(defaultOngkirForMode("GOFOOD")).toBe(0);
});
