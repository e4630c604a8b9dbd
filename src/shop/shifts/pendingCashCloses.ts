import { firstUsable } from "../../backend/api/answers";
import { isRecord, readCount, readList, readText } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import { isServerSessionId } from "./cashSession";
import { toNote } from "./workforceOperations";

/**
 * Drawers that have been counted and closed here while the backend still has them open. However many
 * they are, each stays until the backend has its count.
 */

export type PendingCashClose = {
  /** The backend's id of the session. There is one close for each. */
  sessionId: string;
  /** What was counted. */
  actualCash: number;
  note: string | null;
  /** When it was put on the list, as ISO time. */
  at: string;
};

const KEY = "tamboru.be.pendingCashCloses";

export async function loadPendingCashCloses(): Promise<PendingCashClose[]> {
  return readCloses(await getJSON<unknown>(KEY));
}

/** Takes the place of an earlier close of the same session. */
export async function recordPendingCashClose(close: PendingCashClose): Promise<void> {
  const [entry] = readCloses([close]);
  if (entry) await change((closes) => [...without(closes, entry.sessionId), entry]);
}

export async function dropPendingCashClose(sessionId: string): Promise<void> {
  await change((closes) => without(closes, readText(sessionId).trim()));
}

async function change(edit: (closes: PendingCashClose[]) => PendingCashClose[]): Promise<void> {
  await updateJSON<unknown>(KEY, [], (stored) => edit(readCloses(stored)));
}

function without(closes: PendingCashClose[], sessionId: string): PendingCashClose[] {
  return closes.filter((close) => close.sessionId !== sessionId);
}

function readCloses(stored: unknown): PendingCashClose[] {
  return readList(stored)
    .filter(isRecord)
    .filter(({ sessionId }) => isServerSessionId(sessionId))
    .map((close) => ({
      sessionId: readText(close.sessionId).trim(),
      actualCash: readCount(close.actualCash),
      note: typeof close.note === "string" ? toNote(close.note) || null : null,
      at: firstUsable([close], ["at"]) || new Date(0).toISOString(),
    }));
}
