import { unitStore } from "../platform/keyValue.unit";
import { createStoredValue } from "./storedValue";

function createNumber(onLoaded?: (value: number) => void) {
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
  const count = createNumber(onLoaded);
  expect(count.get()).toBe(0);
  await count.load();
  expect(count.get()).toBe(5);
  expect(onLoaded).toHaveBeenCalledWith(5, "5");
});

test.each([
  ["a call of set", (count: ReturnType<typeof createNumber>) => count.set(7), 7, "7"],
  ["a call of clear", (count: ReturnType<typeof createNumber>) => count.clear(), 0, undefined],
])("%s during the read replaces what was stored", async (_name, change, value, stored) => {
  unitStore.values.set("count", "5");
  const count = createNumber();
  const loading = count.load();
  change(count);
  await loading;
  expect(count.get()).toBe(value);
  expect(unitStore.values.get("count")).toBe(stored);
});

test("a stored text that can't be parsed is ignored", async () => {
  unitStore.values.set("count", "many");
  const count = createNumber();
  await count.load();
  expect(count.get()).toBe(0);
});

test("a change that is made while the store fails is applied to the stored value later", async () => {
  unitStore.values.set("count", "5");
  const count = createNumber();
  unitStore.refuses = true;
  await count.update((value) => value + 1);
  expect(count.get()).toBe(1);
  await count.load();
  unitStore.refuses = false;
  expect(unitStore.values.get("count")).toBe("5");
  await count.load();
  expect(count.get()).toBe(6);
  expect(unitStore.values.get("count")).toBe("6");
});
