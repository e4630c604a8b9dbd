import { mapPayMethodToBe } from "./backendMethod";
import { isCash } from "./isCash";

test.each([
  ["cash", true],
  ["TUNAI", true],
  ["CASH_ON_COUNTER", true],
  ["QRIS + Tunai", true],
  ["Non-Tunai", false],
  ["Non Tunai", false],
  ["Non-Cash", false],
  ["EDC BCA", false],
  ["", false],
  [null, false],
])("the drawer and the backend agree whether %p is cash: %p", (method, expected) => {
  expect(isCash(method)).toBe(expected);
  expect(mapPayMethodToBe(method ?? "") === "CASH_ON_COUNTER").toBe(expected);
});

test.each(["Non-Tunai", "Non-Cash"])("%s is sent to the backend as a card payment", (method) => {
  expect(mapPayMethodToBe(method)).toBe("CARD_ON_COUNTER");
});
