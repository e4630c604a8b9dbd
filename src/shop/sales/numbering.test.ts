/** @jest-environment ./tests/unit/deviceInJakarta.js */
import { initDb, query, run } from "../../base/db/database";
import { setItem } from "../../base/store";
import { setTerminal } from "../../session/binding";
import { isTerminalBound, nextSalesNum, nextSalesNumRetry, retryNumber } from "./numbering";

const setCodeAndBranch = (terminalCode: string, branchId: string) =>
  setTerminal({ terminalCode, branchId, branchName: "Kemang" });

beforeEach(async () => {
  jest.useFakeTimers({ now: Date.parse("2026-12-22T03:00:00Z"), doNotFake: ["nextTick"] });
  await initDb();
  await run("DELETE FROM tr_saleshead");
  await run("DELETE FROM tr_sales_seq");
  await setItem("tamboru.device.id", "3fa2000000000000");
  setCodeAndBranch(" t01 ", "b001");
});
afterEach(() => jest.useRealTimers());

test("a lost counter continues after the day's highest number, also if that has an older form", async () => {
  for (const salesNum of [
    "TRX-B001-T01-20261222-0041-3FA2",
    "TRX-20261222-55-A",
    "TRX-B002-T01-20261222-0099-3FA2",
    "TRX-B001-T01-20261221-0100-3FA2",
  ]) {
    await run("INSERT INTO tr_saleshead (salesNum, client_id) VALUES (?, ?)", [salesNum, salesNum]);
  }
  expect(await nextSalesNum()).toBe("TRX-B001-T01-20261222-0056-3FA2");
  expect(await query("SELECT * FROM tr_sales_seq")).toEqual([
    { terminalCode: "T01", ymd: "20261222", lastN: 56, deviceTag: "3FA2" },
  ]);
});

test("simultaneous calls get different numbers, and the count begins anew each day", async () => {
  const numbers = await Promise.all(Array.from({ length: 20 }, nextSalesNum));
  expect(numbers.map((number) => Number(number.split("-")[4]))).toEqual(
    Array.from({ length: 20 }, (_, index) => index + 1),
  );
  await run("UPDATE tr_sales_seq SET lastN = 9999");
  expect(await nextSalesNum()).toContain("-20261222-10000-");
  jest.setSystemTime(Date.parse("2026-12-22T17:00:00Z"));
  await setItem("tamboru.device.id", "3FA2000000000000");
  expect(await nextSalesNum()).toBe("TRX-B001-T01-20261223-0001-0000");
});

test.each([
  ["T01-2", "B001"],
  ["TERMINAL9", "B001"],
  ["T01", "  "],
])(
  "a device with the terminal code %j and the branch %j can't issue numbers",
  async (code, branch) => {
    setCodeAndBranch(code, branch);
    expect(isTerminalBound()).toBe(false);
    await expect(nextSalesNumRetry()).rejects.toMatchObject({ code: "terminal-unbound" });
  },
);

test.each([
  ["database is locked", 3],
  ["disk I/O error", 1],
])("an attempt that fails with %s is made %i times", async (message, tries) => {
  const issue = jest.fn(() => Promise.reject(new Error(message)));
  await expect(retryNumber(issue, 3)).rejects.toThrow(message);
  expect(issue).toHaveBeenCalledTimes(tries);
});
