import { listOutbox } from "../../backend/outbox/outbox";
import { listStoredEntries } from "../../backend/outbox/storedEntries";
import { exec, getDb, initDb, query, queryFirst } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { setLang } from "../../base/i18n/language";
import { dayFromToday } from "../../base/time/days";
import { setTerminal } from "../../session/binding";
import { saveSession } from "../../session/session";
import { savePinHash } from "../../staff/pins/pinRecords";
import { hasClockedInToday } from "../drawer/shiftLog";
import { OTHER_TILL_SHIFT_ID } from "../sales/salePayments";
import { clockWithPin, loadAttendance } from "./attendance";
import { closeShift } from "./closeShift";
import { openShift } from "./openShift";
import { whenClosingSent } from "./sendShiftChanges";
import { calculateExpectedCash, loadShiftCash, type ShiftCash } from "./shiftCash";

/** A till without a server, at which Bima is signed in; Sekar has signed in here before. */
beforeAll(async () => {
  setLang("en");
  await initDb();
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await exec("INSERT INTO ms_posuser (id, username) VALUES ('2', 'bima'), ('3', 'sekar')");
  await Promise.all([savePinHash("2", "222333"), savePinHash("3", "808080")]);
  saveSession({ userId: "2", username: "bima", name: "Bima Prasetyo" });
});

