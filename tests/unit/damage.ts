import { closeSync, openSync, writeSync } from "node:fs";
import { join } from "node:path";
import { queryFirst } from "../../src/base/db/database";
import { unitStore } from "../../src/platform/keyValue.unit";

/**
 * Overwrites the first page of a table in the device's database file. The damage has no effect
 * until the app starts again, because the open database reads its pages only once.
 */
export async function damageTable(name: string): Promise<void> {
  const page = await queryFirst<{ root: number; size: number }>(
    `SELECT rootpage AS root, page_size AS size FROM sqlite_master, pragma_page_size
     WHERE name = ?`,
    [name],
  );
  if (!page) throw new Error(`There is no table ${name}.`);
  const { directory } = (globalThis as unknown as { unitDatabases: { directory: string } })
    .unitDatabases;
  const path = join(directory, unitStore.values.get("tamboru.db.file") ?? "mervado.db");
  const file = openSync(path, "r+");
  writeSync(file, Buffer.alloc(page.size, 7), 0, page.size, (page.root - 1) * page.size);
  closeSync(file);
}
