import { readFileSync } from "node:fs";
import { join } from "node:path";
import { openDatabase } from "../../platform/database";
import { beginNewFile, initDb, query } from "./database";

const TABLES = "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name";

const readColumns = () =>
  query(
    `SELECT t.name || '.' || c.name AS name, c.type, c."notnull", c.dflt_value, c.pk
     FROM sqlite_master t, pragma_table_info(t.name) c WHERE t.type = 'table' ORDER BY 1`,
  );

// One that is missing here was written into a statement that has shipped: it belongs into MIGRATION_STATEMENTS.
test("a file that is out there gets every column that a new one has", async () => {
  const shipped = await openDatabase("mervado.db");
  await shipped.exec(readFileSync(join(__dirname, "shipped.sql"), "utf8"));
  const shippedTables = await shipped.all(TABLES, []);
  await initDb();
  const updated = await readColumns();

  await beginNewFile();
  expect(updated).toEqual(await readColumns());
  // Without a new table in `shipped.sql`, nobody would notice its later columns.
  expect(shippedTables).toEqual(await query(TABLES));
});