beforeEach(async () => {
  await exec(`DELETE FROM tr_shiftlog; DELETE FROM tr_shiftlogdetail; DELETE FROM tr_saleshead;
    DELETE FROM tr_salespayment; DELETE FROM tr_branchexpense`);
  let now = Date.parse("2026-12-23T01:00:00Z");
  jest.spyOn(Date, "now").mockImplementation(() => now++);
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

const attendance = () =>
  query("SELECT userId, cashierName, clockOut IS NULL AS here FROM tr_shiftlog ORDER BY rowid");

test("staff clock in with their PIN, and can clock out only after that", async () => {
  expect(await clockWithPin("80-80-80", "in")).toEqual({ ok: true, name: "sekar" });
  expect(await loadAttendance()).toEqual({ clockIn: null, clockOut: null });
  expect(await clockWithPin("222333", "in")).toEqual({ ok: true, name: "Bima Prasetyo" });
  expect((await loadAttendance()).clockIn).not.toBeNull();
  expect(await clockWithPin("808080", "out")).toMatchObject({ ok: true });
  const queued = listOutbox().length;
  expect(await clockWithPin("808080", "out")).toEqual({ ok: false, message: "Not Clocked In" });
  expect(listOutbox()).toHaveLength(queued);
  expect(await attendance()).toEqual([
    { userId: "3", cashierName: "sekar", here: 0 },
    { userId: "2", cashierName: "Bima Prasetyo", here: 1 },
  ]);
  expect(await clockWithPin("123", "in")).toMatchObject({ ok: false });
  expect(await clockWithPin("000000", "in")).toMatchObject({ ok: false });
});

test("a clock-in of today counts, also if the clock was ahead on an earlier day", async () => {
  await exec(`INSERT INTO tr_shiftlog (id, userId, status, clockIn) VALUES
    ('ahead', '2', 'absen', '${dayFromToday(2)}T01:00:00.000Z'), ('past', '2', 'absen', '${dayFromToday(-1)}T01:00:00.000Z')`);
  expect(await loadAttendance()).toEqual({ clockIn: null, clockOut: null });
  expect(await openWith("222333")).toMatchObject({ needsAttendance: true });
  await clockWithPin("222333", "in");
  expect(await loadAttendance()).toEqual({ clockIn: expect.any(String), clockOut: null });
  expect(await openWith("222333")).toEqual({ ok: true });
  await clockWithPin("222333", "out");
  expect((await loadAttendance()).clockOut).not.toBeNull();
});

test.each<[string, [came: number, went: number | null][], boolean]>([
  ["clocked in in the evening and is still there", [[5, null]], true],
  ["clocked in and out in the evening", [[5, 1]], false],
  // Staff who work at two tills.
  [
    "clocked in at two tills in the evening and out at one",
    [
      [5, null],
      [4, 1],
    ],
    false,
  ],
  ["forgot to clock out", [[13, null]], false],
])(
  "after midnight, tells whether a user is clocked in who %s",
  async (_who, evening, isClockedIn) => {
    const now = Date.parse("2026-12-24T01:00:00Z");
    jest.useFakeTimers({ now, doNotFake: ["nextTick"] });
    const ago = (hours: number) => new Date(now - hours * 3_600_000).toISOString();
    const rows = evening.map(([came, went], id) => ({
      ...{ id, userId: "2", status: "absen", clockIn: ago(came), clockOut: went && ago(went) },
    }));
    await insertRecords(getDb(), "tr_shiftlog", rows);
    expect(await hasClockedInToday("2")).toBe(isClockedIn);
  },
);

const openWith = (pin: string, openingCash = 200_000) => openShift({ pin, openingCash, note: "" });

test("only staff who have clocked in can open a shift, and only if no other is open", async () => {
  expect(await openWith("")).toEqual({ ok: false, message: "Enter the PIN first" });
  const unknown = { ok: false, message: "Wrong PIN, try again.", isJudgedHere: true };
  expect(await openWith("999999")).toEqual(unknown);
  expect(await openWith("808080")).toMatchObject({
    message: expect.stringContaining("clocked in"),
    isJudgedHere: true,
  });
  expect(await closeWith(0)).toMatchObject({ needsAttendance: true, isJudgedHere: true });
  await clockWithPin("808080", "in");
  expect(await openWith("808080")).toEqual({ ok: true });
  expect(
    await queryFirst(
      "SELECT userId, cashierName, cashInDrawer FROM tr_shiftlog WHERE status = 'open'",
    ),
  ).toEqual({ userId: "3", cashierName: "Bima Prasetyo", cashInDrawer: 200_000 });
  expect(await openWith("808080")).toMatchObject({
    message: expect.stringContaining("still open"),
  });
});

test("an open shift of another branch can be closed", async () => {
  await clockWithPin("222333", "in");
  await exec("INSERT INTO tr_shiftlog (id, branchId, status) VALUES ('old', 'B018', 'open')");
  expect(await openWith("222333")).toMatchObject({ ok: false });
  expect(await closeWith(0)).toEqual({ ok: true });
  expect(await openWith("222333")).toEqual({ ok: true });
});

async function closeWith(countedCash: number, seen?: ShiftCash) {
  const cash = seen ?? (await loadShiftCash());
  return closeShift({ pin: "222333", cash, countedCash, note: "" });
}

type TestPayment = {
  sale: string;
  method: string | null;
  amount: number;
  at: string | null;
  shiftId?: string;
};

async function addPayments(...tenders: TestPayment[]): Promise<void> {
  const records = tenders.map(({ sale, method, amount, at, shiftId }, index) => ({
    id: `${sale}-${index}-${at}`,
    salesNum: sale,
    paymentMethod: method,
    amount,
    createdAt: at,
    shiftId: shiftId ?? null,
  }));
  await insertRecords(getDb(), "tr_salespayment", records);
}

async function startDay(): Promise<void> {
  await clockWithPin("222333", "in");
  await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn, cashInDrawer)
    VALUES ('shift-1', 'B001', 'open', '2026-12-23T01:00:00.000Z', 200000)`);
}

test("the expected cash is the float with the shift's cash payments and cash movements", async () => {
  await startDay();
  const at = "2026-12-23T05:00:00.000Z";
  await exec(`INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate) VALUES
    ('S1', 'B001', 'paid', '${at}'), ('S2', 'B001', 'void', '${at}'), ('S3', 'B002', 'paid', '${at}');
    INSERT INTO tr_branchexpense (id, branchId, amount, expenseDate) VALUES
    ('e', 'B001', -15000, '${at}'), ('p', 'B001', 40000, '${at}'), ('x', 'B002', -1, '${at}')`);
  await addPayments(
    { sale: "S1", method: "Tunai", amount: 50_000, at },
    { sale: "S1", method: "Non-Tunai", amount: 30_000, at },
    { sale: "S1", method: "cash", amount: 20_500, at: null },
    { sale: "S2", method: "Tunai", amount: 99_000, at },
    { sale: "S3", method: "Tunai", amount: 7_000, at },
  );
  expect(calculateExpectedCash(await loadShiftCash())).toBe(295_500);
  expect(await closeWith(295_000)).toEqual({ ok: true });
  expect(
    await queryFirst(
      "SELECT totalSales, cashActual, cashDiff, status FROM tr_shiftlog WHERE id = 'shift-1'",
    ),
  ).toEqual({ totalSales: 70_500, cashActual: 295_000, cashDiff: -500, status: "closed" });
  expect(
    await query(
      "SELECT paymentMethod AS m, totalAmount AS t, totalTrx AS n FROM tr_shiftlogdetail ORDER BY t",
    ),
  ).toEqual([
    { m: "cash", t: 20_500, n: 1 },
    { m: "Non-Tunai", t: 30_000, n: 1 },
    { m: "Tunai", t: 50_000, n: 1 },
  ]);
  const closing = listOutbox().findLast(({ payload }) => payload.op === "shift-close");
  expect(closing?.payload).toMatchObject({
    cashExpected: 295_500,
    cashCounted: 295_000,
    diff: -500,
    note: null,
  });
  expect(await closeWith(295_000)).toMatchObject({
    message: expect.stringContaining("No open shift"),
  });
});

test("if two people count a drawer at once, the first count is kept", async () => {
  await startDay();
  const seen = await loadShiftCash();
  expect(await closeWith(200_000, seen)).toEqual({ ok: true });
  expect(await closeWith(150_000, seen)).toMatchObject({ ok: false });
  const shift = await queryFirst("SELECT cashActual FROM tr_shiftlog WHERE id = 'shift-1'");
  expect(shift).toEqual({ cashActual: 200_000 });
});

test("each share of a bill counts in the shift in which it was paid", async () => {
  await startDay();
  await exec(`INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate)
    VALUES ('S1', 'B001', 'open', '2026-12-23T05:00:00.000Z')`);
  await addPayments({
    sale: "S1",
    method: "Tunai",
    amount: 30_000,
    at: "2026-12-23T05:00:00.000Z",
  });
  expect(calculateExpectedCash(await loadShiftCash())).toBe(230_000);
  expect(await closeWith(230_000)).toEqual({ ok: true });
  await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn, cashInDrawer)
    VALUES ('shift-2', 'B001', 'open', '2026-12-23T09:00:00.000Z', 200000)`);
  await addPayments({
    sale: "S1",
    method: "Tunai",
    amount: 70_000,
    at: "2026-12-23T10:00:00.000Z",
  });
  expect(calculateExpectedCash(await loadShiftCash())).toBe(270_000);
});

