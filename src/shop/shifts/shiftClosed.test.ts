import { exec, initDb } from "../../base/db/database";
import { computeShiftClosed } from "./shiftClosed";

beforeAll(initDb);

test.each([
  ["an empty log", [], false],
  ["attendance alone", ["('a', 'absen', NULL, NULL)"], true],
  ["a closed shift", ["('a', 'closed', '2026-01-04', NULL)"], true],
  [
    "a closed shift that was pulled from the backend",
    ["('a', 'closed', '2026-01-04', '2026-01-05')"],
    false,
  ],
  ["a shift without status or end", ["('a', NULL, NULL, NULL)"], false],
  [
    "an open shift beside a closed one",
    ["('a', 'closed', 't', NULL)", "('b', 'open', NULL, NULL)"],
    false,
  ],
])("tells whether a shift must be opened first: %s", async (_name, rows, closed) => {
  await exec("DELETE FROM tr_shiftlog");
  for (const row of rows) {
    await exec(`INSERT INTO tr_shiftlog (id, status, clockOut, syncDate) VALUES ${row}`);
  }
  expect(await computeShiftClosed()).toBe(closed);
});
