import { hashPin, verifyPinHash } from "./pinHash";

const record = {
  v: 1,
  iter: 2000,
  salt: "0123456789abcdef",
  hash: "2bfbadeb40a0137205f0e35ae99dc8cdd7d6d2564c51932eea9950f69749d332",
  updatedAt: "2026-01-01T00:00:00.000Z",
} as const;

test("makes the records that devices already hold", () => {
  expect(hashPin("1234", record.salt)).toEqual({
    salt: record.salt,
    hash: record.hash,
    iter: 2000,
  });
  expect(hashPin("1234").hash).not.toBe(hashPin("1234").hash);
});

test.each([
  ["1234", record, true],
  ["4321", record, false],
  ["1234", { ...record, iter: 0 }, false],
  ["1234", { ...record, salt: "" }, false],
  ["1234", null, false],
])("checks %s", (pin, stored, expected) => {
  expect(verifyPinHash(pin, stored)).toBe(expected);
});
