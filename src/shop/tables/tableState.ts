import { enqueueSync } from "../../backend/outbox/outbox";
import { getDb, run, type Statements } from "../../base/db/database";
import type { JsonRecord } from "../../base/reading";
import { findTable, listTables, type TableRow } from "./tableRows";
import { type TableState, tableStateOf } from "./tableStates";
import { matchTimers, raiseTimer } from "./tableTimers";
import { postTableTransition, type TableTransitionResult } from "./tableTransition";

/**
 * Every change of a table's state goes through here. It holds on this device at once; the backend is told
 * without waiting for it. This file knows nothing of orders, since saving one occupies its table.
 */

/** Guests have ordered at the table. One that is merged with another stays so. */
export async function occupyTable(reference: string): Promise<void> {
  if (reference.trim() === "") return;
  const table = findTable(await listTables(), reference);
  if (table && tableStateOf(table.status) !== "gabung") await setTableState(table, "terisi");
  queueTableOp("table-occupy", { table: reference });
  void postTableState(reference, "terisi");
}

/** Nobody sits there any more, whatever was ordered. `onTold`: the backend has been asked. */
export async function clearTable(reference: string, onTold = () => {}): Promise<void> {
  if (reference.trim() === "") return;
  const table = findTable(await listTables(), reference);
  if (table) await setTableState(table, "kosong");
  queueTableOp("table-clear", { table: reference });
  void postTableState(reference, "kosong").then(onTold);
}

/** On this device alone. Also starts or ends the table's timer. */
export async function setTableState({ id }: Pick<TableRow, "id">, state: TableState) {
  await writeTableState(id, state, getDb());
  await matchTimers().catch(() => {});
}

/** Within a transaction. Whoever calls it sees to the timers once that has ended. */
export async function writeTableState(id: string, state: TableState, on: Statements) {
  await on.run("UPDATE ms_table SET status = ?, syncDate = NULL WHERE id = ?", [state, id]);
}

/** Stays on the device, as a note of what was done. */
export function queueTableOp(op: string, fields: JsonRecord): void {
  enqueueSync("other", { op, ...fields, at: new Date().toISOString() });
}

const POSTED_AS = { terisi: "OCCUPIED", kosong: "AVAILABLE" } as const;

/** Once the backend knows the state, a pull may bring a newer one. */
export async function postTableState(
  reference: string,
  state: keyof typeof POSTED_AS,
): Promise<TableTransitionResult> {
  const result = await postTableTransition({ tableRef: reference, status: POSTED_AS[state] });
  const table = result.posted ? findTable(await listTables(), reference) : undefined;
  if (table && tableStateOf(table.status) === state) {
    const sql = "UPDATE ms_table SET syncDate = ? WHERE id = ? AND status = ?";
    await run(sql, [new Date().toISOString(), table.id, table.status]).catch(() => {});
    if (state === "terisi") await raiseTimer(table.number, result.seatedMin).catch(() => {});
  }
  return result;
}

/** What the backend couldn't be told while it was out of reach. To be called before tables are pulled. */
export async function postOwedTables(): Promise<void> {
  for (const { number, status, syncDate } of await listTables()) {
    const state = tableStateOf(status);
    if (syncDate === null && (state === "terisi" || state === "kosong")) {
      await postTableState(number, state);
    }
  }
}
