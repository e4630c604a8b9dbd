import { initDb, query } from "../../base/db/database";
import { fill } from "../../base/i18n/fill";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { verifyGrantPin } from "../../session/grants";
import { verifyPinHash } from "../../session/pinHash";
import { getSession, getSessionUser } from "../../session/session";
import { MAX_FAILURES } from "./attemptLock";
import { digitsOf } from "./digits";
import { loadPinRecord } from "./pinRecords";
import { createUserLocks } from "./userLocks";

/** null: it can't be told, since nothing was typed or the device knows nobody. */
export type PinOwner = { ok: true; userId: string } | { ok: false } | { ok: null };

/** Nobody says whose PIN they type, so a wrong one is a try at everybody's. */
const locks = createUserLocks("tamboru.pin.attempts");

/** Of whoever has the fewest left. */
export const pinAttemptsLeft = () =>
  Math.min(MAX_FAILURES, ...locks.inUse().map((lock) => (lock.isOpen() ? lock.attemptsLeft() : 0)));

/** Until nobody's PIN is locked any more. */
export const pinLockRemainingSec = () =>
  Math.max(0, ...locks.inUse().map(({ remainingSec }) => remainingSec()));

export function isPinLocked(): boolean {
  return pinLockRemainingSec() > 0;
}

/** What somebody reads whose PIN wasn't found. While any is locked, that may be why. */
export function describeWrongPin(text: TextKey): string {
  const n = pinLockRemainingSec();
  return n > 0 ? fill(tr("g_pin_offline_locked"), { n }) : tr(text);
}

/** The backend knows that the user has the right PIN. */
export const forgetPinFailures = (userId: string) => locks.of(userId).reset();

/** Finds out whose PIN this is. A wrong one counts. `meant`: of several who have the same, the first of these. */
export async function verifyAttendancePin(
  text: string,
  meant: string[] = [getSessionUser() ?? ""],
): Promise<PinOwner> {
  await locks.load();
  const tried = new Set<string>();
  const mayTry = (userId: string) => {
    const isOpen = locks.of(userId).isOpen();
    if (isOpen) tried.add(userId);
    return isOpen;
  };
  const owner = await findPinOwner(text, meant, mayTry);
  if (owner.ok) forgetPinFailures(owner.userId);
  else for (const userId of tried) locks.of(userId).fail();
  return owner;
}

/** As above, for those who count wrong PINs themselves. */
export async function findPinOwner(
  text: string,
  meant: string[] = [],
  mayTry: MayTry = () => true,
): Promise<PinOwner> {
  const pin = digitsOf(text);
  const known = await readUserIds().catch(() => null);
  if (pin === "" || known?.length === 0) return { ok: null };
  const staff = known ?? [];
  const users = [...new Set([...meant.filter((userId) => staff.includes(userId)), ...staff])];
  const userId = (await findAmong(users, pin, mayTry)) ?? (await findInSession(users, pin, mayTry));
  if (userId !== null) return { ok: true, userId };
  // Where the list can't be read, it may be a colleague's.
  return { ok: known ? false : null };
}

/** Those who have left the merchant are known by name alone. */
async function readUserIds(): Promise<string[]> {
  await initDb();
  const users = await query<{ id: string }>("SELECT id FROM ms_posuser WHERE flagActive <> 0");
  return users.map(({ id }) => id);
}

/** Nobody where they can't be read. */
export const loadUserIds = (): Promise<string[]> => readUserIds().catch(() => []);

type MayTry = (userId: string) => boolean;

async function findAmong(
  users: Iterable<string>,
  pin: string,
  mayTry: MayTry,
): Promise<string | null> {
  for (const userId of users) {
    const record = await loadPinRecord(userId);
    if (!record || !mayTry(userId)) continue;
    await letOthersRun();
    if (verifyPinHash(pin, record)) return userId;
  }
  return null;
}

/** Somebody may be signed in whom the list of users doesn't have yet. */
async function findInSession(tried: string[], pin: string, mayTry: MayTry): Promise<string | null> {
  const user = getSessionUser();
  if (user === null) return null;
  await letOthersRun();
  if (mayTry(user) && verifyGrantPin(pin)) return user;
  const names = new Set([getSession()?.username || user, user]);
  for (const userId of tried) names.delete(userId);
  return findAmong(names, pin, mayTry);
}

/** Each check takes thousands of digests, and the screen must go on answering. */
function letOthersRun(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, 0));
}
