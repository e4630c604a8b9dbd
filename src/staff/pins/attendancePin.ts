import { initDb, query } from "../../base/db/database";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { getGrant, verifyGrantPin } from "../../session/grants";
import { verifyPinHash } from "../../session/pinHash";
import { getSession, getSessionUserId } from "../../session/session";
import { MAX_FAILURES } from "./attemptLock";
import { digitsOf } from "./digits";
import { loadPinRecord } from "./pinRecords";
import { createUserLocks } from "./userLocks";

/**
 * The user to whom a typed PIN belongs. `ok: false`: it is none of the stored PINs that may be
 * tried now. `ok: null`: it can't be checked, because no digits were typed, or because the device's
 * list of users is empty or can't be read.
 */
export type PinOwner = { ok: true; userId: string } | { ok: false } | { ok: null };

/**
 * One lock for each user. Staff type their PIN without a name, so a wrong PIN counts as a failure
 * for every user whose PIN was compared.
 */
const locks = createUserLocks("tamboru.pin.attempts");

/** How many attempts are left for the user with the fewest. */
export const pinAttemptsLeft = () =>
  Math.min(MAX_FAILURES, ...locks.inUse().map((lock) => (lock.isOpen() ? lock.attemptsLeft() : 0)));

/** Seconds until no user's PIN is locked any more. */
export const pinLockRemainingSec = () =>
  Math.max(0, ...locks.inUse().map(({ remainingSec }) => remainingSec()));

/** Whether the PIN of any user is locked. */
export function isPinLocked(): boolean {
  return pinLockRemainingSec() > 0;
}

/**
 * Returns the message for a PIN that wasn't found. If some user's PIN is locked, the message says
 * for how long, because that may be the reason. Otherwise it is `text`.
 */
export function describeWrongPin(text: TextKey): string {
  const n = pinLockRemainingSec();
  return n > 0 ? fillPlaceholders(tr("g_pin_offline_locked"), { n }) : tr(text);
}

/**
 * Resets the user's count of wrong PINs that were typed without a user name, for example to clock
 * in. Wrong PINs at sign-ins have a count of their own; `resetAllPinFailures` resets both.
 */
export const resetPinFailures = (userId: string) => locks.of(userId).reset();

/**
 * Finds out whose PIN this is. A wrong PIN counts as a failure. `preferred`: the users to try
 * first, because several users may have the same PIN.
 */
export async function verifyAttendancePin(
  text: string,
  preferred: string[] = [getSessionUserId() ?? ""],
): Promise<PinOwner> {
  await locks.load();
  const tried = new Set<string>();
  const canTry = (userId: string) => {
    const isOpen = locks.of(userId).isOpen();
    if (isOpen) tried.add(userId);
    return isOpen;
  };
  const owner = await findPinOwner(text, preferred, canTry);
  if (owner.ok) resetPinFailures(owner.userId);
  else for (const userId of tried) locks.of(userId).fail();
  return owner;
}

/**
 * How many PINs are being compared right now. Wrong ones among them aren't counted yet, and never
 * are if the keystore doesn't answer.
 */
let unfinishedChecks = 0;

/**
 * Finds out whose PIN this is, without counting a wrong one. `preferred`: the users to try first,
 * because several users may have the same PIN. `canTry`: whether a user's PIN may be compared. If
 * omitted, locked PINs are compared, too.
 */
export async function findPinOwner(
  text: string,
  preferred: string[] = [],
  canTry: CanTryPin = () => true,
): Promise<PinOwner> {
  const pin = digitsOf(text);
  const user = getSessionUserId();
  const isOwnFirst = preferred[0] === user && unfinishedChecks < MAX_FAILURES;
  unfinishedChecks += 1;
  try {
    // Right after a sign-in, the device has the user's grant, but may still be storing the user.
    if (user !== null && isOwnFirst && (await isPinOfOwnGrant(pin, canTry)))
      return { ok: true, userId: user };
    return await findStoredPinOwner(pin, preferred, canTry);
  } finally {
    unfinishedChecks -= 1;
  }
}

async function findStoredPinOwner(
  pin: string,
  preferred: string[],
  canTry: CanTryPin,
): Promise<PinOwner> {
  const storedIds = await readUserIds().catch(() => null);
  if (pin === "" || storedIds?.length === 0) return { ok: null };
  const staff = storedIds ?? [];
  const users = [...new Set([...preferred.filter((userId) => staff.includes(userId)), ...staff])];
  const userId =
    (await findUserAmong(users, pin, canTry)) ?? (await findSessionUserByPin(users, pin, canTry));
  if (userId !== null) return { ok: true, userId };
  // Without the staff list, the PIN may belong to a colleague.
  return { ok: storedIds ? false : null };
}

/** Compares the PIN with the signed-in user's own grant. */
async function isPinOfOwnGrant(pin: string, canTry: CanTryPin): Promise<boolean> {
  const grant = getGrant(getSession() ?? {});
  if (pin === "" || !grant || !canTry(grant.userId)) return false;
  await letScreenRespond();
  return verifyPinHash(pin, grant.staffPinHash);
}

async function readUserIds(): Promise<string[]> {
  await initDb();
  const users = await query<{ id: string }>("SELECT id FROM ms_posuser WHERE flagActive <> 0");
  return users.map(({ id }) => id);
}

/**
 * The ids of all users on this device, except those who have left the merchant. Includes the
 * built-in accounts. Returns an empty list if the users can't be read.
 */
export const loadUserIds = (): Promise<string[]> => readUserIds().catch(() => []);

type CanTryPin = (userId: string) => boolean;

async function findUserAmong(
  users: Iterable<string>,
  pin: string,
  canTry: CanTryPin,
): Promise<string | null> {
  for (const userId of users) {
    const record = await loadPinRecord(userId);
    if (!record || !canTry(userId)) continue;
    await letScreenRespond();
    if (verifyPinHash(pin, record)) return userId;
  }
  return null;
}

/**
 * Compares the PIN with the signed-in user's grant and stored PIN. This user may be missing in the
 * stored staff list.
 */
async function findSessionUserByPin(
  tried: string[],
  pin: string,
  canTry: CanTryPin,
): Promise<string | null> {
  const user = getSessionUserId();
  if (user === null) return null;
  await letScreenRespond();
  if (canTry(user) && verifyGrantPin(pin)) return user;
  const names = new Set([getSession()?.username || user, user]);
  for (const userId of tried) names.delete(userId);
  return findUserAmong(names, pin, canTry);
}

/** Lets the app handle taps between two checks. Each check computes thousands of hashes. */
function letScreenRespond(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, 0));
}
