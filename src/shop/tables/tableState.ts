/**
 * Every change of a table's state goes through here. It holds on this device at once; the backend is told
 * without waiting for it. This file knows nothing of orders: which state a table has for them is up to
 * `orders/tableUse.ts`.
 */

import { noteChange } from "../../backend/outbox/changesHere";
import type { TableNote } from "../../backend/outbox/entries";
import { enqueueSync } from "../../backend/outbox/outbox";
import { getDb, initDb, run, type Statements, withTransaction } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import type { JsonRecord } from "../../base/reading";
import { inTurn } from "../../base/turns";
import { getSession } from "../../session/session";
import { canonTableNo } from "./floorPlan";
import { findTable, listTables, type TableRow } from "./tableRows";
import { isTaken, type TableState, tableStateOf } from "./tableStates";
import { matchTimers, raiseTimer } from "./tableTimers";
import { askTableTransition } from "./tableTransition";

/** Guests have ordered at the table. `isMeant`: whether they are still there, by what stands there at that moment. */
export async function occupyTable(
  reference: string,
  isMeant: (tx: Statements) => Promise<boolean> = async () => true,
): Promise<void> {
  if (reference.trim() === "") return;
  await initDb();
  const isTaken = await withTransaction(async (tx) => {
    if (!(await isMeant(tx))) return false;
    const table = findTable(await listTables(tx), reference);
    if (table) await writeTaken(table, tx);
    return true;
  });
  if (!isTaken) return;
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
export function tellTableState(reference: string, state: keyof typeof NOTED_AS): Promise<void> {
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
  await on.run("UPDATE ms_table SET status = ?, syncDate = NULL WHERE id = ?", [state, id]);
}

/** The same for guests who have ordered. One that is merged with others stays so. */
export async function writeTaken({ id, status }: Pick<TableRow, "id" | "status">, on: Statements) {
  await writeTableState(id, tableStateOf(status) === "gabung" ? "gabung" : "terisi", on);
}

/** In place of the backend's word, where it may have heard of guests and not yet that they have left. */
const MAYBE_TAKEN = "terisi";

/**
 * For guests who are to come, unless somebody sits there by now. The merchant may not have heard yet that the last
 * ones have left: then he takes it for taken, as far as anybody knows, and is still told.
 */
export async function reserveFree({ id }: Pick<TableRow, "id">): Promise<void> {
  await initDb();
  await withTransaction(async (tx) => {
    const table = (await listTables(tx)).find((each) => each.id === id);
    if (!table || tableStateOf(table.status) !== "kosong") return;
    if (table.syncDate === null && !isTaken(tableStateOf(table.statusThere))) {
      await tx.run("UPDATE ms_table SET statusThere = ? WHERE id = ?", [MAYBE_TAKEN, id]);
    }
    await writeTableState(id, "dipesan", tx);
  });
}

/** Within a transaction as well. What this device has made of the table no longer counts. */
export async function writeAsThere(
  { id, status }: Pick<TableRow, "id" | "status">,
  on: Statements,
) {
  await on.run(
    `UPDATE ms_table SET status = COALESCE(statusThere, status), syncDate = ?
     WHERE id = ? AND status = ?`,
    [new Date().toISOString(), id, status],
  );
}

/** Within a transaction as well. They turn free together. */
export async function writeMerged(tables: readonly Pick<TableRow, "id">[], on: Statements) {
  for (const { id } of tables) {
    await writeTableState(id, "gabung", on);
    await on.run("UPDATE ms_table SET joined = ? WHERE id = ?", [tables[0]?.id ?? null, id]);
  }
}

/** Where the backend takes it for reserved: whether this device believes it. Nobody is told. */
export async function judgeReserved(table: TableRow, isFree: boolean): Promise<void> {
  const { id, status, statusThere } = table;
  if (isFree === (tableStateOf(status) === "kosong")) return;
  await run("UPDATE ms_table SET status = ? WHERE id = ? AND status = ? AND syncDate IS NOT NULL", [
    isFree ? "kosong" : statusThere,
    id,
    status,
  ]);
}

/** Stays on the device, as a note of what was done. */
export function queueTableOp(op: TableNote["op"], fields: JsonRecord): void {
  enqueueSync("other", { op, ...fields, at: new Date().toISOString() });
}

const POSTED_AS = { terisi: "OCCUPIED", kosong: "AVAILABLE" } as const;

type Told = keyof typeof POSTED_AS;

/**
 * As what the backend hears of it: merged tables are taken for it. It never hears of reservations, only that those
 * have left who sat there before.
 */
function toldAs({ status, statusThere }: TableRow): Told | null {
  const state = tableStateOf(status);
  if (isTaken(state)) return "terisi";
  return state === "kosong" || isTaken(tableStateOf(statusThere)) ? "kosong" : null;
}

/** What the backend hasn't answered yet. */
const owedState = (table: TableRow) => (table.syncDate === null ? toldAs(table) : null);

/**
 * Once the backend knows the state, a pull may bring a newer one. A table's states are told one after the
 * other: the last one has to arrive last.
 */
export function postTableState(reference: string, state: Told): Promise<void> {
  return inTurn(turnOf(reference), () => post(reference, state));
}

const turnOf = (table: string) => `table ${canonTableNo(table)}`;

async function post(reference: string, state: Told): Promise<void> {
  const before = findTable(await listTables(), reference);
  // It was told, or has changed, before its turn came: by now others may sit there.
  if (before && owedState(before) !== state) return;
  const result = await askTableTransition({ tableRef: reference, status: POSTED_AS[state] });
  const table = findTable(await listTables(), reference);
  if (!table) return;
  if (result.isRefused) await noteRefused(table, state).catch(noteFailure("follow a refusal"));
  if (!result.posted) return;
  await noteTold(table, state).catch(noteFailure("mark a table as told"));
  if (state === "terisi") {
    await raiseTimer(table.number, result.seatedMin).catch(noteFailure("set a table's timer"));
  }
}

/** One that has changed meanwhile is still to be told. A reservation stays this device's own. */
async function noteTold(table: TableRow, state: Told): Promise<void> {
  const { id, status } = table;
  const isTold = toldAs(table) === state && tableStateOf(status) !== "dipesan";
  await run(
    "UPDATE ms_table SET statusThere = ?, syncDate = iif(status = ?, ?, syncDate) WHERE id = ?",
    [POSTED_AS[state], isTold ? status : null, new Date().toISOString(), id],
  );
}

/**
 * It isn't asked again. A table that it won't free is as it says. One that it won't take has its guests all the
 * same, and no older word may free it.
 */
async function noteRefused(table: TableRow, state: Told): Promise<void> {
  if (toldAs(table) !== state) return;
  // It has never said that anybody sits there.
  if (state === "kosong" && table.statusThere === MAYBE_TAKEN) return noteTold(table, state);
  if (state === "terisi") {
    await run("UPDATE ms_table SET statusThere = NULL WHERE id = ?", [table.id]);
  }
  await writeAsThere(table, getDb());
  await matchTimers();
}

/** Whatever the backend is being told of tables right now, it has answered then. */
export async function untilTablesTold(): Promise<void> {
  const owed = (await listTables()).filter(owedState);
  await Promise.all(owed.map(({ number }) => inTurn(turnOf(number), async () => {})));
}

/** What the backend couldn't be told while it was out of reach. */
export async function postOwedTables(): Promise<void> {
  // Without tokens the backend would refuse it, and end the session.
  if (getSession()?.offline) return;
  const posts: Promise<void>[] = [];
  for (const table of await listTables()) {
    const state = owedState(table);
    if (state) posts.push(postTableState(table.number, state));
  }
  await Promise.all(posts);
}
