/**
 * What the backend must hear of a shift and its drawer. Nobody at the counter waits for it: what doesn't
 * get through now, waits. Nothing here rejects.
 */

import { keepFromPush } from "../../backend/outbox/askedLive";
import { isBehindCash } from "../../backend/outbox/drawerLine";
import type { WorkforceOpPayload } from "../../backend/outbox/entries";
import { dropItem, enqueueSync, whenRestored } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { forgetOwedItem, type OwedItem } from "../../backend/outbox/owedItems";
import { noteServerContact } from "../../backend/outbox/syncState";
import { listWaiting } from "../../backend/outbox/waiting";
import { noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import { readText } from "../../base/reading";
import { getSessionUser } from "../../session/session";
import { getCashSessionId } from "../drawer/cashSession";
import { findShiftToClose } from "../drawer/shiftLog";
import { cashMoveBe, cashOpenBe } from "./cashRegister";
import { flushPendingCashCloses, keepCount } from "./flushCashCloses";
import { drawerOf, keepDrawer } from "./shiftDrawer";
import { clockInBe, clockOutBe } from "./workforce";
import {
  cashClosePayload,
  cashMovePayload,
  cashOpenPayload,
  clockInPayload,
  clockOutPayload,
  shouldQueueW1,
  toNote,
} from "./workforceOperations";

let push: () => Promise<unknown> = async () => {};

/** The root gives what pushes the outbox, as far as the connection may be used. */
export function setShiftPush(pushNow: () => Promise<unknown>): void {
  push = pushNow;
}

/**
 * Something that the backend must hear of, as it waits in the outbox. Whoever stores the change keeps it in the
 * same transaction, and hands it on afterwards.
 */
type Told<Payload = WorkforceOpPayload> = OwedItem & { payload: Payload };

const toTell = <Payload extends WorkforceOpPayload>(payload: Payload): Told<Payload> => ({
  id: uuidv7(),
  kind: "other",
  payload,
});

type Drawer = { shiftId: string; cash: number; note: string };

export const openingOf = ({ shiftId, cash, note }: Drawer) => ({
  clockIn: toTell(clockInPayload(getSessionUser())),
  drawer: toTell({ ...cashOpenPayload(cash, note), shiftId }),
});

export async function tellOfOpening(opening: ReturnType<typeof openingOf>): Promise<void> {
  const { clockIn, drawer } = opening;
  // Both at once: cash that moves while the first answer takes its time stands behind its drawer.
  const [clocking, drawerOpening] = [queue(clockIn), queue(drawer)];
  await ask(clocking, () => clockInBe());
  const { shiftId, openingCash, note } = drawer.payload;
  await ask(drawerOpening, async (key) => {
    const result = await cashOpenBe(openingCash, note, key);
    if (result.ok) await keepDrawer(shiftId, result.data.sessionId);
    return result;
  });
}

/** `isOwn`: it is the shift of whoever is signed in. The backend ends nobody else's hours. */
export const closingOf = (counted: Drawer, isOwn = true) => ({
  counted,
  count: toTell({ ...cashClosePayload(counted.cash, counted.note), shiftId: counted.shiftId }),
  clockOut: isOwn ? toTell(clockOutPayload(getSessionUser())) : null,
});

type Closing = ReturnType<typeof closingOf>;

let closing = Promise.resolve();

/** Resolves once the backend has been told of the last count, or can't be. */
export const whenClosingTold = (): Promise<void> => closing;

export function tellOfClosing(told: Closing): Promise<void> {
  closing = tellCount(told);
  return closing;
}

async function tellCount({ counted, count, clockOut }: Closing): Promise<void> {
  try {
    const { shiftId, cash, note } = counted;
    await keepCount({
      ...(await drawerOf(shiftId)),
      shiftId,
      actualCash: cash,
      note: toNote(note) || null,
      at: new Date().toISOString(),
    });
    // From here on it waits in the list of counts.
    await forgetOwedItem(count.id);
  } catch {
    enqueueSync("other", count.payload, count.id);
  }
  if (clockOut) await ask(queue(clockOut), () => clockOutBe());
  // The sales first, then the payments that the first push has queued: the count has all in it.
  await push().catch(noteFailure("push before a drawer's count"));
  await push().catch(noteFailure("push before a drawer's count"));
  await flushPendingCashCloses().catch(noteFailure("send a drawer's count"));
}

export type CashMove = Told<ReturnType<typeof cashMovePayload>>;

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
  return toTell({ ...cashMovePayload(type, cash, reason, drawer), shiftId: shift.id });
}

export async function tellOfCashMove(move: CashMove): Promise<void> {
  const { serverSessionId: drawer, type, amount, reason } = move.payload;
  // The backend still has to open it.
  if (!drawer) enqueueSync("other", move.payload, move.id);
  else await ask(queue(move), (key) => cashMoveBe(drawer, type, amount, reason, key));
}

type Call = (key: string) => ReturnType<typeof clockInBe | typeof cashOpenBe | typeof cashMoveBe>;

/** The app may end before there is an answer. Until then the push leaves it alone. */
function queue({ id, payload }: Told) {
  return { item: enqueueSync("other", payload, id), leaveToPush: keepFromPush(id) };
}

/**
 * Asks at once, unless earlier operations still wait: yesterday's clock-out would end today's shift. Live and with the
 * push it has one key, so that it is booked once.
 */
async function ask({ item, leaveToPush }: ReturnType<typeof queue>, call: Call): Promise<void> {
  await whenRestored();
  const isFirst = listWaiting().find(isOfShift) === item;
  if (!isFirst || (await isBehindCash(item))) {
    leaveToPush();
    void push().catch(noteFailure("push a shift's news"));
    return;
  }
  const { id } = item;
  try {
    const result = await call(id);
    if (result.ok) noteServerContact();
    // A drawer that was opened without its id would stay open there: under the same key the push asks for it.
    const lacksId = !result.ok && result.code === "BAD_RESPONSE";
    if (!shouldQueueW1(result) && !lacksId) dropItem(id);
  } catch {
  } finally {
    leaveToPush();
  }
}

const isOfShift = ({ payload }: OutboxItem) => readText(payload.op).startsWith("be-");
