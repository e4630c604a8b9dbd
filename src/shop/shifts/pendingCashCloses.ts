/**
 * Drawers that have been counted and closed here while the backend still has them open. However many
 * they are, each stays until the backend has its count.
 */

import { createListeners } from "../../base/listeners";
import { firstTextOrNumber, isRecord, readCount, readList, readText } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import { isServerSessionId } from "../drawer/cashSession";
import { isHere, placeHere } from "../drawer/place";
import { toNote } from "./workforceOperations";

export type PendingCashClose = {
  /** The backend's id of the session; empty while the backend hasn't heard of the shift's opening. */
  sessionId: string;
  /** The shift whose drawer it is, where it is known. There is one close for each. */
  shiftId?: string;
  /** What was counted. */
  actualCash: number;
  note: string | null;
  /** When it was put on the list, as ISO time. */
  at: string;
  /** The backend has refused it: some orders of that drawer are unpaid there. */
  hasOpenOrders?: true;
  /** Where the drawer stands; absent for one that an earlier version has kept. */
  place?: string;
};

const KEY = "tamboru.be.pendingCashCloses";

const changed = createListeners();
export const onPendingClosesChanged = changed.subscribe;

/** Those of the drawers that stand here. */
export async function loadPendingCashCloses(): Promise<PendingCashClose[]> {
  const closes = readCloses(await getJSON<unknown>(KEY));
  return closes.filter(({ place }) => place === undefined || isHere(place));
}

/** Takes the place of an earlier close of the same session. */
export async function recordPendingCashClose(close: PendingCashClose): Promise<void> {
  const [entry] = readCloses([{ place: placeHere(), ...close }]);
  if (entry) await change((closes) => [...closes.filter((each) => !isSame(each, entry)), entry]);
}

export async function dropPendingCashClose(
  close: Pick<PendingCashClose, "sessionId" | "shiftId">,
): Promise<void> {
  await change((closes) => closes.filter((each) => !isSame(each, close)));
}

/** It stays where it is on the list. */
export async function noteOpenOrders(close: PendingCashClose, hasThem: boolean): Promise<void> {
  if (hasThem === (close.hasOpenOrders === true)) return;
  const hasOpenOrders = hasThem || undefined;
  await change((closes) =>
    closes.map((each) => (isSame(each, close) ? { ...each, hasOpenOrders } : each)),
  );
}

type Drawer = Pick<PendingCashClose, "sessionId" | "shiftId">;

function isSame(a: Drawer, b: Drawer): boolean {
  if (a.shiftId && b.shiftId) return a.shiftId === b.shiftId;
  return a.sessionId !== "" && a.sessionId === b.sessionId.trim();
}

async function change(edit: (closes: PendingCashClose[]) => PendingCashClose[]): Promise<void> {
  await updateJSON<unknown>(KEY, [], (stored) => edit(readCloses(stored)));
  changed.notify();
}

function readCloses(stored: unknown): PendingCashClose[] {
  return readList(stored)
    .filter(isRecord)
    .filter(({ sessionId, shiftId }) => isServerSessionId(sessionId) || readText(shiftId) !== "")
    .map((close) => ({
      sessionId: isServerSessionId(close.sessionId) ? readText(close.sessionId).trim() : "",
      actualCash: readCount(close.actualCash),
      note: typeof close.note === "string" ? toNote(close.note) || null : null,
      at: firstTextOrNumber([close], ["at"]) || new Date(0).toISOString(),
      ...(typeof close.shiftId === "string" && { shiftId: close.shiftId }),
      ...(close.hasOpenOrders === true && { hasOpenOrders: true as const }),
      ...(typeof close.place === "string" && { place: close.place }),
    }));
}
