import { noteChange } from "../../backend/outbox/changesHere";
import type { TableNote } from "../../backend/outbox/entries";
import { enqueueSync } from "../../backend/outbox/outbox";
import { getDb, run, type Statements } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import type { JsonRecord } from "../../base/reading";
import { inTurn } from "../../base/turns";
import { getSession } from "../../session/session";
import { canonTableNo } from "./floorPlan";
import { findTable, listTables, type TableRow } from "./tableRows";
import { isTaken, type TableState, tableStateOf } from "./tableStates";
import { matchTimers, raiseTimer } from "./tableTimers";
import { postTableTransition, type TableTransitionResult } from "./tableTransition";

/**
 * Every change of a table's state goes through here. It holds on this device at once; the backend is told
 * without waiting for it. This file knows nothing of orders: which state a table has for them is up to
 * `orders/tableUse.ts`.
 */

/** Guests have ordered at the table. */
export async function occupyTable(reference: string): Promise<void> {
  if (reference.trim() === "") return;
  const table = findTable(await listTables(), reference);
  if (table) await writeTaken(table, getDb());
  await matchTimers();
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
  await matchTimers();
}

/** Within a transaction. Whoever calls it sees to the timers once that has ended. */
export async function writeTableState(id: string, state: TableState, on: Statements) {
  noteChange("ms_table", id);
  await on.run(
    `UPDATE ms_table SET status = ?, takenHere = iif(takenHere = 2, 2, ?), syncDate = NULL
     WHERE id = ?`,
    [state, Number(isTaken(state)), id],
  );
}

/** The same for guests who have ordered. Where others sat before them, the table stays as those have taken it. */
export async function writeTaken({ id, status }: Pick<TableRow, "id" | "status">, on: Statements) {
  if (!isTaken(tableStateOf(status))) await writeTableState(id, "terisi", on);
}

/**
 * Whether it turns free with the last order of this device. Who sat there first may still have to pay, on the
 * device that has taken their order.
 */
export function isFreedHere({ status, takenHere }: TableRow): boolean {
  const state = tableStateOf(status);
  return state === "terisi" ? takenHere : state !== "kosong";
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
    const takenHere = state === "terisi" ? 2 : 0;
    await run(
      `UPDATE ms_table SET syncDate = ?, takenHere = iif(takenHere > 0, ?, takenHere)
       WHERE id = ? AND status = ?`,
      [new Date().toISOString(), takenHere, table.id, table.status],
    ).catch(noteFailure("mark a table as told"));
    if (state === "terisi") {
      await raiseTimer(table.number, result.seatedMin).catch(noteFailure("set a table's timer"));
    }
  }
  return result;
}

/** Whatever the backend is being told of tables right now, it has answered then. */
export async function untilTablesTold(): Promise<void> {
  const owed = (await listTables()).filter(owedState);
  await Promise.all(owed.map(({ number }) => inTurn(turnOf(number), async () => {})));
}

/**
 * What the backend couldn't be told while it was out of reach. To be called after tables were pulled: once it
 * has been told, nobody can see any more who had taken them before.
 */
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
