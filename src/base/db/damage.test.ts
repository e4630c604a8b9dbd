import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { unitStore } from "../../platform/keyValue.unit";
import { beginNewFile, exec, initDb, isDamaged, queryFirst } from "./database";

test("a damaged file is left where it is, and an empty one takes its place for good", async () => {
  const { directory } = (globalThis as unknown as { unitDatabases: { directory: string } })
    .unitDatabases;
  const file = join(directory, "mervado.db");
  writeFileSync(file, "No database has ever begun like this.".repeat(200));
  const error = await initDb().catch((reason) => reason);
  expect(isDamaged(error)).toBe(true);
  await beginNewFile();
  await exec("INSERT INTO ms_table (id) VALUES ('A1')");
  expect(await queryFirst("SELECT id FROM ms_table")).toEqual({ id: "A1" });
  const name = unitStore.values.get("tamboru.db.file") ?? "";
  expect(name).toMatch(/^mervado-20\d{12}\.db$/);
  expect(readdirSync(directory)).toEqual(expect.arrayContaining(["mervado.db", name]));
});
