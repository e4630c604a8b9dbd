import { exec, initDb, run } from "../../base/db/database";
import { setTerminal } from "../../session/binding";
import { ensureShiftOpen, getShiftStatus, hasOpenShift, loadShiftState } from "./shiftGuard";
import { findOpenShift, hasAnyUnendedShift } from "./shiftLog";

beforeAll(async () => {
  await initDb();
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "", terminalIdBe: "11" });
});

/** Calls `ensureShiftOpen`. `steps`: the shown messages and the opened screens. */
async function checkShift() {
  const steps: string[] = [];
  const navigation = { navigate: (route: string) => steps.push(`-> ${route}`) };
  const showMessage = (text: string) => steps.push(text);
  const isOpen = await ensureShiftOpen(navigation, "closed", showMessage, "no database");
  return { isOpen, steps };
}

const OPEN = { isOpen: true, steps: [] };
const CLOSED = { isOpen: false, steps: ["closed", "-> Shift"] };

test.each([
  ["an empty shift log doesn't allow selling", [], CLOSED],
  ["clocking in doesn't open a shift", ["('B001', 'absen', 't1', NULL)"], CLOSED],
  ["an open shift allows selling", ["('B001', 'open', 't1', NULL)"], OPEN],
  ["a shift without a closing time is open", ["('', 'closed', 't1', '')"], OPEN],
  ["a shift with a closing time but no status is closed", ["(NULL, NULL, 't1', 't2')"], CLOSED],
  ["a shift of another branch doesn't count", ["('B002', 'open', 't1', NULL)"], CLOSED],
  [
    "a later shift of another till doesn't close this one",
    ["('B001', 'open', 't1', NULL)", "('B001', 'CLOSED', 't2', 't3')"],
    OPEN,
  ],
])("%s", async (_name, rows, expected) => {
  await exec("DELETE FROM tr_shiftlog");
  for (const [index, row] of rows.entries()) {
    await exec(`INSERT INTO tr_shiftlog (branchId, status, clockIn, clockOut, id, cashInDrawer)
      SELECT *, ${index}, 499.5 FROM (VALUES ${row})`);
  }
  expect(await checkShift()).toEqual(expected);
  expect(await hasOpenShift()).toBe(expected.isOpen);
  if (expected.isOpen) {
    expect(await getShiftStatus()).toEqual({ open: true, clockIn: "t1", cashInDrawer: 500 });
  }
});

test.each([
  ["another till", "KSR2", false],
  ["no till", null, true],
  ["this till, named by its code", "T01", true],
  ["this till, named by its id", "11", true],
])(
  "a pulled open shift of %s only counts if it can be this till's",
  async (_name, terminal, isOpen) => {
    await exec("DELETE FROM tr_shiftlog");
    await run(
      `INSERT INTO tr_shiftlog (id, branchId, terminalId, status, clockIn, syncDate)
     VALUES ('1', 'B001', ?, 'open', 't1', 't2')`,
      [terminal],
    );
    expect([await hasOpenShift(), await hasAnyUnendedShift()]).toEqual([isOpen, isOpen]);
    expect((await findOpenShift()) !== null).toBe(isOpen);
    expect((await loadShiftState())?.open).toBe(isOpen);
  },
);

test("if the shift log can't be read, the shift screen isn't opened", async () => {
  await exec("ALTER TABLE tr_shiftlog RENAME TO elsewhere");
  expect(await checkShift()).toEqual({ isOpen: false, steps: ["no database"] });
});
