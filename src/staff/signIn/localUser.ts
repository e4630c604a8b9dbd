/** Stores who has signed in on this device, so that users can be found without the backend. */

import { initDb, query, run } from "../../base/db/database";
import { logAndReturn, logIfItFails } from "../../base/failures";
import { readRecord, readText } from "../../base/reading";
import { isSeedReady } from "../../base/seedReady";
import { getJSON, removeItem, updateJSON } from "../../base/store";
import { dbNowLocal } from "../../base/time/format";
import { withTimeout } from "../../base/withTimeout";
import { getBinding } from "../../session/binding";
import { getGrant } from "../../session/grants";

const TRY_TIMEOUT_MS = 15_000;
const PAUSE_MS = 3000;
const GIVE_UP_MS = 90_000;

/**
 * Storage key of the names that users have typed at online sign-ins, each with the user's id. Such
 * a name may be an e-mail address.
 */
const TYPED_NAMES_KEY = "tamboru.staff.typedNames";

/** Storage key of the users' names from their online sign-ins, by user id. */
const NAMES_KEY = "tamboru.staff.names";

/**
 * Returns the name that the backend gave for a user at their last online sign-in here, or the typed
 * name if it gave none. Empty if no name is stored.
 */
export async function loadKnownName(userId: string): Promise<string> {
  return readText(readRecord(await getJSON<unknown>(NAMES_KEY))[userId]);
}

const normalizeTypedName = (typed: string) => typed.trim().toLowerCase();

async function findUserIdByTypedName(typed: string): Promise<string | undefined> {
  const userId = readRecord(await getJSON<unknown>(TYPED_NAMES_KEY))[normalizeTypedName(typed)];
  return typeof userId === "string" ? userId : undefined;
}

/**
 * Finds users by what was typed at the sign-in: a user id, a user name, or the name that was typed
 * at an earlier online sign-in. Several users may have the same name, for example one of the
 * merchant's staff and a built-in account.
 */
export async function findLocalUserIds(typed: string): Promise<string[]> {
  await initDb();
  const users = await query<{ id: string }>(
    "SELECT id FROM ms_posuser WHERE username = ? COLLATE NOCASE OR id = ?",
    [typed.trim(), typed.trim()],
  );
  const remembered = await findUserIdByTypedName(typed);
  return [...new Set([...(remembered ? [remembered] : []), ...users.map(({ id }) => id)])];
}

/**
 * Returns the id of the user with this name. If several users have it, prefers one with an offline
 * grant for this terminal. Returns an empty text if no user is found, or if the users can't be
 * read.
 */
export async function lookupLocalUserId(username: string): Promise<string> {
  try {
    const userIds = await findLocalUserIds(username);
    const { terminalId = "", deviceId = "" } = getBinding() ?? {};
    const userIdWithGrant = userIds.find((userId) => getGrant({ userId, terminalId, deviceId }));
    return userIdWithGrant ?? userIds[0] ?? "";
  } catch {
    return "";
  }
}

/**
 * Like `lookupLocalUserId`. Right after the start of the app, the built-in users may not be stored
 * yet. If the user isn't found then, this tries again until the built-in data are written, for
 * about 90 seconds at most.
 */
export async function lookupLocalUserIdAfterSeed(username: string): Promise<string> {
  const startedAt = Date.now();
  for (;;) {
    const isLast = isSeedReady();
    const userId = await withTimeout(lookupLocalUserId(username), TRY_TIMEOUT_MS).catch(() => "");
    if (userId !== "" || isLast || Date.now() - startedAt > GIVE_UP_MS) return userId;
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
  }
}

/**
 * Stores a user who has signed in with the backend, so that the device can recognise them offline.
 */
export async function rememberLocalUser(user: {
  id: string;
  username: string;
  name: string;
  branchId: string;
  role: string;
}): Promise<void> {
  await addToRecord(TYPED_NAMES_KEY, normalizeTypedName(user.username), user.id);
  await addToRecord(NAMES_KEY, user.id, user.name);
  await logIfItFails("store a user", async () => {
    await initDb();
    await run(
      `INSERT OR IGNORE INTO ms_posuser (id, username, branchId, role, syncDate)
       VALUES (?, ?, ?, ?, ?)`,
      [user.id, user.username, user.branchId, user.role, dbNowLocal()],
    );
  });
}

export async function forgetKnownNames(): Promise<void> {
  await Promise.all([TYPED_NAMES_KEY, NAMES_KEY].map(removeItem));
}

async function addToRecord(key: string, field: string, text: string): Promise<void> {
  const add = (stored: unknown) => ({ ...readRecord(stored), [field]: text });
  await updateJSON<unknown>(key, {}, add).catch(logAndReturn("remember a user's name"));
}
