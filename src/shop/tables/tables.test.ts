import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { exec, initDb, queryFirst } from "../../base/db/database";
import { readRecord } from "../../base/reading";
import { getJSON, removeItem } from "../../base/store";
import { clearBinding } from "../../session/binding";
import { canonTableNo } from "./floorPlan";
import { occupyTable, reportPendingTables } from "./tableState";
import { postTableTransition, TABLE_SERVER_NOTE_KEY } from "./tableTransition";

const ROUTE = "POST api/v1/terminals/{id}/tables/{tableId}/transition";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectTill();
  await initDb();
  await exec(`DELETE FROM ms_table; INSERT INTO ms_table (id, tableNo) VALUES
    ('3', 'A3'), ('5', 'B2'), ('13', ' 5 '), ('t-1700', 'X1')`);
});
afterEach(() => backend.close());

const occupy = (tableRef: string) => postTableTransition({ tableRef, status: "OCCUPIED" });
const listTransitions = () => backend.requests.filter(({ path }) => path.includes("/transition"));

test("on a device whose clock is ahead, guests who have just come have sat for 0 minutes", async () => {
  const now = Date.now;
  jest.spyOn(Date, "now").mockImplementation(() => now() + 12 * 3_600_000);
  const answer = await occupy("A3");
  jest.restoreAllMocks();
  expect(answer).toMatchObject({ posted: true, seatedMin: 0 });
});

test("a table is found by its number first, then by its id", async () => {
  expect(await occupy(" A3 ")).toMatchObject({ posted: true, seatedMin: 0, reason: "" });
  expect(await getJSON("tamboru.tables.seatedMin")).toEqual({ 3: 0 });
  await occupy("5");
  await occupy("3");
  await occupy("2");
  expect(listTransitions().map(({ path }) => path.match(/tables\/(\d+)/)?.[1])).toEqual([
    "3",
    "13",
    "3",
    "2",
  ]);
  expect(await occupy("X1")).toMatchObject({ posted: false, reason: "no-numeric-id" });
  expect(await occupy(" ")).toMatchObject({ reason: "rejected" });
});

test("a table keeps its own number, however it is written in an order", async () => {
  await exec("UPDATE ms_table SET id = '4', tableNo = 'A-01', status = 'kosong' WHERE id = '3'");
  for (const reference of ["A1", "A-01"]) {
    await occupyTable(reference);
    await reportPendingTables();
    expect(await queryFirst("SELECT status FROM ms_table WHERE id = '4'")).toEqual({
      status: "terisi",
    });
  }
  const sent = listTransitions().filter(({ body }) => readRecord(body).status === "OCCUPIED");
  expect(sent.map(({ path }) => path.match(/tables\/(\d+)/)?.[1])).toEqual(["4", "4"]);
});

test.each([
  [409, "table_capacity_exceeded", "OCCUPIED", "rejected", "capacity"],
  [409, "TABLE_CAPACITY_EXCEEDED", "AVAILABLE", "rejected", ""],
  [403, "FORBIDDEN", "OCCUPIED", "rejected", ""],
  [404, "NOT_FOUND", "OCCUPIED", "offline", ""],
] as const)(
  "the answer %i %s to the state %s counts as %s",
  async (status, error, wanted, reason, conflict) => {
    await removeItem(TABLE_SERVER_NOTE_KEY);
    backend.answerNext(ROUTE, { status, body: { success: false, error } });
    const result = await postTableTransition({ tableRef: "A3", status: wanted });
    expect(result).toMatchObject({ posted: false, reason, conflict });
    expect(await getJSON(TABLE_SERVER_NOTE_KEY, "")).toBe(conflict);
  },
);

test("when a table becomes free, the note about a party that was too large is deleted", async () => {
  backend.answerNext(ROUTE, { status: 409, body: { error: "CAPACITY" } });
  await occupy("A3");
  await postTableTransition({ tableRef: "B2", status: "AVAILABLE" });
  expect(await getJSON(TABLE_SERVER_NOTE_KEY)).toBe("");
});

test("a table is occupied without waiting for the backend", async () => {
  backend.answerNext(ROUTE, { body: {}, delayMs: 60_000 });
  const startedAt = Date.now();
  await occupyTable("A3");
  expect(Date.now() - startedAt).toBeLessThan(500);
  clearBinding();
  expect(await occupy("A3")).toMatchObject({ reason: "unbound" });
});

test.each([
  ["A-01", "A1"],
  ["b007", "B7"],
  ["vip-2", "C2"],
  ["VIP-3", "VIP3"],
  ["12", "12"],
  ["T-1A", "T1A"],
  ["B 2", "B 2"],
  [null, ""],
])("the canonical number of %j is %j", (tableNo, canonical) => {
  expect(canonTableNo(tableNo)).toBe(canonical);
});
