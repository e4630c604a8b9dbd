import { isMarketplaceMode, normalizeMethod, normalizeSalesMode, toCashierMode } from "./saleNames";

test.each([
  ["CASH", "Tunai"],
  ["Debit BCA", "Debit"],
  ["kredit mandiri", "Kredit"],
  ["Go-Pay", "GoPay"],
  ["Non-Sales", "Non-Penjualan"],
  ["kartu kredit", "kartu kredit"],
  [" tunai ", " tunai "],
  ["constructor", "constructor"],
])("the method %p is stored as %p", (label, name) => {
  expect(normalizeMethod(label)).toBe(name);
});

test.each([
  ["", "DINE_IN"],
  ["Dine - In", "DINE_IN"],
  ["Take Away", "TAKEAWAY"],
  ["bawa pulang", "TAKEAWAY"],
  ["TA", "TAKEAWAY"],
  ["TA order", "TA_ORDER"],
  ["Ojek Online", "DELIVERY"],
  ["DEL/2", "DELIVERY"],
  ["GoFood", "GOFOOD"],
  ["Qel Order", "QEL"],
  ["In Store Order", "IN_STORE_ORDER"],
])("the mode %p is stored as %p", (label, mode) => {
  expect(normalizeSalesMode(label)).toBe(mode);
});

test.each([
  "DINE IN",
  "TAKE AWAY",
  "GOFOOD",
  "IN STORE ORDER",
  "IN STORE SERVICE",
  // A sales mode that the merchant has added.
  "DELIVERY",
])("the cashier screen shows a stored sale in %p with the same mode", (mode) => {
  expect(toCashierMode(normalizeSalesMode(mode))).toBe(mode);
});

test("a delivery platform is recognised in any letter case", () => {
  expect(["grab express", "Qel Order", "DELIVERY", undefined].map(isMarketplaceMode)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
