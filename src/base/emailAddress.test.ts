import { isValidEmail } from "./emailAddress";

test.each([
  [" sari@kopi.id ", true],
  ["sari@kopi.i", false],
  ["sari@kopi", false],
  ["sari dewi@kopi.id", false],
  ["sari@dewi@kopi.id", false],
])("%p is a valid email address: %p", (text, expected) => {
  expect(isValidEmail(text)).toBe(expected);
});
