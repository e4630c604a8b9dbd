/*
 * Types whole key sequences into `pressKey` and compares the entry that results. Each key gets the
 * entry that the key before it returned. `pressKey` never alters the entry it is given, so all
 * cases can start from the shared `EMPTY_ENTRY`.
 */
import { EMPTY_ENTRY, isComplete, isRepeating, type PinKey, pressKey } from "./newPinEntry";

const typeKeys = (keys: string) =>
  [...keys].reduce((entry, key) => pressKey(entry, key as PinKey), EMPTY_ENTRY);

// With 2345⌫6C⌫, the first PIN is full after four keys, so the later ones edit only `repeated`,
// which goes from empty to 6 and back.
test.each([
  ["11111111", { ...EMPTY_ENTRY, problem: "weak" }],
  ["12341234", { ...EMPTY_ENTRY, problem: "weak" }],
  ["43214321", { ...EMPTY_ENTRY, problem: "weak" }],
  ["23452346", { ...EMPTY_ENTRY, problem: "different" }],
  ["23452345", { first: "2345", repeated: "2345" }],
  ["01230123", { first: "0123", repeated: "0123" }],
  ["12121212", { first: "1212", repeated: "1212" }],
  ["1111", { first: "1111", repeated: "" }],
  ["12⌫C⌫3", { first: "3", repeated: "" }],
  ["2345⌫6C⌫", { first: "2345", repeated: "" }],
  ["234523459C", { first: "2345", repeated: "2345" }],
])("the entry after the keys %s", (keys, entry) => expect(typeKeys(keys)).toEqual(entry));

test("the PIN must be repeated after its fourth digit, and is complete after the eighth", () => {
  expect(
    ["234", "2345", "2345234", "23452345"].map((keys) => typeKeys(keys)).map(isRepeating),
  ).toEqual([false, true, true, true]);
  expect(["2345234", "23452345"].map((keys) => isComplete(typeKeys(keys)))).toEqual([false, true]);
});

test("the next key removes the error", () => {
  // `pressKey` builds the next entry from `first` and `repeated` alone, which drops `problem`.
  expect(pressKey(typeKeys("11111111"), "2")).toEqual({ first: "2", repeated: "" });
});
