import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { damageTable } from "../../../tests/unit/damage";
import { unitStore } from "../../platform/keyValue.unit";
import { exec, initDb, isDamageError, queryFirst, startNewDatabaseFile } from "./database";

test("a damaged file isn't deleted, and a new one is used from then on", async () => {
  const { directory } = (globalThis as unknown as { unitDatabases: { directory: string } })
    .unitDatabases;
  const file = join(directory, "mervado.db");
  writeFileSync(file, "No database has ever begun like this.".repeat(200));
  const error = await initDb().catch((reason) => reason);
  expect(isDamageError(error)).toBe(true);
  await startNewDatabaseFile();
  await exec("INSERT INTO ms_table (id) VALUES ('A1')");
  expect(await queryFirst("SELECT id FROM ms_table")).toEqual({ id: "A1" });
  const name = unitStore.values.get("tamboru.db.file") ?? "";
  expect(name).toMatch(/^mervado-20\d{12}\.db$/);
  expect(readdirSync(directory)).toEqual(expect.arrayContaining(["mervado.db", name]));
});

test("damage in the middle of a file is reported when something can't be stored", async () => {
  await initDb();
  await damageTable("tr_draftorder");

  jest.resetModules();
  const restarted: typeof import("./database") = require("./database");
  await restarted.initDb();
  const onDamage = jest.fn();
  restarted.onDatabaseDamaged(onDamage);
  const sale = restarted.withTransaction((tx) =>
    tx.run("INSERT INTO tr_draftorder (id) VALUES (1)"),
  );
  await expect(sale).rejects.toThrow(/malformed/);
  expect(onDamage).toHaveBeenCalled();
});

test("no database is opened if the store can't tell which file to use", async () => {
  jest.resetModules();
  const restarted: typeof import("./database") = require("./database");
  unitStore.refuses = true;
  await expect(restarted.initDb()).rejects.toThrow("the store refuses");
  unitStore.refuses = false;
  await restarted.initDb();
});
