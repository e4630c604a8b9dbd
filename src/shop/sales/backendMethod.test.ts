import { mapPayMethodToBe, toBackendPayments } from "./backendMethod";

test.each([
  ["Tunai", "CASH_ON_COUNTER"],
  ["Cash", "CASH_ON_COUNTER"],
  ["GoPay + Tunai", "CASH_ON_COUNTER"],
  ["Non Tunai", "CARD_ON_COUNTER"],
  ["EDC BCA", "CARD_ON_COUNTER"],
  ["Kartu Debit", "CARD_ON_COUNTER"],
  ["ovo", "QRIS"],
  ["Online", "QRIS"],
  ["Split Bill", "SPLIT"],
  ["Compliment", "COMPLIMENT"],
  ["Kompliment", "COMPLIMENT"],
  ["Deposit", null],
  ["", null],
])("the backend's name for %p is %p", (label, expected) => {
  expect(mapPayMethodToBe(label)).toBe(expected);
});

test.each<[string, Record<string, number>, string | undefined]>([
  ["cash", {}, "CASH_ON_COUNTER"],
  ["qris", { Tunai: 40_000, qris: 60_000 }, "SPLIT"],
  ["debit", { "EDC BCA": 40_000, debit: 60_000 }, "CARD_ON_COUNTER"],
  ["cash", { deposit: 40_000, cash: 60_000 }, "SPLIT"],
  ["cash", { qris: 100_000, cash: 0 }, "QRIS"],
  ["cash", { deposit: 100_000, cash: 0 }, undefined],
  ["deposit", { cash: 40_000, deposit: 60_000 }, "SPLIT"],
  ["nonsales", { qris: 40_000, nonsales: 60_000 }, "SPLIT"],
  ["nonsales", { deposit: 40_000, nonsales: 60_000 }, undefined],
])("a sale closed by %s and paid with %j is settled as %s", (closedWith, paid, expected) => {
  const payments = Object.entries(paid).map(([method, amount]) => ({ method, amount }));
  expect(toBackendPayments(closedWith, payments)?.method).toBe(expected);
});

test("a refund is taken off cash first, then off the other payments", () => {
  const paid = { deposit: 20_000, qris: 50_000, Tunai: 30_000 };
  const tenders = Object.entries(paid).map(([method, amount]) => ({ method, amount }));
  const settled = toBackendPayments("Tunai", [...tenders, { method: "Refund", amount: -40_000 }]);
  expect(settled?.payments).toEqual([
    { method: "deposit", amount: 20_000 },
    { method: "QRIS", amount: 40_000 },
  ]);
});
