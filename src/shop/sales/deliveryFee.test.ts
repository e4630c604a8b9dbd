import { calculateDeliveryFee, defaultOngkirForMode } from "./deliveryFee";

const schedule = { base: 5_000, perKm: 2_000, min: 8_000, max: 10_000 };

test.each([
  ["a fee above the maximum is lowered to it", 3.2, schedule, 10_000],
  ["a fee below the minimum is raised to it", 0, schedule, 8_000],
  ["a fee between minimum and maximum stays", 2, schedule, 9_000],
  ["the maximum counts if it is below the minimum", 0, { ...schedule, max: 6_000 }, 6_000],
  ["without a distance there is no fee", Number.NaN, schedule, 0],
  ["a negative distance costs nothing", -1, schedule, 0],
  ["without settings there is no fee", 3, { base: null, perKm: null, min: null, max: null }, 0],
])("%s", (_name, distance, set, fee) => {
  expect(calculateDeliveryFee(distance, set)).toBe(fee);
});

test("a new bill has the merchant's delivery fee, or else the default of its mode", () => {
  expect(defaultOngkirForMode("DELIVERY", schedule)).toBe(5_000);
  expect(defaultOngkirForMode("GOFOOD")).toBe(0);
});
