import type { EnqueueUntyped } from "../../../tests/unit/queue";
import { unitStore } from "../../platform/keyValue.unit";
import { unitSecrets } from "../../platform/secureStore.unit";

const LIST_KEY = "tamboru.sync.outbox";

/** Starts the app anew, with what is stored. */
function start() {
  jest.resetModules();
  return {
    outbox: require("./outbox") as typeof import("./outbox") & { enqueueSync: EnqueueUntyped },
    rows: require("./changedRows") as typeof import("./changedRows"),
    localRows: require("./localRows") as typeof import("./localRows"),
    pins: require("./queuedPins") as typeof import("./queuedPins"),
    storedEntries: require("./storedEntries") as typeof import("./storedEntries"),
    database: require("../../base/db/database") as typeof import("../../base/db/database"),
  };
}

const storedList = () => JSON.parse(unitStore.values.get(LIST_KEY) ?? "null");

beforeEach(() => {
  unitStore.values.clear();
  unitStore.gate = Promise.resolve();
  unitStore.refuses = false;
  unitSecrets.values.clear();
  unitSecrets.available = true;
});

test("queued items survive a restart, and are added behind newer ones", async () => {
  const first = start().outbox;
  first.enqueueSync("order", { salesNum: "S1" }, "a");
  first.enqueueSync("order", { salesNum: "S2" }, "b");
  await first.persistOutbox();

  const { outbox } = start();
  outbox.enqueueSync("order", { salesNum: "S3" }, "c");
  const repeated = outbox.enqueueSync("order", { salesNum: "S1 again" }, "a");
  await outbox.persistOutbox();
  expect(outbox.listOutbox().map(({ id }) => id)).toEqual(["c", "a", "b"]);
  expect(storedList()).toHaveLength(3);

  repeated.status = "terkirim";
  expect(outbox.enqueueSync("order", { salesNum: "S4" }, "a")).toBe(repeated);
  expect(outbox.pendingCount()).toBe(2);
});

test("working hours of another staff member are counted separately", async () => {
  const { outbox } = start();
  outbox.enqueueSync("other", { op: "be-clock-in", userId: "2002" });
  outbox.enqueueSync("other", { op: "be-clock-in" });
  outbox.enqueueSync("order", { salesNum: "S1" });
  expect([outbox.pendingCount(), outbox.countEntriesOfOtherStaff()]).toEqual([2, 1]);
  await outbox.persistOutbox();
});

test("a slow storage ends up with the newest list", async () => {
  const { outbox } = start();
  await outbox.whenRestored();
  let open = () => {};
  unitStore.gate = new Promise((resolve) => {
    open = resolve;
  });
  outbox.enqueueSync("other", {}, "1");
  const stored = outbox.persistOutbox();
  await Promise.resolve();
  outbox.enqueueSync("other", {}, "2");
  open();
  await stored;
  expect(storedList()).toMatchObject([{ id: "1" }, { id: "2" }]);
});

test("nothing is lost if the storage fails when the app starts", async () => {
  const oldItems = [{ id: "old", kind: "other", payload: {}, status: "antre" }];
  unitStore.values.set(LIST_KEY, JSON.stringify(oldItems));
  unitStore.values.set("tamboru.sync.lastMs", "5");
  unitStore.refuses = true;
  const { outbox } = start();
  outbox.enqueueSync("order", {}, "new");
  const writing = outbox.persistOutbox();
  await outbox.whenRestored();
  // The storage works again by the time that the list would be written.
  unitStore.refuses = false;
  await writing;
  expect(storedList()).toEqual(oldItems);
  await outbox.persistOutbox();
  expect(storedList()).toMatchObject([{ id: "new" }, { id: "old" }]);
  expect(outbox.getLastContact().ms).toBe(5);
});

