import { exec, initDb } from "../../base/db/database";
import { computeShiftClosed } from "./shiftClosed";

beforeAll(initDb);

test.each([
  ["an empty log", [], false],
  ["attendance alone", ["('a', 'absen', NULL)"], true],
  ["a closed shift", ["('a', 'closed', '2026-01-04')"], true],
  ["a shift without status or end", ["('a', NULL, NULL)"], false],
  ["an open shift beside a closed one", ["('a', 'closed', 't')", "('b', 'open', NULL)"], false],
])("%s", async (_name, rows, closed) => {
  await exec("DELETE FROM tr_shiftlog");
  for (const row of rows) {
    await exec(`INSERT INTO tr_shiftlog (id, status, clockOut) VALUES ${row}`);
  }
  expect(await computeShiftClosed()).toBe(closed);
});
