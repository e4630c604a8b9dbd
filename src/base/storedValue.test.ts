/*
 * Checks how a value in memory and its stored text are combined when the read ends later. A
 * replacement during the read wins, while an early update waits for the stored value. The memory
 * inside ./store outlives a test, so each test stores its own text first.
 */
import { unitStore } from "../platform/keyValue.unit";
import { createStoredValue } from "./storedValue";

function createStoredNumber(onLoaded?: (value: number) => void) {
  return createStoredValue<number>({
    key: "count",
    initial: 0,
    parse: (text) => (Number.isNaN(Number(text)) ? undefined : Number(text)),
    format: String,
    onLoaded,
  });
}

beforeEach(() => unitStore.values.clear());

test("the stored value is used once it has been read", async () => {
  unitStore.values.set("count", "5");
  const onLoaded = jest.fn();
  const count = createStoredNumber(onLoaded);
  // This get returns 0 at once and starts the read, which load then joins.
  expect(count.get()).toBe(0);
  await count.load();
  expect(count.get()).toBe(5);
  expect(onLoaded).toHaveBeenCalledWith(5, "5");
});

test.each([
  ["a call of set", (count: ReturnType<typeof createStoredNumber>) => count.set(7), 7, "7"],
  [
    "a call of clear",
    (count: ReturnType<typeof createStoredNumber>) => count.clear(),
    0,
    undefined,
  ],
])("%s during the read replaces what was stored", async (_name, change, value, stored) => {
  unitStore.values.set("count", "5");
  const count = createStoredNumber();
  const loading = count.load();
  // Both calls mark the value as replaced, so the pending read drops its 5.
  change(count);
  await loading;
  expect(count.get()).toBe(value);
  expect(unitStore.values.get("count")).toBe(stored);
});

test("a stored text that can't be parsed is ignored", async () => {
  unitStore.values.set("count", "many");
  const count = createStoredNumber();
  await count.load();
  expect(count.get()).toBe(0);
});

test("a change that is made while the store fails is applied to the stored value later", async () => {
  unitStore.values.set("count", "5");
  const count = createStoredNumber();
  unitStore.refuses = true;
  await count.update((value) => value + 1);
  expect(count.get()).toBe(1);
  // The update couldn't read the 5, so its change is waiting. A second failed read must not lose
  // it.
  await count.load();
  unitStore.refuses = false;
  expect(unitStore.values.get("count")).toBe("5");
  // Now the change runs on the stored 5 and gives 6. Writing the 1 from memory would have lost the
  // 5.
  await count.load();
  expect(count.get()).toBe(6);
  expect(unitStore.values.get("count")).toBe("6");
});
