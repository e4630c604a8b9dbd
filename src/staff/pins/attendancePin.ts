import { initDb, query } from "../../base/db/database";
import { verifyGrantPin } from "../../session/grants";
import { verifyPinHash } from "../../session/pinHash";
import { getSession, getSessionUser } from "../../session/session";
import { createAttemptLock } from "./attemptLock";
import { digitsOf } from "./digits";
import { loadPinRecord } from "./pinRecords";

/** null: it can't be told, since nothing was typed or the device knows nobody. */
export type PinOwner = { ok: true; userId: string } | { ok: false } | { ok: null };

const lock = createAttemptLock();

export const pinAttemptsLeft = lock.attemptsLeft;
export const pinLockRemainingSec = lock.remainingSec;
/** The backend knows whose PIN it was. */
export const forgetPinFailures = lock.reset;

export function isPinLocked(): boolean {
  return pinLockRemainingSec() > 0;
}

/** Finds out whose PIN this is. */
export async function verifyAttendancePin(text: string): Promise<PinOwner> {
  const pin = digitsOf(text);
  if (pin === "") return { ok: null };
  if (!lock.isOpen()) return { ok: false };
  const users = await loadUserIds();
  if (users.length === 0) return { ok: null };
  const userId = (await findAmong(users, pin)) ?? (await findInSession(users, pin));
  if (userId === null) {
    lock.fail();
    return { ok: false };
  }
  lock.reset();
  return { ok: true, userId };
}

async function loadUserIds(): Promise<string[]> {
  try {
    await initDb();
    return (await query<{ id: string }>("SELECT id FROM ms_posuser")).map(({ id }) => id);
  } catch {
    return [];
  }
}

async function findAmong(users: Iterable<string>, pin: string): Promise<string | null> {
  for (const userId of users) {
    const record = await loadPinRecord(userId);
    if (!record) continue;
    await letOthersRun();
    if (verifyPinHash(pin, record)) return userId;
  }
  return null;
}

/** Somebody may be signed in whom the list of users doesn't have yet. */
async function findInSession(tried: string[], pin: string): Promise<string | null> {
  const user = getSessionUser();
  if (user === null) return null;
  await letOthersRun();
  if (verifyGrantPin(pin)) return user;
  const names = new Set([getSession()?.username || user, user]);
  for (const userId of tried) names.delete(userId);
  return findAmong(names, pin);
}

/** Each check takes thousands of digests, and the screen must go on answering. */
function letOthersRun(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, 0));
}
