import { mapPayMethodToBe } from "./backendMethod";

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
])("the backend calls %p %p", (label, expected) => {
  expect(mapPayMethodToBe(label)).toBe(expected);
});
