import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { getLastSyncMs, getWatermark } from "../../backend/outbox/syncState";
import { clearAppLog, loadAppLog } from "../../base/appLog";
import { initDb, query, run, withTransaction } from "../../base/db/database";
import { buildSettings } from "../../platform/buildSettings";
import { getTerminal, setTerminal } from "../../session/binding";
import { setServerEnv } from "../../session/server";
import { loadOrAwaitFirstSales, pullLatestSales, pullMaster } from "./pullMaster";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await initDb();
  for (const table of ["tr_sync", "ms_member", "ms_voucher", "tr_saleshead", "tr_salesmenu"]) {
    await run(`DELETE FROM ${table}`);
  }
});
afterEach(() => backend.close());

const createList = <T>(count: number, make: (n: number) => T) =>
  Array.from({ length: count }, (_, n) => make(n));

const MEMBERS = "GET main/get-member";

test("a list that was cut at its limit is requested again with a higher one, but a long history isn't", async () => {
  const members = createList(320, (n) => ({ memberId: n, name: `Guest ${n}` }));
  const sales = createList(200, (n) => ({ salesNum: `TRX-${n}` }));
  backend.answerNext(MEMBERS, { body: { data: { items: members.slice(0, 200) } } });
  backend.answerNext(MEMBERS, { body: { data: { items: members } } });
  backend.answerNext("GET main/get-sales", { body: sales });

  const { total, per } = await pullMaster(["sales", "no such thing", "member"]);

  expect({ total, per }).toEqual({ total: 520, per: { member: 320, sales: 200 } });
  const limits = backend.requests.map(({ path, query }) => [path, query.limit, query.branchId]);
  expect(limits).toEqual([
    ["main/get-member", "200", "B001"],
    ["main/get-member", "400", "B001"],
    ["main/get-sales", "200", "B001"],
  ]);
  expect(await query("SELECT COUNT(*) AS n FROM ms_member")).toEqual([{ n: 320 }]);

  const later = createList(260, (n) => ({ salesNum: `TRY-${n}` }));
  backend.answerNext("GET main/get-sales", { body: later.slice(0, 200) });
  backend.answerNext("GET main/get-sales", { body: later });
  expect((await pullMaster(["sales"])).total).toBe(260);
});

test.each<[string, ScriptedAnswer, isDone: boolean]>([
  ["refused", { status: 400 }, true],
  ["cut off", { drop: "before" }, false],
  ["answered with 503", { status: 503 }, false],
  ["refused after a sign-out", { status: 401 }, false],
  ["answered without data", { body: { success: true, data: null } }, false],
])(
  "if the request with a higher limit is %s, the shorter answer is used",
  async (_, fault, isDone) => {
    const members = createList(200, (n) => ({ memberId: n }));
    backend.answerNext(MEMBERS, { body: members });
    backend.answerNext(MEMBERS, fault);
    // The backend ignores the page number and returns the same rows.
    backend.answerNext(MEMBERS, { body: members });
    expect((await pullMaster(["member"])).per).toEqual({ member: 200 });
    expect((await getWatermark("member")).pull !== "").toBe(isDone);
  },
);

test("every page is requested if the backend returns at most 200 rows and no total", async () => {
  const members = createList(430, (n) => ({ memberId: n }));
  const cut = (from: number) => ({ body: members.slice(from, from + 200) });
  for (const answer of [cut(0), { status: 400 }, cut(200), cut(400)]) {
    backend.answerNext(MEMBERS, answer);
  }
  expect((await pullMaster(["member"])).per).toEqual({ member: 430 });
  const pages = backend.requests.map(({ query: { limit, page = "1" } }) => `${limit}: ${page}`);
  expect(pages).toEqual(["200: 1", "400: 1", "200: 2", "200: 3"]);
});

const page = (totalRecords: number, pageCount: number | undefined, ...ids: number[]) => ({
  body: { data: { totalRecords, pageCount, items: ids.map((memberId) => ({ memberId })) } },
});

test.each([
  ["stays as it is", [page(5, 3, 1, 2), page(5, 3, 3, 4), page(5, 3, 5)], 5, true],
  ["has no number of pages", [page(3, undefined, 1, 2), page(3, undefined, 3)], 3, true],
  ["grows during the pull", [page(4, 2, 1, 2), page(5, 3, 3, 4), page(5, 3, 5)], 5, true],
  ["ends earlier than announced", [page(9, 5, 1, 2), page(9, 5)], 2, true],
  ["has a row that moves to its end", [page(4, 2, 1, 2), page(4, 2, 4, 1)], 3, false],
  ["loses a row", [page(4, 2, 1, 2), page(3, 2, 4)], 3, false],
  ["repeats its last page for ever", [page(9, 5, 1, 2), page(9, 5, 3), page(9, 5, 3)], 3, false],
])("the pull of a list that %s", async (_, pages, known, isDone) => {
  for (const each of pages) backend.answerNext(MEMBERS, each);
  await pullMaster(["member"]);
  expect(await query("SELECT COUNT(*) AS n FROM ms_member")).toEqual([{ n: known }]);
  expect(backend.requests.map(({ query }) => query.page)).toEqual(
    pages.map((_, index) => (index === 0 ? undefined : String(index + 1))),
  );
  expect((await getWatermark("member")).pull !== "").toBe(isDone);
});

