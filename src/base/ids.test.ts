/*
 * Checks exact ids by replacing the global crypto object with fixed bytes and the clock with a
 * fixed time; both are restored after each test.
 */
import { randomHex, uuidv7 } from "./ids";

const realCrypto = globalThis.crypto;

function mockRandomBytes(...bytes: number[]) {
  const getRandomValues = (target: Uint8Array) => {
    // A typed array's set throws if the source is longer than the target, as with the empty target
    // of randomHex(0), hence the cut.
    target.set(bytes.slice(0, target.length));
    return target;
  };
  Object.defineProperty(globalThis, "crypto", { value: { getRandomValues }, configurable: true });
}

afterEach(() => {
  Object.defineProperty(globalThis, "crypto", { value: realCrypto, configurable: true });
  jest.restoreAllMocks();
});

test("an id contains the time, the version and random bits", () => {
  jest.spyOn(Date, "now").mockReturnValue(1767551400123);
  mockRandomBytes(0xff, 1, 0xff, 2, 3, 4, 5, 6, 7, 8);
  // The first 0xff keeps its low four bits after the version 7, giving 7f; the second keeps six
  // bits under 0x80, giving bf.
  expect(uuidv7()).toBe("019b8a45-f8bb-7f01-bf02-030405060708");
});

test("random digits keep their leading zeros and have the wanted length", () => {
  mockRandomBytes(0x0a, 0xb1, 0xc2);
  expect(randomHex(5)).toBe("0ab1c");
  expect(randomHex(0)).toBe("");
});

test("without a secure random source ids are still created, with a warning each time", () => {
  Object.defineProperty(globalThis, "crypto", { value: undefined, configurable: true });
  const warn = jest.spyOn(console, "warn").mockImplementation();
  const ids = new Set(Array.from({ length: 50 }, uuidv7));
  expect(ids.size).toBe(50);
  expect(warn).toHaveBeenCalledTimes(50);
  expect(warn.mock.calls[0]?.[0]).toContain("[uuidv7]");
});
