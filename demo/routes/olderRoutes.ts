/*
 * Answers the older POST routes for terminals, branches and PINs, and joins them with the voucher,
 * delivery and member routes into one list. createPostRoute passes on only the body and the
 * merchant, so these handlers can't see headers or path parameters. A first PIN needs a session
 * that is already open, and the PIN sign-in here refuses users without a PIN, so that session must
 * come from another way of signing in. Once a PIN is set, it is changed with the old one.
 */
import { type JsonRecord, readRecord, readText } from "../../src/base/reading";
import type { Merchant } from "../merchant";
import { isValidPin, recordPinAttempt, setPin } from "../pins";
import { type Answer, ok, type Route, refuse } from "../route";
import { openSession } from "../sessions";
import { findStaff } from "../staff";
import { findBranchTerminal } from "../terminals";
import { deliveryRoutes } from "./deliveries";
import { memberAccountRoutes } from "./memberAccounts";
import { voucherRoutes } from "./vouchers";

/**
 * The user id of the administrator account that is built into every device. The backend doesn't
 * store that account's PIN.
 */
const DEVICE_ADMIN_ID = "u-admin";

export const olderRoutes: Route[] = [
  createPostRoute("main/validate-terminal", ({ terminalCode }, merchant) => {
    const branchTerminal = findBranchTerminal(merchant, readText(terminalCode));
    if (!branchTerminal) return ok({ valid: false });
    const { branch, terminal } = branchTerminal;
    return ok({
      valid: true,
      terminalId: terminal.id,
      terminalCode: terminal.code,
      branchId: branch.id,
      branchName: branch.name,
    });
  }),
  createPostRoute("main/check-branch-status", ({ branchId }, { branches }) => {
    const branch = branches.find(({ id }) => id === branchId);
    if (!branch) return refuse(404, "BRANCH_NOT_FOUND", "Cabang tidak ditemukan.");
    return ok({ branchId, branchName: branch.name, status: "active" });
  }),
  createPostRoute("qel_apiv9/terminal/verification-notify", ({ terminalCode }, merchant) =>
    findBranchTerminal(merchant, readText(terminalCode))
      ? ok({ ok: true, terminalCode, verifiedAt: new Date().toISOString() })
      : refuse(404, "TERMINAL_NOT_FOUND", "Terminal tidak ditemukan."),
  ),
  createPostRoute("qel_api/pull/pull-pos-version", () => ok({ minVersion: 1, latestVersion: 1 })),
  createPostRoute("pos/create-pin", ({ userId, pin, deviceID }, { staff, sessions }) => {
    if (!isValidPin(readText(pin))) return refusePinFormat();
    // This is answered before the staff are searched, and nothing is stored.
    if (userId === DEVICE_ADMIN_ID) return ok({ ok: true, userId });
    const user = staff.find(({ id }) => id === userId);
    // The session must be open and belong to both this user and this device. A session of the same
    // user on another device doesn't count.
    const isSignedIn = sessions.some(
      (session) => !session.endedAt && session.userId === userId && session.deviceId === deviceID,
    );
    // A user who already has a PIN is refused here, so this route can't replace one.
    if (!user || user.pin || !isSignedIn) {
      return refuse(403, "PIN_CREATE_FORBIDDEN", "PIN pertama dibuat setelah masuk.");
    }
    setPin(user, readText(pin));
    return ok({ ok: true, userId });
  }),
  createPostRoute("qel/employee/update-pin", ({ userId, oldPin, newPin }, { staff }) => {
    // The new PIN's format is checked first, so a badly formed one doesn't use up an attempt with
    // the old PIN.
    if (!isValidPin(readText(newPin))) return refusePinFormat();
    const user = staff.find(({ id }) => id === userId);
    // Without the test for an empty PIN, a user who has none would match an empty oldPin. The
    // result of the comparison goes through recordPinAttempt, and only its answer "right" lets the
    // change through.
    if (!user || recordPinAttempt(user, user.pin !== "" && user.pin === oldPin) !== "right") {
      return refusePin();
    }
    setPin(user, readText(newPin));
    return ok({ ok: true, userId });
  }),
  createPostRoute("qel/employee/validate", signInWithPin),
  createPostRoute("auth/cashier-login", signInWithPin),
  ...voucherRoutes,
  ...deliveryRoutes,
  ...memberAccountRoutes,
];

/**
 * Checks the PIN, then the terminal, and only then opens a session. Both PIN sign-in routes use
 * it.
 */
function signInWithPin({ username, pin, terminalId }: JsonRecord, merchant: Merchant): Answer {
  const user = findStaff(merchant, readText(username));
  // An unknown user and a wrong PIN get the same answer, so it doesn't tell which of the two was
  // wrong.
  if (!user || recordPinAttempt(user, user.pin !== "" && user.pin === pin) !== "right")
    return refusePin();
  const branchTerminal = findBranchTerminal(merchant, readText(terminalId));
  // The terminal is optional: without an id, this check is skipped and the session is opened
  // without a terminal. If an id was sent, an unknown terminal and one in a branch outside the
  // user's list are refused alike.
  if (terminalId && !(branchTerminal && user.branchIds.includes(branchTerminal.branch.id))) {
    return refuse(403, "BRANCH_NOT_ALLOWED", "Akun ini tidak terdaftar di terminal itu.");
  }
  // The session's access token reaches the device under the name authKey.
  const { accessToken } = openSession(merchant, user, { terminalId: branchTerminal?.terminal.id });
  const { id: userId, name: nama, role } = user;
  return ok({ userId, username: user.username, nama, authKey: accessToken, role });
}

/** The error code matters: the app takes a 401 with most other codes for an expired token. */
const refusePin = () => refuse(401, "USER_PIN_INVALID", "Pengguna atau PIN salah.");
const refusePinFormat = () => refuse(422, "VALIDATION_ERROR", "PIN harus 4 sampai 12 angka.");

/**
 * Makes a route whose handler gets the body already read as a record, so that it can take fields
 * from it directly.
 */
function createPostRoute(
  path: string,
  handle: (body: JsonRecord, merchant: Merchant) => Answer,
): Route {
  return {
    method: "POST",
    path,
    handle: (request, merchant) => handle(readRecord(request.body), merchant),
  };
}
