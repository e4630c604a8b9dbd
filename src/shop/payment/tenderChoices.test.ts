import { setCachedCurrency } from "../../base/money/currency";
import { mapPayMethodToBe } from "../sales/backendMethod";
import { CARDS } from "../sales/methodLabel";
import { WALLETS } from "../sales/wallets";
import { cashSuggestions } from "./tenderChoices";

test.each([
  ["IDR", 47_500, [50_000, 60_000, 80_000, 130_000]],
  ["IDR", 123_000, [130_000, 140_000, 150_000, 200_000]],
  ["AUD", 70, [80, 90, 100, 150]],
  ["AUD", 6, [10, 20, 50, 100]],
] as const)("for %s %d, the suggested amounts of cash are %j", (currency, remaining, offered) => {
  setCachedCurrency(currency);
  expect(cashSuggestions(remaining)).toEqual(offered);
});

// If the backend had no name for a method, it would never get the payment.
test.each([
  ...WALLETS.map(({ id }) => [id, "QRIS"]),
  ...CARDS.map(({ id }) => [id, "CARD_ON_COUNTER"]),
])("the backend's name for the payment method %s is %s", (method, name) => {
  expect(mapPayMethodToBe(method)).toBe(name);
});
