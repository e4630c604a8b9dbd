/*
 * Checks typed amounts, typed counts and Indonesian number words. Key by key, the shown text is
 * read again with the next key added, so it must keep its meaning. Only the amounts depend on the
 * cached currency.
 */
import { setCachedCurrency } from "./currency";
import { sebut } from "./inWords";
import { cleanTypedCount, formatTypedAmount, readTypedAmount } from "./typedAmount";

test.each([
  ["IDR", "300000", 300_000, "300.000"],
  ["IDR", "1.200", 1200, "1.200"],
  ["IDR", "Rp 05", 5, "5"],
  ["IDR", "", 0, ""],
  ["AUD", "200.00", 200, "200."],
  ["AUD", "1,295.75", 1295, "1,295."],
  ["AUD", ".5", 0, "0."],
  ["AUD", "12345678901234567890", 123_456_789_012_345, "123,456,789,012,345"],
] as const)("reads and shows an amount typed in %s: %j", (currency, typed, amount, shown) => {
  setCachedCurrency(currency);
  expect(readTypedAmount(typed)).toBe(amount);
  expect(formatTypedAmount(typed)).toBe(shown);
});

test("cents that are typed key by key don't become dollars", () => {
  setCachedCurrency("AUD");
  // The field goes "7", "75", "75." and stays there for 5 and 0. Without the kept point, the next
  // key would make 755.
  const field = [..."75.50"].reduce((shown, key) => formatTypedAmount(shown + key), "");
  expect(readTypedAmount(field)).toBe(75);
});

test.each([
  ["12", "12"],
  ["1.5", "1."],
  ["1,5", "1."],
  [".5", "0."],
  ["", ""],
])("the number of pieces %j is the same when it is typed key by key", (typed, shown) => {
  expect(cleanTypedCount(typed)).toBe(shown);
  expect([...typed].reduce((field, key) => cleanTypedCount(field + key), "")).toBe(shown);
});

test.each([
  [1, "satu"],
  [12, "dua belas"],
  [115, "seratus lima belas"],
  [1001, "seribu satu"],
  [50_000, "lima puluh ribu"],
  [150_000, "seratus lima puluh ribu"],
  [1_250_000, "satu juta dua ratus lima puluh ribu"],
  [2_000_005, "dua juta lima"],
  [1_000_000_000_000, "seribu miliar"],
])("writes %d in Indonesian words", (amount, words) => {
  // 1,250,000 splits into 1 juta and 250,000, which splits again into 250 ribu; a remainder of 0
  // adds no word.
  expect(sebut(amount)).toBe(words);
});
