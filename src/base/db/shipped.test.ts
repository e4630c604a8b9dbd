import { readFileSync } from "node:fs";
import { join } from "node:path";
import { openDatabase } from "../../platform/database";
import { initDb, query, startNewDatabaseFile } from "./database";

const TABLES = "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name";

const readColumns = () =>
  query(
    `SELECT t.name || '.' || c.name AS name, c.type, c."notnull", c.dflt_value, c.pk
     FROM sqlite_master t, pragma_table_info(t.name) c WHERE t.type = 'table' ORDER BY 1`,
  );

// If a column is missing here, somebody has added it to a CREATE TABLE statement that has already
// shipped. It belongs in MIGRATION_STATEMENTS.
test("the oldest database file on a tablet gets every column that a new one has", async () => {
  const shipped = await openDatabase("mervado.db");
  await shipped.exec(readFileSync(join(__dirname, "shipped.sql"), "utf8"));
  const shippedTables = await shipped.all(TABLES, []);
  await initDb();
  const updated = await readColumns();

  await startNewDatabaseFile();
  expect(updated).toEqual(await readColumns());
  // New tables must be added to `shipped.sql`. Otherwise this test wouldn't check their later
  // columns.
  expect(shippedTables).toEqual(await query(TABLES));
});