test("if a later page fails, the pull fails, and the next one starts from the same time", async () => {
  backend.answerNext(MEMBERS, page(4, 2, 1, 2));
  backend.answerNext(MEMBERS, { status: 503 });
  await expect(pullMaster(["member"])).rejects.toThrow("Pull member: HTTP 503");
  expect(await query("SELECT id FROM ms_member")).toEqual([{ id: "1" }, { id: "2" }]);
  expect((await pullMaster(["member"])).total).toBeGreaterThan(200);
});

test("a backend without pages is asked for more rows at once", async () => {
  const ids = createList(320, (n) => n);
  const cut = page(320, 2, ...ids.slice(0, 200));
  for (const answer of [cut, cut, page(320, 1, ...ids)]) backend.answerNext(MEMBERS, answer);
  expect((await pullMaster(["member"])).total).toBe(320);
  expect((await getWatermark("member")).pull).not.toBe("");
});

test("an answer without a list changes nothing, and the next pull requests all rows again", async () => {
  backend.answerNext(MEMBERS, { body: { success: true, data: null } });
  await pullMaster(["member"]);
  expect((await pullMaster(["member"])).total).toBeGreaterThan(200);
});

test("the next pull requests the changes since the last request", async () => {
  backend.answerNext(MEMBERS, { body: [{ memberId: 1 }], delayMs: 30 });
  const before = Date.now();
  await pullMaster(["member"]);
  const { pull } = await getWatermark("member");
  // The till may take the backend's time, which has whole seconds and is late on a busy machine.
  expect(Date.parse(pull)).toBeGreaterThan(before - 5000);
  expect(Date.now() - Date.parse(pull)).toBeGreaterThanOrEqual(30);
  expect(getLastSyncMs()).toBeGreaterThanOrEqual(before);

  // After a failed answer, whatever its status, the next pull uses the same time again.
  backend.answerNext(MEMBERS, { body: { success: false, message: "busy" } });
  backend.answerNext(MEMBERS, { body: [] });
  await pullMaster(["member"]);
  await pullMaster(["member"]);
  expect(backend.requests.map(({ query }) => query.since)).toEqual([undefined, pull, pull]);
});

test("everything is pulled again after the device has moved to another branch", async () => {
  backend.answerAlways(MEMBERS, { body: [] });
  await pullMaster(["member"]);
  setTerminal({ ...getTerminal(), branchId: "B002" });
  await pullMaster(["member"]);
  await pullMaster(["member"]);
  const since = backend.requests.map(({ query }) => query.since !== undefined);
  expect(since).toEqual([false, false, true]);
});

test.each<[ScriptedAnswer, string, lists: string[]]>([
  [{ status: 503 }, "Pull user: HTTP 503", ["useraccess", "table", "station", "paymentmethod"]],
  [{ status: 401 }, "Pull user: HTTP 401", []],
  [{ status: 429 }, "Pull user: HTTP 429", []],
  [{ drop: "before" }, "fetch failed", []],
])(
  "a refused list doesn't stop the other lists, but a lost connection or session does: %j",
  async (answer, message, lists) => {
    backend.answerAlways("*", { body: [] });
    backend.answerAlways("GET main/get-user", answer);
    const wanted = ["branchsettings", "user", "useraccess", "table", "station", "paymentmethod"];
    await expect(pullMaster(wanted)).rejects.toThrow(message);
    const marks = await query<{ syncType: string }>(
      "SELECT syncType FROM tr_sync WHERE pullDateTime <> '' ORDER BY rowid",
    );
    expect(marks.map(({ syncType }) => syncType)).toEqual(["branchsettings", ...lists]);
  },
);

test("during an outage, the same failure is logged once for each list", async () => {
  await clearAppLog();
  for (const failing of [["sales"], ["sales", "table"]]) {
    const ends = failing.map((list) =>
      backend.answerAlways(`GET main/get-${list}`, { status: 503 }),
    );
    for (const list of ["sales", "table", "sales", "table"]) {
      await pullMaster([list]).catch(() => null);
    }
    for (const end of ends) end();
  }
  expect((await loadAppLog()).map(({ detail }) => detail)).toEqual([
    "Pull table: HTTP 503",
    "Pull sales: HTTP 503",
  ]);
});

test("a row that can't be written ends the pull, and the rows before it stay", async () => {
  await run("DELETE FROM ms_posuseraccess");
  const rules = [{ userId: 1, key: "pay" }, { userId: 2 }, { userId: 3, accessKey: "void" }];
  backend.answerNext("GET main/get-user-access", { body: rules });
  await expect(pullMaster(["useraccess"])).rejects.toThrow(/NOT NULL/);
  expect(await query("SELECT userId, accessKey, flagAllow FROM ms_posuseraccess")).toEqual([
    { userId: "1", accessKey: "pay", flagAllow: 1 },
  ]);
});

