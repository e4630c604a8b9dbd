import { keepFromPush } from "../../backend/outbox/askedLive";
import {
  dropItem,
  enqueueSync,
  isUnsent,
  listOutbox,
  whenRestored,
} from "../../backend/outbox/outbox";
import type { OwedItem } from "../../backend/outbox/owedItems";
import { noteServerContact } from "../../backend/outbox/syncState";
import { uuidv7 } from "../../base/ids";
import { readText } from "../../base/reading";
import { cashMoveBe, cashOpenBe } from "./cashRegister";
import { clearCashSessionId, getCashSessionId } from "./cashSession";
import { flushPendingCashCloses } from "./flushCashCloses";
import { recordPendingCashClose } from "./pendingCashCloses";
import { drawerOf, keepDrawer } from "./shiftDrawer";
import { findShiftToClose } from "./shiftLog";
import { clockInBe, clockOutBe } from "./workforce";
import {
  cashClosePayload,
  cashMovePayload,
  cashOpenPayload,
  clockInPayload,
  clockOutPayload,
  shouldQueueW1,
  toNote,
  type WorkforceOpPayload,
} from "./workforceOperations";

/**
 * What the backend must hear of a shift and its drawer. Nobody at the counter waits for it: what doesn't
 * get through now, waits. Nothing here rejects.
 */

let push: () => Promise<unknown> = async () => {};

/** The root gives what pushes the outbox, as far as the connection may be used. */
export function setShiftPush(pushNow: () => Promise<unknown>): void {
  push = pushNow;
}

export type OpenedDrawer = { shiftId: string; openingCash: number; note: string };

export async function tellOfOpening({ shiftId, openingCash, note }: OpenedDrawer): Promise<void> {
  await attempt(clockInPayload(), () => clockInBe());
  const payload = { ...cashOpenPayload(openingCash, note), shiftId };
  await attempt(payload, async (key) => {
    const result = await cashOpenBe(openingCash, note, key);
    if (result.ok) await keepDrawer(shiftId, result.data.sessionId);
    return result;
  });
}

export type CountedDrawer = { shiftId: string; countedCash: number; note: string };

let closing = Promise.resolve();

/** Resolves once the backend has been told of the last count, or can't be. */
export const whenClosingTold = (): Promise<void> => closing;

export function tellOfClosing(drawer: CountedDrawer): Promise<void> {
  closing = tellCount(drawer);
  return closing;
}

async function tellCount({ shiftId, countedCash, note }: CountedDrawer): Promise<void> {
  // Before anything is asked: an app that ends meanwhile must not lose the count.
  await keepCount({ shiftId, countedCash, note }).catch(() =>
    enqueueSync("other", { ...cashClosePayload(countedCash, note), shiftId }),
  );
  await attempt(clockOutPayload(), () => clockOutBe());
  // The sales first, then the payments that the first push has queued: the count has all in it.
  await push().catch(() => {});
  await push().catch(() => {});
  await flushPendingCashCloses().catch(() => {});
}

async function keepCount({ shiftId, countedCash, note }: CountedDrawer): Promise<void> {
  const { sessionId, place } = await drawerOf(shiftId);
  await recordPendingCashClose({
    sessionId,
    shiftId,
    actualCash: countedCash,
    note: toNote(note) || null,
    at: new Date().toISOString(),
    place,
  });
  if (sessionId) await clearCashSessionId(sessionId);
}

/** Cash that moved, as it waits in the outbox. */
export type CashMove = OwedItem & { payload: ReturnType<typeof cashMovePayload> };

/**
 * Cash that was put into the drawer, or taken out of it (below 0), for the transaction that stores it. null
 * without an open shift.
 */
export async function cashMoveOf(amount: number, reason: string): Promise<CashMove | null> {
  const shift = await findShiftToClose();
  const type = amount < 0 ? "PAID_OUT" : "PAID_IN";
  const cash = Math.abs(amount);
  if (!shift || cash === 0 || toNote(reason) === "") return null;
  const { sessionId } = await drawerOf(shift.id);
  // Shifts from before an update of the app don't know their drawer.
  const drawer = sessionId || (await getCashSessionId()) || "";
  const payload = { ...cashMovePayload(type, cash, reason, drawer), shiftId: shift.id };
  return { id: uuidv7(), kind: "other", payload };
}

export async function tellOfCashMove({ id, payload }: CashMove): Promise<void> {
  const { serverSessionId: drawer, type, amount, reason } = payload;
  // The backend still has to open it.
  if (!drawer) enqueueSync("other", payload, id);
  else await attempt(payload, (key) => cashMoveBe(drawer, type, amount, reason, key), id);
}

type Call = (key: string) => ReturnType<typeof clockInBe | typeof cashOpenBe | typeof cashMoveBe>;

/**
 * Asks at once, unless earlier operations still wait: yesterday's clock-out would end today's shift.
 * It is queued before, since the app may end meanwhile, and under one key, so that it is booked once.
 */
async function attempt(payload: WorkforceOpPayload, call: Call, key?: string): Promise<void> {
  await whenRestored();
  const mustQueue = isAnyQueued();
  const { id } = enqueueSync("other", payload, key);
  if (mustQueue) {
    void push().catch(() => {});
    return;
  }
  const leaveToPush = keepFromPush(id);
  try {
    const result = await call(id);
    if (result.ok) noteServerContact();
    if (!shouldQueueW1(result)) dropItem(id);
  } catch {
  } finally {
    leaveToPush();
  }
}

function isAnyQueued(): boolean {
  return listOutbox().some((item) => isUnsent(item) && readText(item.payload.op).startsWith("be-"));
}
