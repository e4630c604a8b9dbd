import type { TableNote } from "../../backend/outbox/entries";
import { enqueueSync } from "../../backend/outbox/outbox";
import { getDb, run, type Statements } from "../../base/db/database";
import type { JsonRecord } from "../../base/reading";
import { inTurn } from "../../base/turns";
import { getSession } from "../../session/session";
import { canonTableNo } from "./floorPlan";
import { findTable, listTables, type TableRow } from "./tableRows";
import { type TableState, tableStateOf } from "./tableStates";
import { matchTimers, raiseTimer } from "./tableTimers";
import { postTableTransition, type TableTransitionResult } from "./tableTransition";

/**
 * Every change of a table's state goes through here. It holds on this device at once; the backend is told
 * without waiting for it. This file knows nothing of orders: which state a table has for them is up to
 * `orders/tableUse.ts`.
 */

/** Guests have ordered at the table. One that is merged with another stays so. */
export async function occupyTable(reference: string): Promise<void> {
  if (reference.trim() === "") return;
  const table = findTable(await listTables(), reference);
  if (table && tableStateOf(table.status) !== "gabung") await setTableState(table, "terisi");
  void tellTableState(reference, "terisi");
}

/** Nobody sits there any more, whatever was ordered. `onTold`: the backend has been asked. */
export async function clearTable(reference: string, onTold = () => {}): Promise<void> {
  if (reference.trim() === "") return;
  const table = findTable(await listTables(), reference);
  if (table) await setTableState(table, "kosong");
  void tellTableState(reference, "kosong").then(onTold);
}

const NOTED_AS = { terisi: "table-occupy", kosong: "table-clear" } as const;

/** Once it holds on this device. */
export function tellTableState(
  reference: string,
  state: keyof typeof NOTED_AS,
): Promise<TableTransitionResult> {
  queueTableOp(NOTED_AS[state], { table: reference });
  return postTableState(reference, state);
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

/** Within a transaction as well. They turn free together. */
export async function writeMerged(tables: readonly Pick<TableRow, "id">[], on: Statements) {
  for (const { id } of tables) {
    await writeTableState(id, "gabung", on);
    await on.run("UPDATE ms_table SET joined = ? WHERE id = ?", [tables[0]?.id ?? null, id]);
  }
}

/** Stays on the device, as a note of what was done. */
export function queueTableOp(op: TableNote["op"], fields: JsonRecord): void {
  enqueueSync("other", { op, ...fields, at: new Date().toISOString() });
}

const POSTED_AS = { terisi: "OCCUPIED", kosong: "AVAILABLE" } as const;

/**
 * Once the backend knows the state, a pull may bring a newer one. A table's states are told one after the
 * other: the last one has to arrive last.
 */
export function postTableState(
  reference: string,
  state: keyof typeof POSTED_AS,
): Promise<TableTransitionResult> {
  return inTurn(turnOf(reference), () => post(reference, state));
}

const turnOf = (table: string) => `table ${canonTableNo(table)}`;

async function post(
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
  // Without tokens the backend would refuse it, and end the session.
  if (getSession()?.offline) return;
  const owed = (await listTables()).filter(owedState);
  await Promise.all(
    owed.map(({ id, number }) =>
      inTurn(turnOf(number), async () => {
        // It may have been told, or changed, before its turn came.
        const table = (await listTables()).find((each) => each.id === id);
        const state = table && owedState(table);
        if (state) await post(number, state);
      }),
    ),
  );
}

function owedState({ status, syncDate }: TableRow): keyof typeof POSTED_AS | null {
  const state = tableStateOf(status);
  return syncDate === null && (state === "terisi" || state === "kosong") ? state : null;
}
