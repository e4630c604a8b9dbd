/** Stores the counts of closed drawers that still have to be sent to the backend. */

import { createListeners } from "../../base/listeners";
import { firstTextOrNumber, isRecord, readCount, readList, readText } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import { isServerSessionId } from "../drawer/cashSession";
import { currentDrawerKey, isCurrentDrawer } from "../drawer/drawerKey";
import { limitNote } from "./workforceOperations";

export type PendingCashClose = {
  /**
   * The backend's id of the cash session; empty if this device doesn't have it, for example because
   * the opening of the drawer is still queued.
   */
  sessionId: string;
  /**
   * The shift to which the drawer belongs. Each shift has at most one count. Missing in counts of
   * earlier app versions.
   */
  shiftId?: string;
  /** The cash that was counted. */
  actualCash: number;
  note: string | null;
  /** When the count was queued, as ISO time. */
  at: string;
  /** The backend has refused the count, because the session still has unpaid orders. */
  hasOpenOrders?: true;
  /**
   * The server, branch and terminal to which the drawer belongs, as `drawerKeyOf` writes them.
   * Missing in counts of earlier app versions.
   */
  place?: string;
};

const KEY = "tamboru.be.pendingCashCloses";

const changeListeners = createListeners();
export const onPendingClosesChanged = changeListeners.subscribe;

/** Loads the queued counts of this terminal. */
export async function loadPendingCashCloses(): Promise<PendingCashClose[]> {
  const closes = readCloses(await getJSON<unknown>(KEY));
  return closes.filter(({ place }) => place === undefined || isCurrentDrawer(place));
}

/** Queues the count of a drawer for the backend. It replaces an earlier count of the same shift. */
export async function recordPendingCashClose(close: PendingCashClose): Promise<void> {
  const [entry] = readCloses([{ place: currentDrawerKey(), ...close }]);
  if (entry)
    await changeCloses((closes) => [...closes.filter((each) => !isSameDrawer(each, entry)), entry]);
}

export async function dropPendingCashClose(
  close: Pick<PendingCashClose, "sessionId" | "shiftId">,
): Promise<void> {
  await changeCloses((closes) => closes.filter((each) => !isSameDrawer(each, close)));
}

/**
 * Stores in a queued count whether the backend has refused it because of unpaid orders. The count
 * keeps its place in the queue.
 */
export async function setCountHasOpenOrders(
  close: PendingCashClose,
  hasUnpaidOrders: boolean,
): Promise<void> {
  if (hasUnpaidOrders === (close.hasOpenOrders === true)) return;
  const hasOpenOrders = hasUnpaidOrders || undefined;
  await changeCloses((closes) =>
    closes.map((each) => (isSameDrawer(each, close) ? { ...each, hasOpenOrders } : each)),
  );
}

type Drawer = Pick<PendingCashClose, "sessionId" | "shiftId">;

function isSameDrawer(a: Drawer, b: Drawer): boolean {
  if (a.shiftId && b.shiftId) return a.shiftId === b.shiftId;
  return a.sessionId !== "" && a.sessionId === b.sessionId.trim();
}

async function changeCloses(
  edit: (closes: PendingCashClose[]) => PendingCashClose[],
): Promise<void> {
  await updateJSON<unknown>(KEY, [], (stored) => edit(readCloses(stored)));
  changeListeners.notify();
}

function readCloses(stored: unknown): PendingCashClose[] {
  return readList(stored)
    .filter(isRecord)
    .filter(({ sessionId, shiftId }) => isServerSessionId(sessionId) || readText(shiftId) !== "")
    .map((close) => ({
      sessionId: isServerSessionId(close.sessionId) ? readText(close.sessionId).trim() : "",
      actualCash: readCount(close.actualCash),
      note: typeof close.note === "string" ? limitNote(close.note) || null : null,
      at: firstTextOrNumber([close], ["at"]) || new Date(0).toISOString(),
      ...(typeof close.shiftId === "string" && { shiftId: close.shiftId }),
      ...(close.hasOpenOrders === true && { hasOpenOrders: true as const }),
      ...(typeof close.place === "string" && { place: close.place }),
    }));
}
