/**
 * Informs the backend when a shift is opened or closed, and when petty cash is put into the drawer
 * or taken out. Callers needn't wait for it: whatever can't be sent now is queued.
 */

import { mustOpeningAwaitCash } from "../../backend/outbox/cashSendOrder";
import { lockForDirectSend } from "../../backend/outbox/directSends";
import type { WorkforceOpPayload } from "../../backend/outbox/entries";
import { enqueueSync, removeOutboxItem, whenRestored } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { deleteStoredEntry, type StoredEntry } from "../../backend/outbox/storedEntries";
import { noteServerContact } from "../../backend/outbox/syncState";
import { listUnsentItems } from "../../backend/outbox/unsentItems";
import { logAndReturn } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { readText } from "../../base/reading";
import { getSessionUserId } from "../../session/session";
import { getCashSessionId } from "../drawer/cashSession";
import { findOpenShift } from "../drawer/shiftLog";
import { cashMoveBe, cashOpenBe } from "./cashRegister";
import { flushPendingCashCloses, queueCashCount } from "./flushCashCloses";
import { findDrawerOfShift, saveSessionOfShift } from "./shiftDrawer";
import { clockInBe, clockOutBe } from "./workforce";
import {
  cashClosePayload,
  cashMovePayload,
  cashOpenPayload,
  clockInPayload,
  clockOutPayload,
  limitNote,
  shouldQueueW1,
} from "./workforceOperations";

let push: () => Promise<unknown> = async () => {};

/**
 * Registers the function that sends the queue. That function may send nothing, for example without
 * Wi-Fi if the user allows pushes only over Wi-Fi.
 */
export function setPushForShifts(pushNow: () => Promise<unknown>): void {
  push = pushNow;
}

/**
 * An entry for the backend. The caller stores it in the same transaction as the change itself, and
 * sends or queues it after that.
 */
type BackendEntry<Payload = WorkforceOpPayload> = StoredEntry & { payload: Payload };

const createBackendEntry = <Payload extends WorkforceOpPayload>(
  payload: Payload,
): BackendEntry<Payload> => ({
  id: uuidv7(),
  kind: "other",
  payload,
});

type Drawer = { shiftId: string; cash: number; note: string };

/** Creates the entries for a new shift: the user's clock-in and the opening of the drawer. */
export const createOpeningEntries = ({ shiftId, cash, note }: Drawer) => ({
  clockIn: createBackendEntry(clockInPayload(getSessionUserId())),
  drawer: createBackendEntry({ ...cashOpenPayload(cash, note), shiftId }),
});

export async function sendShiftOpening(
  opening: ReturnType<typeof createOpeningEntries>,
): Promise<void> {
  const { clockIn, drawer } = opening;
  // Queues both entries before the first request. Cash that moves during that request is then
  // queued after the opening of its drawer.
  const [clocking, drawerOpening] = [queueAndLock(clockIn), queueAndLock(drawer)];
  await sendOrPush(clocking, () => clockInBe());
  const { shiftId, openingCash, note } = drawer.payload;
  await sendOrPush(drawerOpening, async (key) => {
    const result = await cashOpenBe(openingCash, note, key);
    if (result.ok) await saveSessionOfShift(shiftId, result.data.sessionId);
    return result;
  });
}

/**
 * Creates the entries for a closed shift: the drawer's count and the user's clock-out. `isOwn`: the
 * shift belongs to the signed-in user. If not, nobody is clocked out, because the backend can only
 * clock out the signed-in user.
 */
export const createClosingEntries = (counted: Drawer, isOwn = true) => ({
  counted,
  count: createBackendEntry({
    ...cashClosePayload(counted.cash, counted.note),
    shiftId: counted.shiftId,
  }),
  clockOut: isOwn ? createBackendEntry(clockOutPayload(getSessionUserId())) : null,
});

type Closing = ReturnType<typeof createClosingEntries>;

let closing = Promise.resolve();

/** Resolves once the last closed shift was sent to the backend, or couldn't be sent. */
export const whenClosingSent = (): Promise<void> => closing;

