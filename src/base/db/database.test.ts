import { openDatabase } from "../../platform/database";
import { exec, initDb, query, run, withTransaction } from "./database";
import { getBranchCurrency, getRoundingSetting } from "./merchantSettings";
import { countDirty, markClean, markDirty } from "./syncMarks";

beforeAll(initDb);
beforeEach(() =>
  exec("DELETE FROM ms_setting; DELETE FROM ms_branchmenu; DELETE FROM tr_saleshead"),
);

const readSalesNums = async () =>
  (await query<{ salesNum: string }>("SELECT salesNum FROM tr_saleshead ORDER BY 1")).map(
    ({ salesNum }) => salesNum,
  );
const INSERT_SALE = "INSERT INTO tr_saleshead (salesNum, client_id) VALUES (?, ?)";

test("the compiler refuses a row type with a column that the SQL doesn't select", async () => {
  type Sale = { salesNum: string; status: string };
  const sql = "SELECT salesNum FROM tr_saleshead WHERE status = 'paid'";
  // @ts-expect-error `status` isn't selected.
  expect(await query<Sale>(sql)).toEqual([]);
});

test("a transaction that fails doesn't undo the statements of others", async () => {
  const failing = withTransaction(async (tx) => {
    await tx.run(INSERT_SALE, ["TRX-1", "c1"]);
    await tx.run(INSERT_SALE, ["TRX-2", "c1"]);
  });
  const other = run(INSERT_SALE, ["TRX-3", "c3"]);
  await expect(failing).rejects.toThrow(/UNIQUE/);
  await other;
  expect(await readSalesNums()).toEqual(["TRX-3"]);
});

test("if the database has ended a transaction, nothing of it is stored, even if the failure is ignored", async () => {
  await run(INSERT_SALE, ["TRX-0", "c0"]);
  const failing = withTransaction(async (tx) => {
    await tx.run(INSERT_SALE, ["TRX-1", "c1"]);
    await tx
      .run(INSERT_SALE.replace("INSERT", "INSERT OR ROLLBACK"), ["TRX-2", "c0"])
      .catch(() => {});
    await tx.run(INSERT_SALE, ["TRX-3", "c3"]).catch(() => {});
  });
  await expect(failing).rejects.toThrow("has ended");
  expect(await readSalesNums()).toEqual(["TRX-0"]);
});

test("several transactions at once are all stored", async () => {
  const save = (n: number) =>
    withTransaction(async (tx) => {
      const row = await tx.queryFirst<{ c: number }>("SELECT COUNT(*) AS c FROM tr_saleshead");
      await tx.run(INSERT_SALE, [`TRX-${row?.c}`, `c${n}`]);
    });
  await Promise.all([save(1), save(2), save(3)]);
  expect(await readSalesNums()).toEqual(["TRX-0", "TRX-1", "TRX-2"]);
});

test("a transaction's handle can't be used after its end", async () => {
  const tx = await withTransaction(async (handle) => handle);
  await expect(tx.run(INSERT_SALE, ["TRX-1", "c1"])).rejects.toThrow("has ended");
});

test("work after the commit can use the database, fails nothing, and is left out after a failure", async () => {
  const found: string[][] = [];
  const save = (salesNum: string) =>
    withTransaction(async (tx) => {
      tx.afterCommit(() => Promise.reject(new Error("no")));
      tx.afterCommit(() => {
        throw new Error("no");
      });
      tx.afterCommit(async () => found.push(await readSalesNums()));
      await tx.run(INSERT_SALE, [salesNum, "c1"]);
    });
  await save("TRX-1");
  await expect(save("TRX-2")).rejects.toThrow(/UNIQUE/);
  expect(found).toEqual([["TRX-1"]]);
});

test("rows are marked by their complete key, and invalid keys or tables mark nothing", async () => {
  await exec(`INSERT INTO ms_branchmenu (branchId, menuId, syncDate) VALUES ('B1', 'M9', 't'), ('B1', 'M8', 't');
    INSERT INTO ms_setting (key1, key2, syncDate) VALUES ('Branch', 'Currency', 't'), ('Branch', 'Timezone', 't');
    INSERT INTO tr_saleshead (salesNum, client_id, syncDate) VALUES ('a:b', 'c1', 't')`);
  const marked = async (table: string, key: string) => [table, key, await markDirty(table, key)];
  expect(
    await Promise.all([
      marked("ms_branchmenu", "B1:M9"),
      marked("ms_branchmenu", "B1"),
      marked("ms_branchmenu", "B1:M9:x"),
      marked("ms_setting", "Branch"),
      marked("tr_saleshead", "a:b"),
      marked("tr_voidtrail", "v1"),
      marked("constructor", "x"),
    ]),
  ).toEqual([
    ["ms_branchmenu", "B1:M9", 1],
    ["ms_branchmenu", "B1", 0],
    ["ms_branchmenu", "B1:M9:x", 0],
    ["ms_setting", "Branch", 2],
    ["tr_saleshead", "a:b", 1],
    ["tr_voidtrail", "v1", 0],
    ["constructor", "x", 0],
  ]);
  expect(await countDirty("ms_branchmenu")).toBe(1);
  expect(await markClean("ms_branchmenu", "B1:M9", "2026-01-04T00:00:00.000Z")).toBe(1);
  expect(await countDirty("ms_branchmenu")).toBe(0);
});

test("a row isn't marked if its transaction fails", async () => {
  await run("INSERT INTO tr_saleshead (salesNum, client_id, syncDate) VALUES ('S', 'c1', 't')");
  const failing = withTransaction(async (tx) => {
    await markDirty("tr_saleshead", "S", tx);
    throw new Error("no");
  });
  await expect(failing).rejects.toThrow("no");
  expect(await countDirty("tr_saleshead")).toBe(0);
});

test("reads the rounding settings under all names that the backend uses", async () => {
  await exec(`INSERT INTO ms_setting (key1, key2, value1) VALUES
    ('Rounding', 'Mode', ' NEAREST '), ('Rounding', 'NearestValue', '100'),
    ('ROUNDING Step', 'z', '50.4'), ('RoundingStep', 'Step', '7')`);
  expect(await getRoundingSetting()).toEqual({ mode: "NEAREST", nearest: 100, step: 50 });
});

test("an unknown stored currency is returned as an empty code, with one warning", async () => {
  const warn = jest.spyOn(console, "warn").mockImplementation();
  await run("INSERT INTO ms_setting VALUES ('Branch', 'Currency', ' aud ', 'en-AU', NULL)");
  expect(await getBranchCurrency()).toEqual({ code: "AUD", locale: "en-AU" });
  await run("UPDATE ms_setting SET value1 = 'usd'");
  expect(await getBranchCurrency()).toEqual({ code: "", locale: "en-AU" });
  await getBranchCurrency();
  expect(warn.mock.calls).toEqual([
    ['[currency] unknown Branch/Currency value1 "usd", fallback IDR'],
  ]);
  warn.mockRestore();
});

test("data are still there after a restart", async () => {
  await run(INSERT_SALE, ["TRX-9", "c9"]);
  const reopened = await openDatabase("mervado.db");
  expect(await reopened.first("SELECT salesNum FROM tr_saleshead", [])).toEqual({
    salesNum: "TRX-9",
  });
});
