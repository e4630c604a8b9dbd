/*
 * Runs a table of amounts through the formatters, first in rupiah, then in dollars, and checks
 * which currency a passed code leads to. The cached currency outlives a test. It is therefore set
 * back to IDR each time, which the rupiah half relies on.
 */
import { setCachedCurrency } from "./currency";
import { audNum, formatCurrency, numGrouping, rp, rpNum } from "./format";

afterEach(() => setCachedCurrency("IDR"));

// 0.125 is an exact tie, so toFixed gives 0.13; 1.005 is held as slightly less and gives 1.00.
test.each([
  // amount, rupiah, dollars, with dots, with commas
  [150000.5, "Rp 150.001", "A$150,000.50", "150.001", "150,001"],
  [-987.5, "Rp -987", "-A$987.50", "-987", "-987"],
  [-9876.54, "Rp -9.877", "-A$9,876.54", "-9.877", "-9,877"],
  [0, "Rp 0", "A$0.00", "0", "0"],
  [-0.4, "Rp 0", "-A$0.40", "0", "0"],
  [999.999, "Rp 1.000", "A$1,000.00", "1.000", "1,000"],
  [0.125, "Rp 0", "A$0.13", "0", "0"],
  [1.005, "Rp 1", "A$1.00", "1", "1"],
  [Number.NaN, "Rp NaN", "A$0.00", "NaN", "NaN"],
])("formats the amount %d", (amount, rupiah, dollars, dots, commas) => {
  expect([rp(amount), rpNum(amount), audNum(amount)]).toEqual([rupiah, dots, commas]);
  expect(numGrouping(amount)).toBe(dots);
  setCachedCurrency("AUD");
  expect([rp(amount), numGrouping(amount)]).toEqual([dollars, commas]);
});

test("a given currency is used instead of the branch's, and an unknown one counts as rupiah, with one warning", () => {
  const warn = jest.spyOn(console, "warn").mockImplementation();
  setCachedCurrency("AUD");
  expect(formatCurrency(12.5, " idr ")).toBe("Rp 13");
  expect(formatCurrency(12.5, "")).toBe("A$12.50");
  expect(formatCurrency(12.5, " usd ")).toBe("Rp 13");
  expect(formatCurrency(1, "eur")).toBe("Rp 1");
  // The first unknown code sets the flag in formatCurrency, so "eur" stays silent.
  expect(warn.mock.calls).toEqual([['[currency] unknown code " usd ", fallback IDR']]);
});