test("a browser tab reads the queue only when it gets the database", async () => {
  const { outbox, database } = start();
  const platform = require("../../platform/database") as typeof import("../../platform/database");
  jest.spyOn(platform, "isOpenInOtherTab").mockReturnValue(true);
  const opening = jest.spyOn(database, "initDb").mockRejectedValue(new Error("taken"));
  unitStore.values.set(LIST_KEY, "[]");
  await outbox.whenRestored();
  outbox.enqueueSync("other", {}, "here");
  await outbox.persistOutbox();
  const sold = [{ id: "sold in the other tab", kind: "order", payload: {}, status: "antre" }];
  unitStore.values.set(LIST_KEY, JSON.stringify(sold));
  opening.mockRestore();
  await outbox.persistOutbox();
  expect(storedList()).toMatchObject([{ id: "here" }, ...sold]);
});

test("an unreadable list is copied before it is replaced", async () => {
  unitStore.values.set(LIST_KEY, '[{"id":"a"');
  const { outbox } = start();
  outbox.enqueueSync("other", {}, "b");
  await outbox.persistOutbox();
  expect(storedList()).toMatchObject([{ id: "b" }]);
  expect(unitStore.values.get(`${LIST_KEY}.bad`)).toBe('[{"id":"a"');
});

test.each([true, false])(
  "a PIN is never in the stored list (secure storage available: %s)",
  async (available) => {
    unitSecrets.available = available;
    unitStore.values.set(
      LIST_KEY,
      JSON.stringify([{ id: "old", kind: "other", payload: { pin: "654321" }, status: "antre" }]),
    );
    const { outbox, pins } = start();
    const payload = { op: "pos-settle", pin: "123456" };
    outbox.enqueueSync("other", payload, "new");
    expect(payload.pin).toBe("123456");
    expect(await pins.loadQueuedPin("new")).toBe("123456");
    await outbox.whenRestored();
    await outbox.persistOutbox();
    expect(await pins.loadQueuedPin("old")).toBe("654321");
    expect(unitStore.values.get(LIST_KEY)).not.toMatch(/123456|654321/);
    pins.deleteQueuedPin("new");
    expect(await pins.loadQueuedPin("new")).toBe("");
  },
);

test("unsent items keep their terminal when the device is bound to another one", async () => {
  unitStore.values.set(
    LIST_KEY,
    JSON.stringify([{ id: "stored", kind: "order", payload: {}, status: "gagal" }]),
  );
  const { outbox, rows, database } = start();
  await database.initDb();
  await rows.enqueueOutboxPhysical("tr_voidtrail", "v1", "insert");
  outbox.enqueueSync("order", {}, "early");
  outbox.markUnsentItems({ terminalCode: "T01", branchId: "B001" });
  outbox.enqueueSync("order", {}, "late");
  await outbox.whenUnsentItemsMarked();
  // Between two terminals, the device isn't bound.
  outbox.markUnsentItems({ terminalCode: "", branchId: "" });
  await rows.enqueueOutboxPhysical("tr_voidtrail", "v2", "insert");
  outbox.markUnsentItems({ terminalCode: "T02", branchId: "B002" });
  await outbox.whenUnsentItemsMarked();

  const [first, second] = [
    { terminalCode: "T01", branchId: "B001" },
    { terminalCode: "T02", branchId: "B002" },
  ];
  expect(storedList()).toMatchObject([
    { id: "early", madeAt: first },
    { id: "late", madeAt: second },
    { id: "stored", madeAt: first },
  ]);
  const payloads = (await rows.fetchPhysicalRows()).map(({ payload }) => JSON.parse(payload));
  expect(payloads).toMatchObject([
    { rowId: "v1", _terminalCode: "T01", _branchId: "B001" },
    { rowId: "v2", _terminalCode: "T02", _branchId: "B002" },
  ]);
});

