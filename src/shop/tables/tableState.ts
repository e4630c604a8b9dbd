import { enqueueSync } from "../../backend/outbox/outbox";
import { initDb, run } from "../../base/db/database";
import { postTableTransition } from "./tableTransition";

/** Guests have ordered at the table. The backend is told without waiting for it. */
export const occupyTable = (table: string) => changeTable(table, "terisi", "OCCUPIED");

/** Its guests have paid. */
export const freeTable = (table: string) => changeTable(table, "kosong", "AVAILABLE");

const QUEUED_AS = { OCCUPIED: "table-occupy", AVAILABLE: "table-clear" } as const;

async function changeTable(
  table: string,
  word: string,
  status: keyof typeof QUEUED_AS,
): Promise<void> {
  const number = table.trim();
  if (number === "") return;
  await initDb();
  await run("UPDATE ms_table SET status = ?, syncDate = NULL WHERE TRIM(tableNo) = ?", [
    word,
    number,
  ]);
  enqueueSync("other", { op: QUEUED_AS[status], table, at: new Date().toISOString() });
  void postTableTransition({ tableRef: number, status });
}
