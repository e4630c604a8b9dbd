/**
 * Reports to the backend immediately that a table has become free or occupied. The caller has
 * already changed the table on this device. A request without a usable answer isn't repeated here:
 * `reportPendingTables` reports the state again later.
 */

import { getApiMode } from "../../backend/api/apiMode";
import { getBackendTime } from "../../backend/api/backendClock";
import type { TerminalApiFailure } from "../../backend/api/terminalApi";
import { logAndReturn } from "../../base/failures";
import { readId } from "../../base/reading";
import { setJSON, updateJSON } from "../../base/store";
import { getBinding } from "../../session/binding";
import { type TableTransition, transitionTerminalTable } from "../sales/terminalSales";
import { findTable, listTables } from "./tableRows";

export type TableTransitionResult = {
  posted: boolean;
  /**
   * Since when the table has this state, by the backend's clock; empty if the backend doesn't say
   * it.
   */
  statusSince: string;
  /** Whole minutes since `statusSince`; -1 if that isn't known. */
  seatedMin: number;
  conflict: "" | "capacity";
  reason: "" | "unbound" | "dummy" | "rejected" | "no-numeric-id" | "offline";
};

/**
 * The storage key of a note for staff. The note is "capacity" after the backend has refused a party
 * that was too large for its table. It is deleted when any table becomes free.
 */
export const TABLE_SERVER_NOTE_KEY = "tamboru.tables.serverNote";
/**
 * The storage key for how many minutes guests had sat at each table when the backend last answered,
 * by table id.
 */
const SEATED_MIN_KEY = "tamboru.tables.seatedMin";

const notPosted = (reason: TableTransitionResult["reason"]): TableTransitionResult => ({
  posted: false,
  statusSince: "",
  seatedMin: -1,
  conflict: "",
  reason,
});

type TransitionRequest = TableTransition & { tableRef: string };

/**
 * Sends a table's new state to the backend. `tableRef`: the table's number, or its id. Never
 * rejects.
 */
export async function postTableTransition(
  request: TransitionRequest,
): Promise<TableTransitionResult> {
  const { isRefused, ...result } = await sendTableTransition(request);
  return result;
}

/**
 * Does the same as `postTableTransition`. `isRefused`: whether the backend has refused the state
 * and would refuse it again.
 */
export async function sendTableTransition({
  tableRef,
  ...transition
}: TransitionRequest): Promise<TableTransitionResult & { isRefused?: boolean }> {
  const terminalId = getBinding()?.terminalId;
  if (!terminalId) return notPosted("unbound");
  if (getApiMode() !== "real") return notPosted("dummy");
  const reference = tableRef.trim();
  if (reference === "") return notPosted("rejected");
  const localId = await findTableId(reference);
  const tableId = readId(localId);
  if (tableId === null) return notPosted("no-numeric-id");
  try {
    const answer = await transitionTerminalTable(terminalId, tableId, transition);
    if (!answer.ok) {
      const result = await recordRefusal(answer, transition.status);
      return { ...result, isRefused: result.reason === "rejected" };
    }
    const statusSince = answer.data.statusSince ?? "";
    const seatedMin = seatedMinSince(statusSince);
    if (transition.status === "AVAILABLE") await setJSON(TABLE_SERVER_NOTE_KEY, "");
    else if (seatedMin >= 0) await recordSeatedMinutes(localId, seatedMin);
    return { posted: true, statusSince, seatedMin, conflict: "", reason: "" };
  } catch {
    return notPosted("offline");
  }
}

async function findTableId(reference: string): Promise<string> {
  const tables = await listTables().catch(() => []);
  return findTable(tables, reference)?.id ?? reference;
}

async function recordRefusal(
  answer: TerminalApiFailure,
  wanted: TableTransition["status"],
): Promise<TableTransitionResult> {
  if (answer.is === "silent" || answer.status === 404) return notPosted("offline");
  const { status, errorCode = "" } = answer;
  const isTooSmall =
    status === 409 && wanted === "OCCUPIED" && errorCode.toUpperCase().includes("CAPACITY");
  if (!isTooSmall) return notPosted("rejected");
  await setJSON(TABLE_SERVER_NOTE_KEY, "capacity");
  return { ...notPosted("rejected"), conflict: "capacity" };
}

async function recordSeatedMinutes(tableId: string, minutes: number): Promise<void> {
  await updateJSON<Record<string, number>>(SEATED_MIN_KEY, {}, (all) => ({
    ...all,
    [tableId]: minutes,
  })).catch(logAndReturn("store how long guests have sat"));
}

function seatedMinSince(statusSince: string): number {
  const since = Date.parse(statusSince);
  return Number.isNaN(since) ? -1 : Math.max(0, Math.floor((getBackendTime() - since) / 60_000));
}
