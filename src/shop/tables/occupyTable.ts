import { enqueueSync } from "../../backend/outbox/outbox";
import { initDb, run } from "../../base/db/database";
import { postTableTransition } from "./tableTransition";

/** Guests have ordered at the table. The backend is told without waiting for it. */
export async function occupyTable(table: string): Promise<void> {
  const number = table.trim();
  if (number === "") return;
  await initDb();
  await run("UPDATE ms_table SET status = 'terisi', syncDate = NULL WHERE TRIM(tableNo) = ?", [
    number,
  ]);
  enqueueSync("other", { op: "table-occupy", table, at: new Date().toISOString() });
  void postTableTransition({ tableRef: number, status: "OCCUPIED" });
}
