/**
 * Changes the state of tables on this device, and reports it to the backend. Apart from a pull,
 * nothing else changes these states. `orders/tableUse.ts` decides which state a table gets because
 * of its orders.
 */

import type { TableChangeNote } from "../../backend/outbox/entries";
import { enqueueSync } from "../../backend/outbox/outbox";
import { recordRowChange } from "../../backend/outbox/rowChanges";
import { getDb, initDb, run, type Statements, withTransaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import type { JsonRecord } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import { getSession } from "../../session/session";
import { canonTableNo } from "./tableNumbers";
import { findTable, listTables, type TableRow } from "./tableRows";
import { hasSeatedGuests, type TableState, tableStateOf } from "./tableStates";
import { raiseTimer, updateTimers } from "./tableTimers";
import { sendTableTransition } from "./tableTransition";

/**
 * Marks a table as occupied, because guests have ordered there. Also reports that to the backend,
 * without waiting for the answer. `canOccupy` is called inside the transaction. If it returns
 * false, nothing changes.
 */
export async function occupyTable(
  reference: string,
  canOccupy: (tx: Statements) => Promise<boolean> = async () => true,
): Promise<void> {
  if (reference.trim() === "") return;
  await initDb();
  const isOccupied = await withTransaction(async (tx) => {
    if (!(await canOccupy(tx))) return false;
    const table = findTable(await listTables(tx), reference);
    if (table) await markTableOccupied(table, tx);
    return true;
  });
  if (!isOccupied) return;
  await updateTimers();
  void recordAndPostTableState(reference, "terisi");
}

/**
 * Marks a table as free, whatever was ordered there. Tables that are merged with it don't change.
 * `onReported` is called when the request to the backend has ended, or if none is needed.
 */
export async function clearTable(reference: string, onReported = () => {}): Promise<void> {
  if (reference.trim() === "") return;
  const table = findTable(await listTables(), reference);
  if (table) await setTableState(table, "kosong");
  void recordAndPostTableState(reference, "kosong").then(onReported);
}

const STATE_OPS = { terisi: "table-occupy", kosong: "table-clear" } as const;

/** Reports a table's state to the backend. Call it once the state is stored on this device. */
export function recordAndPostTableState(
  reference: string,
  state: keyof typeof STATE_OPS,
): Promise<void> {
  queueTableOp(STATE_OPS[state], { table: reference });
  return postTableState(reference, state);
}

/**
 * Stores a table's state, and starts or ends the table's timer. It doesn't report the state to the
 * backend: the caller does that, or later `reportPendingTables`.
 */
export async function setTableState({ id }: Pick<TableRow, "id">, state: TableState) {
  await writeTableState(id, state, getDb());
  await updateTimers();
}

/** Stores a table's state. Call `updateTimers` afterwards, once the transaction has ended. */
export async function writeTableState(id: string, state: TableState, on: Statements) {
  recordRowChange("ms_table", id);
  await on.run("UPDATE ms_table SET status = ?, syncDate = NULL WHERE id = ?", [state, id]);
}

/** Marks a table as occupied. If it is merged with others, it stays merged. */
export async function markTableOccupied(
  { id, status }: Pick<TableRow, "id" | "status">,
  on: Statements,
) {
  await writeTableState(id, tableStateOf(status) === "gabung" ? "gabung" : "terisi", on);
}

/**
 * Stored in `statusThere` if the backend may still have the table as occupied: it may not know yet
 * that the guests have left.
 */
const ASSUMED_OCCUPIED = "terisi";

/**
 * Reserves a table on this device, unless guests sit there by now. If the backend doesn't know yet
 * that the last guests have left, it still gets that report.
 */
export async function reserveIfFree({ id }: Pick<TableRow, "id">): Promise<void> {
  await initDb();
  await withTransaction(async (tx) => {
    const table = (await listTables(tx)).find((each) => each.id === id);
    if (!table || tableStateOf(table.status) !== "kosong") return;
    if (table.syncDate === null && !hasSeatedGuests(tableStateOf(table.statusThere))) {
      await tx.run("UPDATE ms_table SET statusThere = ? WHERE id = ?", [ASSUMED_OCCUPIED, id]);
    }
    await writeTableState(id, "dipesan", tx);
  });
}

/**
 * Gives a table the state that it last had in the backend, so that changes of this device no longer
 * count. If that state isn't known, the table keeps its own, which then counts as reported. Does
 * nothing if the table's state is no longer `status`. `on` may be the handle of a transaction.
 */
export async function applyBackendState(
  { id, status }: Pick<TableRow, "id" | "status">,
  on: Statements,
) {
  await on.run(
    `UPDATE ms_table SET status = COALESCE(statusThere, status), syncDate = ?
     WHERE id = ? AND status = ?`,
    [new Date().toISOString(), id, status],
  );
}

/**
 * Merges tables. They are then freed together when their last order ends. `on` may be the handle of
 * a transaction.
 */
export async function markTablesMerged(tables: readonly Pick<TableRow, "id">[], on: Statements) {
  for (const { id } of tables) {
    await writeTableState(id, "gabung", on);
    await on.run("UPDATE ms_table SET joined = ? WHERE id = ?", [tables[0]?.id ?? null, id]);
  }
}

/**
 * Decides whether a table that is reserved in the backend counts as free on this device. This is
 * never reported to the backend.
 */
export async function setFreeDespiteReservation(table: TableRow, isFree: boolean): Promise<void> {
  const { id, status, statusThere } = table;
  if (isFree === (tableStateOf(status) === "kosong")) return;
  await run("UPDATE ms_table SET status = ? WHERE id = ? AND status = ? AND syncDate IS NOT NULL", [
    isFree ? "kosong" : statusThere,
    id,
    status,
  ]);
}

/** Records what was done with a table or a booking. The record stays on this device. */
export function queueTableOp(op: TableChangeNote["op"], fields: JsonRecord): void {
  enqueueSync("other", { op, ...fields, at: new Date().toISOString() });
}

const BACKEND_STATES = { terisi: "OCCUPIED", kosong: "AVAILABLE" } as const;

type ReportedState = keyof typeof BACKEND_STATES;

/**
 * The state to report to the backend; null if there is none. Merged tables count as occupied.
 * Reservations aren't reported. But if the backend has a reserved table as occupied, it is reported
 * as free, because the former guests have left.
 */
function stateToReport({ status, statusThere }: TableRow): ReportedState | null {
  const state = tableStateOf(status);
  if (hasSeatedGuests(state)) return "terisi";
  return state === "kosong" || hasSeatedGuests(tableStateOf(statusThere)) ? "kosong" : null;
}

/** The state that the backend hasn't accepted yet; null if there is none. */
const unreportedState = (table: TableRow) =>
  table.syncDate === null ? stateToReport(table) : null;

/**
 * Reports a table's state to the backend, unless it was already reported or has changed meanwhile.
 * The states of one table are sent one after the other, so that the last one arrives last. Once the
 * backend has accepted the state, a pull may replace it.
 */
export function postTableState(reference: string, state: ReportedState): Promise<void> {
  return runInOrder(queueKeyOf(reference), () => sendTableState(reference, state));
}

const queueKeyOf = (table: string) => `table ${canonTableNo(table)}`;

async function sendTableState(reference: string, state: ReportedState): Promise<void> {
  const before = findTable(await listTables(), reference);
  // The state was reported or has changed while this request waited for its turn. Other guests may
  // sit there by now.
  if (before && unreportedState(before) !== state) return;
  const result = await sendTableTransition({ tableRef: reference, status: BACKEND_STATES[state] });
  const table = findTable(await listTables(), reference);
  if (!table) return;
  if (result.isRefused) await recordRefused(table, state).catch(logAndReturn("react to a refusal"));
  if (!result.posted) return;
  await recordAccepted(table, state).catch(logAndReturn("mark a table's state as reported"));
  if (state === "terisi") {
    await raiseTimer(table.number, result.seatedMin).catch(logAndReturn("set a table's timer"));
  }
}

/**
 * Records that the backend has accepted the state, so that a pull may replace it from now on. If
 * the table has changed meanwhile, its new state still has to be reported. A table that this device
 * has reserved never counts as accepted: the backend doesn't have that reservation, so a pull would
 * remove it.
 */
async function recordAccepted(table: TableRow, state: ReportedState): Promise<void> {
  const { id, status } = table;
  const isReported = stateToReport(table) === state && tableStateOf(status) !== "dipesan";
  await run(
    "UPDATE ms_table SET statusThere = ?, syncDate = iif(status = ?, ?, syncDate) WHERE id = ?",
    [BACKEND_STATES[state], isReported ? status : null, new Date().toISOString(), id],
  );
}

/**
 * Records that the backend has refused the state, so that it isn't sent again. If the backend
 * refuses to free a table, this device takes over the backend's state. If it refuses to occupy one,
 * the table stays occupied here, because its guests are there. So `statusThere` is deleted first:
 * it may be older, and would free the table.
 */
async function recordRefused(table: TableRow, state: ReportedState): Promise<void> {
  if (stateToReport(table) !== state) return;
  // The backend has never had the table as occupied. This device has only assumed that.
  if (state === "kosong" && table.statusThere === ASSUMED_OCCUPIED)
    return recordAccepted(table, state);
  if (state === "terisi") {
    await run("UPDATE ms_table SET statusThere = NULL WHERE id = ?", [table.id]);
  }
  await applyBackendState(table, getDb());
  await updateTimers();
}

/** Waits until all requests about tables that are being sent now have ended. */
export async function waitForTableReports(): Promise<void> {
  const unreported = (await listTables()).filter(unreportedState);
  await Promise.all(unreported.map(({ number }) => runInOrder(queueKeyOf(number), async () => {})));
}

/** Reports all states that the backend hasn't accepted yet, for example after an outage. */
export async function reportPendingTables(): Promise<void> {
  // After an offline sign-in there are no tokens. The backend would refuse the request and end the
  // session.
  if (getSession()?.offline) return;
  const posts: Promise<void>[] = [];
  for (const table of await listTables()) {
    const state = unreportedState(table);
    if (state) posts.push(postTableState(table.number, state));
  }
  await Promise.all(posts);
}