test("the sales figures of a new branch wait until its sales were pulled or couldn't be", async () => {
  for (const [branchId, status] of Object.entries({ B010: 200, B011: 500 })) {
    setTerminal({ ...getTerminal(), branchId });
    const load = () => query("SELECT salesNum FROM tr_saleshead WHERE salesNum = ?", [branchId]);
    let isKnown = false;
    const known = loadOrAwaitFirstSales(load, ({ length }) => length === 0).finally(() => {
      isKnown = true;
    });
    backend.answerNext(MEMBERS, { body: [] });
    await pullMaster(["member"]);
    expect(isKnown).toBe(false);
    backend.answerNext("GET main/get-sales", { status, body: [{ salesNum: branchId }] });
    await pullMaster(["sales"]).catch(() => {});
    expect(await known).toHaveLength(status === 200 ? 1 : 0);
  }
});

test.each([
  ["is an hour ahead", () => 3_600_000],
  ["is an hour ahead until the backend answers", () => (backend.requests[0] ? 0 : 3_600_000)],
  ["is half a second ahead", () => 500],
])("no change is missed if the device's clock %s", async (_case, leadMs) => {
  const { now } = Date;
  jest.spyOn(Date, "now").mockImplementation(() => now() + leadMs());
  await pullMaster(["member"]);
  jest.restoreAllMocks();
  expect(Date.parse((await getWatermark("member")).pull)).toBeLessThanOrEqual(Date.now());
});

test("a branch with the same id on another server is pulled from the start", async () => {
  await pullMaster(["member"]);
  await backend.close();
  backend = await connectDevice();
  signIn(backend);
  expect((await pullMaster(["member"])).total).toBeGreaterThan(200);
});

test("without a backend, a pull does nothing", async () => {
  setServerEnv("prod");
  expect(await pullMaster()).toEqual({ total: 0, per: {}, at: expect.any(String) });
  expect(backend.requests).toEqual([]);

  // The server address that is built into the app isn't used once another server type is selected.
  const builtIn = jest.replaceProperty(buildSettings, "apiBaseUrl", backend.url);
  await expect(pullMaster()).rejects.toThrow(
    "Pilih Server Custom (milik sendiri) di Pengaturan sebelum sync.",
  );
  builtIn.restore();
});

test("a pull fails if there is no answer for 30 seconds", async () => {
  backend.answerNext(MEMBERS, { delayMs: Number.POSITIVE_INFINITY });
  jest.useFakeTimers({ doNotFake: ["nextTick", "setImmediate", "queueMicrotask"] });
  const pull = pullMaster(["member"]);
  while (backend.requests.length === 0) await new Promise((resolve) => setImmediate(resolve));
  jest.advanceTimersByTime(30_000);
  jest.useRealTimers();
  await expect(pull).rejects.toThrow("timeout");
});

test("pulls run one after the other, and equal ones share a pull that hasn't started yet", async () => {
  const members = { body: [{ memberId: 1 }] };
  const answer = backend.holdNext(MEMBERS, members);
  backend.answerNext(MEMBERS, members);
  const first = [pullMaster(["member"]), pullMaster(["member"])];
  await answer.arrived;
  const late = [pullMaster(["member"]), pullMaster(["member"])];
  answer.send();
  await Promise.all(first);
  expect(backend.requests).toHaveLength(1);
  await Promise.all(late);
  expect(backend.requests).toHaveLength(2);
});

test("on a new day the menu is pulled before the latest sales; if that fails, the sales are pulled all the same", async () => {
  const pullThrice = async () => {
    await Promise.allSettled([1, 2, 3].map(pullLatestSales));
    return backend.requests.splice(0).map(({ path }) => path.split("/").at(-1));
  };
  const first = await pullThrice();
  expect([first[0], first.at(-1)]).toEqual(["menu", "get-sales"]);
  // Two pulls: one that the three calls share, and one with the day's lists.
  expect(first.filter((path) => path === "get-sales")).toHaveLength(2);
  expect(await pullThrice()).toEqual(["get-sales"]);

  setTerminal({ ...getTerminal(), branchId: "B002" });
  backend.answerNext("GET api/merchant/pos/menu", { drop: "before" });
  expect(await pullThrice()).toEqual(["menu", "get-sales"]);
});

test("a sale can be stored while many pulled rows are being written", async () => {
  backend.answerNext(MEMBERS, { body: createList(3000, (n) => ({ memberId: n })) });
  const pull = pullMaster(["member"]);
  let written = 0;
  while (written === 0) {
    const [row] = await query<{ n: number }>("SELECT COUNT(*) AS n FROM ms_member");
    written = row?.n ?? 0;
    await new Promise((resolve) => setImmediate(resolve));
  }
  const atSale = await withTransaction((tx) =>
    tx.queryFirst<{ n: number }>("SELECT COUNT(*) AS n FROM ms_member"),
  );
  expect(atSale?.n).toBeLessThan(3000);
  await pull;
});
