import { enqueueSync, isUnsent, listOutbox, whenRestored } from "../../backend/outbox/outbox";
import { noteServerContact } from "../../backend/outbox/syncState";
import { uuidv7 } from "../../base/ids";
import { readText } from "../../base/reading";
import { cashOpenBe } from "./cashRegister";
import { clearCashSessionId } from "./cashSession";
import { flushPendingCashCloses } from "./flushCashCloses";
import { recordPendingCashClose } from "./pendingCashCloses";
import { drawerOf, keepDrawer } from "./shiftDrawer";
import { clockInBe, clockOutBe } from "./workforce";
import {
  cashClosePayload,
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

export async function tellOfClosing({ shiftId, countedCash, note }: CountedDrawer): Promise<void> {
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

type Call = (key: string) => ReturnType<typeof clockInBe | typeof cashOpenBe>;

/**
 * Asks at once, unless earlier operations still wait: yesterday's clock-out would end today's shift.
 * What got no answer is queued under the same key, so that it is booked once.
 */
async function attempt(payload: WorkforceOpPayload, call: Call): Promise<void> {
  const key = uuidv7();
  try {
    await whenRestored();
    if (isAnyQueued()) {
      enqueueSync("other", payload, key);
      void push().catch(() => {});
      return;
    }
    const result = await call(key);
    if (result.ok) noteServerContact();
    else if (shouldQueueW1(result)) enqueueSync("other", payload, key);
  } catch {}
}

function isAnyQueued(): boolean {
  return listOutbox().some((item) => isUnsent(item) && readText(item.payload.op).startsWith("be-"));
}
