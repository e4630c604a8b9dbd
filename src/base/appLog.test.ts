/*
 * Checks the app log, whose entries can be read from the database table or from a list in the
 * store. The tests write through `logApp` and `logFailure`, then compare what `loadAppLog`
 * returns, with the newest entry first. The log is cleared before each test, because both places
 * outlast a single test.
 */
import { clearAppLog, formatLog, loadAppLog, logApp, logFailure } from "./appLog";
import { run } from "./db/database";
import { getJSON, setJSON } from "./store";

beforeEach(clearAppLog);

const loadMessages = async () => (await loadAppLog()).map(({ message }) => message);
const countListedEntries = async () => (await getJSON<unknown[]>("tamboru.applog.items"))?.length;

test("keeps the newest 200 entries, even if all are added at the same moment", async () => {
  // The numbers run from 0 to 200, so "event 0" is the one that must go. The calls overlap, so
  // none may overwrite what another has stored.
  await Promise.all(Array.from({ length: 201 }, (_, n) => logApp("info", "sync", `event ${n}`)));
  const loaded = await loadMessages();
  expect([loaded.length, loaded[0], loaded.at(-1)]).toEqual([200, "event 200", "event 1"]);
  expect(await countListedEntries()).toBe(200);

  await clearAppLog();
  expect(await loadAppLog()).toEqual([]);
});

test("writes each entry as one line, with one of three levels", async () => {
  await logApp("Peringatan", "printer", "Paper out");
  await logApp("Error", "", "Wire cut", "port 9100");
  // An unknown level such as "fatal" is written as INFO, while an empty source, as in the entry
  // before, becomes "app".
  await logApp("fatal", "shift", "Closed");
  const [closed, cut, paper] = await loadAppLog();
  expect(formatLog(await loadAppLog()).split("\n")).toEqual([
    `[${closed?.time}] INFO #shift: Closed | `,
    `[${cut?.time}] ERROR #app: Wire cut | port 9100`,
    `[${paper?.time}] WARN #printer: Paper out | `,
  ]);
});

test("the list in the store is only shown if the database has no entries", async () => {
  await logApp("info", "sync", "in both");
  await setJSON("tamboru.applog.items", [{ id: "l-1", level: "warning", message: "in the list" }]);
  expect(await loadMessages()).toEqual(["in both"]);

  // Without its table the database can give no entries, so the list takes over. An entry logged
  // after that must still appear, ahead of the older one.
  await run("DROP TABLE tr_applog");
  expect(await loadAppLog()).toMatchObject([{ level: "WARN", message: "in the list" }]);
  await logApp("info", "sync", "later");
  expect(await loadMessages()).toEqual(["later", "in the list"]);
});

test("logs the reason of a failure, without typed texts or tokens", async () => {
  const leaks = [`Unexpected token, "{"pin":"1234"}" is not JSON`, "header 'Bearer\nabc' is wrong"];
  for (const leak of leaks) logFailure("read a file", new Error(leak));
  // Waits until the entries above are stored.
  await logApp("info", "sync", "later");
  const details = (await loadAppLog()).map(({ detail }) => detail);
  // The newest comes first, so the leaks appear in reverse. Each quoted part is cut from its first
  // to its last quote, even with quotes or a line break inside.
  expect(details).toEqual(["", "header … is wrong", "Unexpected token, … is not JSON"]);
});
