/**
 * Checks a staff member's name and PIN, or the code on their staff card. No screen uses this yet.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { type ClassifiedAnswer, requestFromBackend } from "../../backend/api/classifyAnswer";
import { isOnlineMode } from "../../backend/api/requestResult";
import { initDb, queryFirst } from "../../base/db/database";
import { readRecord, readText } from "../../base/reading";
import { verifyPinHash } from "../../session/pinHash";
import { loadPinRecord } from "../pins/pinRecords";
import { checkPinWithLock, resetAllPinFailures } from "./offlinePin";
import { refuseWrongPin } from "./pinOutcome";
import type { QrLoginPayload } from "./qrLoginPayload";

/**
 * The checked user. `ok`: the user was found, and the PIN is right. If it is false, ignore the
 * other fields.
 */
type EmployeeCheck = {
  ok: boolean;
  userId: string;
  nama: string;
  authKey: string;
  role: string;
  /**
   * The user couldn't be checked, because the backend gave no usable answer. Also true if
   * `validateEmployee` needs the backend on a device without one; `loginByQrCode` gives false
   * there.
   */
  fromDummy: boolean;
};

/**
 * Checks a user name and PIN. If the user is stored on this device and still works for the
 * merchant, the device checks the PIN, and refuses a user whose PIN it doesn't have. Otherwise, or
 * if the database can't be read, the backend checks it.
 */
export async function validateEmployee(username: string, pin: string): Promise<EmployeeCheck> {
  const localCheck = await validateEmployeeLocal(username, pin).catch(() => null);
  if (localCheck) return localCheck;
  if (!isOnlineMode()) return createRefusal(true);
  return toEmployeeCheck(
    await requestFromBackend("qel/employee/validate", { body: { username, pin } }),
  );
}

/** Asks the backend to check the user name and PIN from a staff card. Doesn't sign the user in. */
export async function loginByQrCode(payload: QrLoginPayload): Promise<EmployeeCheck> {
  if (!isOnlineMode()) return createRefusal(false);
  const { username, pin, terminalId } = payload;
  const body = { username, pin, ...(terminalId && { terminalId }) };
  return toEmployeeCheck(await requestFromBackend(ApiPath.cashierLogin, { body }));
}

function toEmployeeCheck(answer: ClassifiedAnswer): EmployeeCheck {
  if (answer.is !== "taken") return createRefusal(answer.is === "silent");
  const { userId, nama, authKey, role } = readRecord(answer.data);
  return {
    ok: readText(userId) !== "",
    userId: readText(userId),
    nama: readText(nama),
    authKey: readText(authKey),
    role: readText(role),
    fromDummy: false,
  };
}

type StoredUser = {
  id: string;
  username: string;
  authKey: string | null;
  role: string | null;
};

/**
 * Checks the PIN of a user who is stored on this device. Returns null if the user isn't stored here
 * or has left. A wrong PIN counts as a failed sign-in.
 */
async function validateEmployeeLocal(username: string, pin: string): Promise<EmployeeCheck | null> {
  await initDb();
  const user = await queryFirst<StoredUser>(
    `SELECT id, username, authKey, role FROM ms_posuser
     WHERE username = ? COLLATE NOCASE AND flagActive <> 0`,
    [username.trim()],
  );
  if (!user) return null;
  const record = await loadPinRecord(user.id).catch(() => null);
  // Without a stored PIN there is nothing to guess, so the attempt isn't counted.
  if (
    !record ||
    (await checkPinWithLock(user.id, () => verifyPinHash(pin, record), refuseWrongPin))
  ) {
    return createRefusal(false);
  }
  resetAllPinFailures(user.id);
  return {
    ok: true,
    userId: user.id,
    nama: user.username,
    authKey: user.authKey ?? `local-${user.id}`,
    role: user.role ?? "",
    fromDummy: false,
  };
}

function createRefusal(fromDummy: boolean): EmployeeCheck {
  return { ok: false, userId: "", nama: "", authKey: "", role: "", fromDummy };
}