test("cash refunds lower the expected cash, also for sales of an earlier shift", async () => {
  await startDay();
  const [before, at] = ["2026-12-22T05:00:00.000Z", "2026-12-23T05:00:00.000Z"];
  await exec(`INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate) VALUES
    ('S1', 'B001', 'void', '${before}'), ('S2', 'B001', 'paid', '${at}'), ('S3', 'B001', 'paid', '${at}')`);
  await addPayments(
    { sale: "S1", method: "Tunai", amount: 100_000, at: before },
    { sale: "S1", method: "Refund", amount: -100_000, at },
    { sale: "S2", method: "Tunai", amount: 81_940, at },
    { sale: "S2", method: "Refund", amount: -29_750, at },
    { sale: "S3", method: "QRIS", amount: 50_000, at },
    { sale: "S3", method: "Refund", amount: -20_000, at },
  );
  expect(calculateExpectedCash(await loadShiftCash())).toBe(152_190);
  await exec("UPDATE tr_saleshead SET status = 'void' WHERE salesNum = 'S2'");
  expect(calculateExpectedCash(await loadShiftCash())).toBe(100_000);
});

test.each([
  [
    "another till refunds first",
    "paid",
    [{ amount: -12_000, shiftId: OTHER_TILL_SHIFT_ID }, { amount: -28_000 }],
    12_000,
  ],
  [
    "this till refunds first",
    "paid",
    [{ amount: -12_000 }, { amount: -28_000, shiftId: OTHER_TILL_SHIFT_ID }],
    8000,
  ],
  [
    "this till refunds the rest of a void sale",
    "void",
    [{ amount: -12_000, shiftId: OTHER_TILL_SHIFT_ID }, { amount: -48_000 }],
    12_000,
  ],
])(
  "the expected cash after refunds of a sale with 20,000 in cash and 40,000 by card: %s",
  async (_, status, refunds, left) => {
    await startDay();
    const at = "2026-12-23T05:00:00.000Z";
    await exec(`INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate)
      VALUES ('S1', 'B001', '${status}', '${at}')`);
    await addPayments(
      { sale: "S1", method: "Tunai", amount: 20_000, at },
      { sale: "S1", method: "EDC", amount: 40_000, at },
      ...refunds.map((refund) => ({ sale: "S1", method: "Refund", at, ...refund })),
    );
    expect(calculateExpectedCash(await loadShiftCash())).toBe(200_000 + left);
  },
);

test("a count isn't lost if the app ends right after the shift is closed", async () => {
  await startDay();
  await exec(`CREATE TRIGGER ended BEFORE DELETE ON tr_kvoprocessqueue
    BEGIN SELECT RAISE(IGNORE); END`);
  expect(await closeWith(200_000)).toEqual({ ok: true });
  await whenClosingSent();
  await exec("DROP TRIGGER ended");
  const storedPayloads = (await listStoredEntries()).map(({ payload }) => payload);
  expect(storedPayloads).toContainEqual(
    expect.objectContaining({ shiftId: "shift-1", actualCash: 200_000 }),
  );
});

test("if the end of a shift can't be stored completely, nothing changes", async () => {
  await startDay();
  await exec(`INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate)
    VALUES ('S1', 'B001', 'paid', '2026-12-23T05:00:00.000Z')`);
  await addPayments(
    { sale: "S1", method: "Tunai", amount: 1, at: null },
    { sale: "S1", method: "QRIS", amount: 1, at: null },
  );
  const queued = listOutbox().length;
  await exec(`CREATE TRIGGER refuse BEFORE INSERT ON tr_shiftlogdetail WHEN NEW.paymentMethod = 'Tunai'
    BEGIN SELECT RAISE(ABORT, 'full'); END`);
  expect(await closeWith(200_001)).toMatchObject({ message: expect.stringContaining("database") });
  await exec("DROP TRIGGER refuse");
  expect((await loadShiftCash()).openShift?.id).toBe("shift-1");
  expect(await query("SELECT * FROM tr_shiftlogdetail")).toEqual([]);
  expect(listOutbox()).toHaveLength(queued);
});
