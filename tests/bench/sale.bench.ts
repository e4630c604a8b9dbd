import { initDb } from "../../src/base/db/database";
import type { Database, SqlValue } from "../../src/platform/database.types";
import { setTerminal } from "../../src/session/binding";
import { saveSale } from "../../src/shop/sales/saleWriter";
import { ROUNDS, reportTimeRatio } from "./measure";
import { connection, connectTo, createAppDatabase } from "./swappedDatabase";

const SALES = 100;

async function openFilledDatabase(name: string, storedSales: number): Promise<Database> {
  const database = await createAppDatabase(name);
  // Writes safely to the disk, as on the device. The databases of unit tests don't.
  await database.exec("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL");
  await database.exec(`BEGIN;
    CREATE TEMP TABLE sold AS WITH RECURSIVE sold(n) AS
      (SELECT 1 UNION ALL SELECT n + 1 FROM sold WHERE n < ${storedSales})
      SELECT n, printf('TRX-%06d', n) AS salesNum, printf('0199-%06d', n) AS id FROM sold;
    CREATE TEMP TABLE line AS SELECT 1 AS k UNION SELECT 2 UNION SELECT 3;
    INSERT INTO tr_saleshead (salesNum, client_id) SELECT salesNum, id FROM sold;
    INSERT INTO tr_salesmenu (id, salesNum) SELECT id || k, salesNum FROM sold, line;
    INSERT INTO tr_salesmenuextra (id, salesMenuId) SELECT id || k, id || k FROM sold, line;
    INSERT INTO tr_salespayment (id, salesNum) SELECT id, salesNum FROM sold;
    INSERT INTO tr_kitchenticket (id, salesNum) SELECT 'kt-' || salesNum, salesNum FROM sold;
    INSERT INTO ms_branchmenu (branchId, menuId, qty)
      SELECT 'B001', 'm' || n, 1000000 FROM sold WHERE n <= 100;
    COMMIT`);
  return database;
}

const sell = (salesNum: string) =>
  saveSale({
    method: "cash",
    salesNum,
    clientId: `client-${salesNum}`,
    grandTotal: 180_000,
    payments: [
      { method: "qris", amount: 80_000 },
      { method: "cash", amount: 100_000 },
    ],
    items: Array.from({ length: 10 }, (_, index) => ({
      id: `m${index + 1}`,
      name: `Nasi goreng ${index}`,
      basePrice: 15_000,
      qty: 1,
      modifiers: [{ name: "Telur", price: 3000 }],
    })),
  });

let soldCount = 0;

async function sellRepeatedly(): Promise<void> {
  for (let n = 0; n < SALES; n += 1) {
    soldCount += 1;
    await sell(`S${soldCount}`);
  }
}

type Statement = [on: "run" | "all" | "first", sql: string, params: readonly SqlValue[]];

/** Saves a sale and returns the SQL statements that were run for it, without BEGIN and COMMIT. */
async function recordStatements(engine: Database): Promise<Statement[]> {
  const statements: Statement[] = [];
  const recordCalls =
    (on: Statement[0]) =>
    async (sql: string, params: readonly SqlValue[]): Promise<never> => {
      statements.push([on, sql, params]);
      return (await engine[on](sql, params)) as never;
    };
  Object.assign(connection, {
    run: recordCalls("run"),
    all: recordCalls("all"),
    first: recordCalls("first"),
  });
  await sell("RECORDED");
  connectTo(engine);
  return statements;
}

/**
 * Changes recorded statements so that they save another sale: with `mark` in its number and ids.
 */
function forAnotherSale(statements: Statement[], mark: string): Statement[] {
  const rename = (value: SqlValue) =>
    typeof value === "string"
      ? value.replaceAll("RECORDED", mark).replace(/^[0-9a-f]{8}-[0-9a-f-]{27}$/, `$&${mark}`)
      : value;
  return statements.map(([on, sql, params]) => [on, sql, params.map(rename)]);
}

test("measures the saving of a sale against its statements, and with many stored sales", async () => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  const small = await openFilledDatabase("small.db", 100);
  const large = await openFilledDatabase("large.db", 100_000);
  connectTo(small);
  await initDb();

  const recorded = await recordStatements(small);
  const repeated = Array.from({ length: ROUNDS * SALES }, (_, n) =>
    forAnotherSale(recorded, `R${n}`),
  );
  await reportTimeRatio(
    `saving a sale of 10 lines, against its ${recorded.length} statements on the engine itself`,
    1.5,
    sellRepeatedly,
    async () => {
      for (const statements of repeated.splice(0, SALES)) {
        await small.exec("BEGIN");
        for (const [on, sql, params] of statements) await small[on](sql, params);
        await small.exec("COMMIT");
      }
    },
  );
  await reportTimeRatio(
    "saving a sale behind 100,000 stored ones, against 100",
    1.2,
    () => {
      connectTo(large);
      return sellRepeatedly();
    },
    () => {
      connectTo(small);
      return sellRepeatedly();
    },
  );
}, 300_000);
