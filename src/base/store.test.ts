/*
 * Checks that values and changes survive slow reads, refused writes and simultaneous updates. The
 * device store is emptied before each test, but the maps inside ./store live on. Each test
 * therefore uses keys of its own.
 */
import { setAppActive } from "../platform/appState.unit";
import { unitStore } from "../platform/keyValue.unit";
import { getItem, getJSON, removeItem, setItem, setJSON, updateJSON } from "./store";

beforeEach(() => {
  unitStore.values.clear();
  unitStore.refuses = false;
  unitStore.gate = Promise.resolve();
});

test("a key that is removed during a read stays removed", async () => {
  unitStore.values.set("printer", "x");
  let open = () => {};
  unitStore.gate = new Promise((resolve) => {
    open = resolve;
  });
  const read = getItem("printer");
  // The removal raises the key's change count while the read is pending. The read then doesn't put
  // its old text in memory, where a later getItem would find it.
  const removal = removeItem("printer");
  open();
  await Promise.all([read, removal]);
  expect(await getItem("printer")).toBeNull();
});

test("a value that couldn't be stored is kept in memory, unless the store has another one", async () => {
  unitStore.values.set("old", "stored");
  unitStore.refuses = true;
  await setItem("new", "written");
  await setItem("old", "written");
  expect(await getItem("new")).toBe("written");
  unitStore.refuses = false;
  expect(await getItem("new")).toBe("written");
  // Reading doesn't repeat the refused write, so the older stored text wins.
  expect(await getItem("old")).toBe("stored");
});

test("writes that have failed are repeated with the next change, and when the app goes to the background", async () => {
  unitStore.values.set("session", "budi");
  for (const retryWrites of [() => setItem("other", "x"), () => setAppActive(false)]) {
    unitStore.refuses = true;
    await removeItem("session");
    await setItem("terminal", "old");
    // Only the last refused change of a key is kept, so "old" isn't repeated.
    void setItem("terminal", "new");
    await removeItem("none");
    unitStore.refuses = false;
    await retryWrites();
    // The app state listener doesn't wait for its writes, so they get 10 ms to end.
    await new Promise((resolve) => setTimeout(resolve, 10));
    expect(unitStore.values.has("session")).toBe(false);
    expect(unitStore.values.get("terminal")).toBe("new");
    // Gives the second round a session to remove again.
    unitStore.values.set("session", "siti");
  }
  setAppActive(true);
});

test("JSON that can't be read returns the fallback, and a value that can't be written stores nothing", async () => {
  unitStore.values.set("broken", "{");
  unitStore.values.set("null", "null");
  expect(await getJSON("broken", 7)).toBe(7);
  expect(await getJSON("null", 7)).toBeNull();
  const cycle: { self?: unknown } = {};
  cycle.self = cycle;
  await setJSON("cycle", cycle);
  expect(await getItem("cycle")).toBeNull();
});

test("several changes of one key at once all take effect, even if one of them fails", async () => {
  const add = (entry: number) => updateJSON<number[]>("list", [], (list) => [...list, entry]);
  // This is queued first: the adds must still run after its rejection, each on the list that the
  // previous one has stored.
  const failing = updateJSON("list", [], () => {
    throw new Error("no");
  });
  await Promise.all([add(1), add(2), failing.catch(() => {}), add(3)]);
  expect(await getJSON("list")).toEqual([1, 2, 3]);
});