export function sendShiftClosing(entries: Closing): Promise<void> {
  closing = sendCount(entries);
  return closing;
}

async function sendCount({ counted, count, clockOut }: Closing): Promise<void> {
  try {
    const { shiftId, cash, note } = counted;
    await queueCashCount({
      ...(await findDrawerOfShift(shiftId)),
      shiftId,
      actualCash: cash,
      note: limitNote(note) || null,
      at: new Date().toISOString(),
    });
    // The count is in the list of queued counts now, so this copy isn't needed.
    await deleteStoredEntry(count.id);
  } catch {
    enqueueSync("other", count.payload, count.id);
  }
  if (clockOut) await sendOrPush(queueAndLock(clockOut), () => clockOutBe());
  // The first push sends the sales and queues their payments. The second one sends these payments.
  // The count includes them, so it comes last.
  await push().catch(logAndReturn("push before a drawer's count"));
  await push().catch(logAndReturn("push before a drawer's count"));
  await flushPendingCashCloses().catch(logAndReturn("send a drawer's count"));
}

export type CashMoveEntry = BackendEntry<ReturnType<typeof cashMovePayload>>;

/**
 * Creates the entry for petty cash that was put into the drawer, or taken out of it (`amount` below
 * 0). The caller stores it in the transaction of that change. Returns null if no shift is open, or
 * if the amount or the reason is missing.
 */
export async function createCashMoveEntry(
  amount: number,
  reason: string,
): Promise<CashMoveEntry | null> {
  const shift = await findOpenShift();
  const type = amount < 0 ? "PAID_OUT" : "PAID_IN";
  const cash = Math.abs(amount);
  if (!shift || cash === 0 || limitNote(reason) === "") return null;
  const { sessionId } = await findDrawerOfShift(shift.id);
  // Shifts of earlier app versions have no session id of their own.
  const drawer = sessionId || (await getCashSessionId()) || "";
  return createBackendEntry({ ...cashMovePayload(type, cash, reason, drawer), shiftId: shift.id });
}

export async function sendCashMove(move: CashMoveEntry): Promise<void> {
  const { serverSessionId: drawer, type, amount, reason } = move.payload;
  // The backend hasn't opened the drawer yet. The push sends the movement after the opening.
  if (!drawer) enqueueSync("other", move.payload, move.id);
  else await sendOrPush(queueAndLock(move), (key) => cashMoveBe(drawer, type, amount, reason, key));
}

type SendRequest = (
  key: string,
) => ReturnType<typeof clockInBe | typeof cashOpenBe | typeof cashMoveBe>;

/**
 * Queues an entry that is sent directly, and locks it, so that a push doesn't send it as well. If
 * the app ends before the answer, the next push sends it.
 */
function queueAndLock({ id, payload }: BackendEntry) {
  return { item: enqueueSync("other", payload, id), leaveToPush: lockForDirectSend(id) };
}

/**
 * Sends a queued entry directly if no other entry about shifts, and no cash of an earlier shift,
 * must be sent before it. If the backend refuses that request, the entry is removed from the queue.
 * If something else must be sent first, starts a push, which sends the entries in sequence: if
 * yesterday's clock-out arrived late, it would end today's shift.
 */
async function sendOrPush(
  { item, leaveToPush }: ReturnType<typeof queueAndLock>,
  call: SendRequest,
): Promise<void> {
  await whenRestored();
  const isFirst = listUnsentItems().find(isShiftEntry) === item;
  if (!isFirst || (await mustOpeningAwaitCash(item))) {
    leaveToPush();
    void push().catch(logAndReturn("push a shift's entries"));
    return;
  }
  const { id } = item;
  try {
    const result = await call(id);
    if (result.ok) noteServerContact();
    // The backend opened the drawer but gave no session id. The entry stays queued, so that the
    // push sends it again under the same key and gets the id.
    const lacksId = !result.ok && result.code === "BAD_RESPONSE";
    if (!shouldQueueW1(result) && !lacksId) removeOutboxItem(id);
  } catch {
  } finally {
    leaveToPush();
  }
}

const isShiftEntry = ({ payload }: OutboxItem) => readText(payload.op).startsWith("be-");
