/*
 * Checks that PIN hashes stay compatible with stored ones, and that the native hasher and the
 * JavaScript rounds can stand in for each other. The mocked hasher returns undefined unless a test
 * gives it a single result, so the JavaScript rounds run by default.
 */
import { readFileSync } from "node:fs";
import type { NativePinHasher } from "../platform/nativePinHasher.types";
import { hashPin, verifyPinHash } from "./pinHash";

const mockHash = jest.fn<string | undefined, Parameters<NativePinHasher["hash"]>>();
// Jest moves this call above the imports. The arrow function looks up `mockHash` only when a hash
// is made, by which time the constant exists.
jest.mock("../platform/nativePinHasher", () => ({
  nativePinHasher: { hash: (...call: Parameters<typeof mockHash>) => mockHash(...call) },
}));

const record = {
  v: 1,
  iter: 2000,
  salt: "0123456789abcdef",
  hash: "2bfbadeb40a0137205f0e35ae99dc8cdd7d6d2564c51932eea9950f69749d332",
  updatedAt: "2026-01-01T00:00:00.000Z",
} as const;

test("makes the same hashes as earlier versions", () => {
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
])("checks the PIN %s against a stored hash", (pin, stored, expected) => {
  expect(verifyPinHash(pin, stored)).toBe(expected);
});

test.each(readFileSync("modules/pins/hashes.txt", "utf8").trim().split("\n"))(
  "the JavaScript hash equals that of the native module: %s",
  (example) => {
    // A line holds the rounds, salt, PIN and hash, separated by single spaces.
    const [iter, salt = "", pin = "", hash = ""] = example.split(" ");
    expect(verifyPinHash(pin, { ...record, hash, salt, iter: Number(iter) })).toBe(true);
  },
);

test("the native module makes the hash; if it fails, JavaScript does", () => {
  mockHash.mockReturnValueOnce("native");
  expect(hashPin("1234", record.salt).hash).toBe("native");
  expect(mockHash).toHaveBeenLastCalledWith("1234", record.salt, 2000);
  mockHash.mockImplementationOnce(() => {
    throw new Error("no module");
  });
  // This call uses up the throwing mock, and must still reach the stored hash.
  expect(verifyPinHash("1234", record)).toBe(true);
});