test("a changed row is marked and queued; master data aren't put into the outbox", async () => {
  const { outbox, rows, database } = start();
  await database.initDb();
  await database.run("DELETE FROM tr_kvoprocessqueue");
  await database.run("INSERT INTO ms_member (id, syncDate) VALUES ('M1', 'x')");
  await database.run("INSERT INTO tr_saleshead (salesNum, syncDate) VALUES ('S1', 'x')");
  const before = await rows.countDirtyRows();
  await outbox.enqueueOutbox("ms_member", "M1", "update");
  await outbox.enqueueOutbox("tr_saleshead", "S1", "insert");
  expect(await rows.countDirtyRows()).toBe(before + 2);
  expect(await rows.countPhysicalQueue()).toBe(2);
  expect(outbox.listOutbox()).toMatchObject([
    { kind: "other", payload: { table: "tr_saleshead", rowId: "S1", op: "insert" } },
  ]);
});

test("rows that stay on the device don't delay rows that report money", async () => {
  const { rows, localRows, database } = start();
  await database.initDb();
  await database.run("DELETE FROM tr_kvoprocessqueue");
  await database.run(
    `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 300)
     INSERT INTO tr_kvoprocessqueue (id, tableName, createdAt) SELECT i, 'ms_branchmenu', i FROM n`,
  );
  await rows.enqueueOutboxPhysical("tr_memberdeposit", "R", "insert");
  await localRows.unqueueLocalRows();
  expect(await rows.fetchPhysicalRows()).toMatchObject([{ orderID: "R" }]);
  expect(await localRows.countLocalOnly()).toBe(300);
});

test("only the newest of the rows that stay on the device are kept", async () => {
  const { localRows, database } = start();
  await database.initDb();
  await database.run("DELETE FROM tr_kvoprocessqueue");
  await database.run(
    `WITH RECURSIVE n(i) AS (SELECT 100 UNION ALL SELECT i + 1 FROM n WHERE i < 350)
     INSERT INTO tr_kvoprocessqueue (id, status, createdAt) SELECT i, 'lokal', i FROM n`,
  );
  const lengths = [0, 500, 7.9].map(async (limit) => (await localRows.listLocalOnly(limit)).length);
  expect(await Promise.all(lengths)).toEqual([50, 200, 7]);
  expect(await localRows.pruneLocalOnly(10)).toBe(50);
  expect(await localRows.listLocalOnly(1)).toEqual([
    { id: "350", tableName: "", op: "", rowId: "", createdAt: "350" },
  ]);
});

test("a sale that an earlier version stored, but didn't queue, is queued once", async () => {
  const { database } = start();
  await database.initDb();
  await database.run(
    `INSERT INTO tr_saleshead (salesNum, client_id, owedOrder, owedSettlement)
     VALUES ('S7', 'c7', '{"salesNum":"S7","client_id":"c7"}', '{"op":"pos-settle","salesNum":"S7"}')`,
  );

  for (const _ of ["the next start", "one more"]) {
    const next = start();
    await next.outbox.queueStoredEntries();
    await next.outbox.persistOutbox();
    expect(storedList()).toMatchObject([
      { id: "order-c7", kind: "order", payload: { salesNum: "S7" } },
      { id: "pos-settle-group-S7", kind: "other", payload: { op: "pos-settle" } },
    ]);
  }

  const delivered = start();
  for (const id of ["order-c7", "pos-settle-group-S7"]) {
    await delivered.storedEntries.deleteStoredEntry(id);
  }
  unitStore.values.delete(LIST_KEY);
  const last = start();
  await last.outbox.queueStoredEntries();
  expect(last.outbox.listOutbox()).toEqual([]);
});

test("an entry that was stored with its change is queued at the next start, until it has been sent", async () => {
  const { database, storedEntries } = start();
  await database.initDb();
  const sale = { no: "S8", salesNum: "S8", client_id: "v8" };
  const payload = { ...sale, action: "void", reason: "wrong" } as const;
  await database.withTransaction((tx) =>
    storedEntries.storeEntry({ id: "v8", kind: "order", payload }, tx),
  );

  const next = start();
  await next.outbox.queueStoredEntries();
  expect(next.outbox.listOutbox()).toMatchObject([{ id: "v8", kind: "order", payload }]);
  next.outbox.removeOutboxItem("v8");
  await next.outbox.persistOutbox();
  expect(await next.storedEntries.listStoredEntries()).toEqual([]);
});
