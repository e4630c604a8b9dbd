import { openDatabase } from "../../platform/database";

/** Opens the existing database file as a new start of the app does. */
async function start() {
  jest.resetModules();
  const database: typeof import("./database") = require("./database");
  await database.initDb();
  return database;
}

async function contentOf({ query }: typeof import("./database")) {
  return {
    tables: await query("SELECT name, sql FROM sqlite_master WHERE type = 'table' ORDER BY name"),
    indexes: await query("SELECT name FROM sqlite_master WHERE name LIKE 'idx%' ORDER BY name"),
    sales: await query("SELECT * FROM tr_saleshead"),
    counters: await query("SELECT * FROM tr_sales_seq"),
  };
}

test("the database of an older app version is updated, and the next start changes nothing", async () => {
  const old = await openDatabase("mervado.db");
  await old.exec(`
    CREATE TABLE tr_saleshead
      (salesNum TEXT PRIMARY KEY, branchId TEXT, grandTotal REAL, status TEXT);
    INSERT INTO tr_saleshead VALUES ('TRX-1', 'B1', 5, 'paid'), ('TRX-2', 'B1', 6, 'paid');
    CREATE TABLE tr_sales_seq
      (terminalCode TEXT NOT NULL, ymd TEXT NOT NULL, lastN INTEGER, PRIMARY KEY (terminalCode, ymd));
    INSERT INTO tr_sales_seq VALUES ('K01', '20260104', 7)`);

  const database = await start();
  const content = await contentOf(database);
  expect(content.tables).toHaveLength(42);
  expect(content.indexes).toContainEqual({ name: "idx_saleshead_client_unique" });
  expect(content.sales).toMatchObject([
    { salesNum: "TRX-1", client_id: "TRX-1", ongkir: 0, packaging: 0, tip: 0 },
    { salesNum: "TRX-2", client_id: "TRX-2", ongkir: 0, packaging: 0, tip: 0 },
  ]);
  expect(content.counters).toEqual([
    { terminalCode: "K01", ymd: "20260104", lastN: 7, deviceTag: "" },
  ]);
  await expect(
    database.run("INSERT INTO tr_saleshead (salesNum, client_id) VALUES ('TRX-3', 'TRX-1')"),
  ).rejects.toThrow(/UNIQUE/);

  expect(await contentOf(await start())).toEqual(content);
});

/** Removes a column, as if this device hadn't got the update with it yet. */
async function removeSoldOutMarks() {
  const { exec } = await start();
  await exec(`ALTER TABLE ms_branchmenu DROP COLUMN soldOutHere; DELETE FROM ms_branchmenu;
    INSERT INTO ms_branchmenu (branchId, menuId, flagSoldOut) VALUES ('B1', 'M1', 1)`);
  return exec;
}

const SOLD_OUT_MARKS = "SELECT soldOutHere FROM ms_branchmenu";

test("if the app ends after a column was added, the next start still fills it", async () => {
  await removeSoldOutMarks();
  jest.resetModules();
  const platform: typeof import("../../platform/database") = require("../../platform/database");
  const open = platform.openDatabase;
  await new Promise<void>((end) => {
    jest.spyOn(platform, "openDatabase").mockImplementation(async (name) => {
      const database = await open(name);
      const exec = async (sql: string) => {
        const [first = ""] = sql.split(";");
        await database.exec(sql.includes("soldOutHere") ? first : sql);
        if (!sql.includes("soldOutHere")) return;
        end();
        await new Promise(() => {});
      };
      return { ...database, exec };
    });
    void require("./database").initDb();
  });

  const { query } = await start();
  expect(await query(SOLD_OUT_MARKS)).toEqual([{ soldOutHere: 1 }]);
});

test("a column is added even if it can't be filled", async () => {
  const exec = await removeSoldOutMarks();
  await exec(`CREATE TRIGGER full_disk BEFORE UPDATE ON ms_branchmenu
    BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END`);
  const { query } = await start();
  expect(await query(SOLD_OUT_MARKS)).toEqual([{ soldOutHere: 0 }]);
});
