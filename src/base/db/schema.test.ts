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
