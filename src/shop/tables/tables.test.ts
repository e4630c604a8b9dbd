import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { exec, initDb, queryFirst } from "../../base/db/database";
import { readRecord } from "../../base/reading";
import { getJSON, removeItem } from "../../base/store";
import { clearBinding } from "../../session/binding";
import { canonTableNo, setTableNumbers, toBookedTableNo } from "./tableNumbers";
import { findTable } from "./tableRows";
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
  ["VIP-01", "VIP1"],
  ["12", "12"],
  ["T-1A", "T1A"],
  ["B 2", "B 2"],
  ["1-1", "1-1"],
  [null, ""],
])("the canonical number of %j is %j", (tableNo, canonical) => {
  expect(canonTableNo(tableNo)).toBe(canonical);
});

// Each row has a merchant's tables, and texts with the number of the table that they mean.
test.each([
  [["1-1", "2-1", "31"], { "11": "1-1", "21": "2-1", "3-1": undefined }],
  [["1-1", "11", "1 (1)", "A1-1", "A11"], { "11": "11", "1-1": "1-1", "a-11": "A11" }],
  [["VIP (AC)", "VIP (Smoking)"], { "vip (smoking)": "VIP (Smoking)", VIP: undefined }],
  [["VIP (AC)", "T5 (Patio)"], { VIP: "VIP (AC)", "VIP (Garden)": undefined, T5: "T5 (Patio)" }],
  [["VIP", "VIP (AC)"], { vip: "VIP", "VIP (AC)": "VIP (AC)", "VIP (Garden)": undefined }],
  [["A3 (4 kursi)", "(1)", "A-04"], { "a-03": "A3 (4 kursi)", a4: "A-04", " ": undefined }],
  [["C-01", "VIP-1", "VIP-2"], { C1: "C-01", vip1: "VIP-1", C2: "VIP-2" }],
  [["A-01", "A01", "T-1A", "T1A"], { A01: "A01", "T-1A": "T-1A", A1: undefined }],
])("each of the tables %j is found by its own numbers", (numbers, meanings) => {
  setTableNumbers(numbers);
  const tables = numbers.map((number, index) => ({ id: `id ${index}`, number }));
  for (const write of [String, canonTableNo, toBookedTableNo]) {
    expect(numbers.map((number) => findTable(tables, write(number))?.number)).toEqual(numbers);
  }
  expect(
    Object.fromEntries(
      Object.keys(meanings).map((text) => [text, findTable(tables, text)?.number]),
    ),
  ).toEqual(meanings);
});

test("11 means table 1-1, although another table has the id 11", () => {
  setTableNumbers(["1-1", "2-1"]);
  const tables = [
    { id: "10", number: "1-1" },
    { id: "11", number: "2-1" },
  ];
  expect(["11", "10"].map((text) => findTable(tables, text)?.number)).toEqual(["1-1", "1-1"]);
});
