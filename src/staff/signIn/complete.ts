/**
 * What turns an accepted PIN into a signed-in device. From the saved session on, the user is in,
 * whatever the later steps do.
 */

import { fetchTerminalReadiness } from "../../backend/api/terminalStaff";
import {
  syncCurrencyFromProfile,
  syncTimezoneFromProfile,
} from "../../backend/merchant/currencyAndZone";
import { ignoreFailure, noteFailure } from "../../base/failures";
import { applyBranchLanguagePolicy } from "../../base/i18n/language";
import { randomHex } from "../../base/ids";
import { createListeners } from "../../base/listeners";
import {
  firstNonNull,
  type JsonRecord,
  readNumber,
  readRecord,
  readText,
} from "../../base/reading";
import { forceLogoutOnTokenLoss } from "../../session/forcedEnd";
import { setMaxOfflineGrantDays } from "../../session/grantPolicy";
import { buildGrant, getGrant, saveGrant } from "../../session/grants";
import { verifyPinHash } from "../../session/pinHash";
import { setPostLoginRoute } from "../../session/postLoginRoute";
import { ROLE_STAFF } from "../../session/roles";
import { getSession, getSignInMark, saveSession } from "../../session/session";
import type { Session, TerminalBinding } from "../../session/types";
import { loadPinRecord, savePinHash } from "../pins/pinRecords";
import { normBranches, refreshTokenOf, tokenOf, userIdOf, verifyingTerminalOf } from "./answer";
import { forgetFormerPlace } from "./formerStaff";
import { loadKnownName, rememberLocalUser } from "./localUser";
import { isReplaced } from "./pinVerify";
import { applyRememberMe } from "./rememberFlag";
import { deviceIdOf, resolveTermCtx } from "./terminalContext";

const READINESS_MS = 8000;

type SignedIn = {
  /** With the backend's answer; otherwise from an offline grant. */
  online: boolean;
  /** The backend's id of the terminal that the sign-in was for. */
  terminalId: string;
};

const listeners = createListeners<[SignedIn]>();

/** Called after each sign-in, so that what prepares the device for its user can start. */
export const onSignedIn = listeners.subscribe;

export type OnlineSignIn = {
  answer: JsonRecord;
  pin: string;
  context: TerminalBinding;
  deviceId: string;
  username: string;
  /** The backend's count of the user's PINs, when it has checked this one. */
  pinVersion?: number;
  /** The owner whose PIN was given in place of the user's. */
  approverId?: string;
  /** A missing access token ends the sign-in, and every session and grant on the device. */
  requireToken?: boolean;
};

/** Fails with "e01-no-user" or "e01-no-token". */
export async function completeOnline(signIn: OnlineSignIn): Promise<void> {
  const { answer, pin, context, deviceId, username, approverId } = signIn;
  const userId = userIdOf(answer);
  if (userId === "") throw new Error("e01-no-user");
  const authToken = tokenOf(answer);
  if (signIn.requireToken && authToken === "") {
    forceLogoutOnTokenLoss("e01-no-token");
    throw new Error("e01-no-token");
  }

  const before = getSession();
  const same = before?.username === username ? before : null;
  const refreshToken = refreshTokenOf(answer);
  const name = readText(firstNonNull(answer, "nama", "displayName", "name")) || username;
  const role = readText(answer.role) || ROLE_STAFF;
  const branchId = normBranches(answer.branches)[0]?.id ?? context.branchId;
  saveSession({
    name,
    username,
    role,
    userId,
    branchId,
    terminalCode: context.terminalCode,
    terminalTag: readText(firstNonNull(answer, "tag", "terminalTag")) || context.tag,
    terminalId: context.terminalId,
    deviceId,
    ...(authToken ? { authToken } : {}),
    ...(refreshToken ? { refreshToken } : {}),
    outlet: same?.outlet || context.branchName || before?.outlet || "",
    shift: same?.shift ?? "",
    clockIn: same?.clockIn ?? "",
    cash: same?.cash ?? 0,
    ...namesOf(context, approverId),
  });
  applyRememberMe({ username, name });

  const terminalId = verifyingTerminalOf(answer) || context.terminalId;
  const readiness = openShiftWhenNeeded(terminalId, deviceId);
  const policy = readRecord(answer.policy).max_offline_grant_days ?? answer.maxOfflineGrantDays;
  const days = readNumber(policy);
  if (Number.isFinite(days)) setMaxOfflineGrantDays(days);

  await forgetFormerPlace().catch(noteFailure("forget the staff of a former place"));
  const isOwnPin = !approverId || approverId === userId;
  await issueGrant(signIn, userId, isOwnPin);
  await rememberLocalUser({ id: userId, username, name, branchId, role });
  if (isOwnPin) await ensureLocalPinHash(userId, pin, signIn.pinVersion);
  prepareDevice({ online: true, terminalId });
  await readiness;
}

export type OfflineSignIn = {
  userId: string;
  username: string;
  pin: string;
  approverId?: string;
};

/** Fails with "unbound" on a device that belongs to no terminal. */
export async function completeOffline(signIn: OfflineSignIn): Promise<void> {
  const { userId, username, pin, approverId } = signIn;
  const context = await resolveTermCtx();
  if (!context) throw new Error("unbound");
  const deviceId = await deviceIdOf(context);

  const before = getSession();
  const same = before?.userId === userId ? before : null;
  const session = saveSession({
    name: same?.name || (await loadKnownName(userId)) || username,
    username: same?.username || username,
    role: same?.role,
    userId,
    branchId: context.branchId,
    terminalCode: context.terminalCode,
    terminalTag: context.tag,
    terminalId: context.terminalId,
    deviceId,
    offline: true,
    outlet: context.branchName || before?.outlet || "",
    shift: before?.shift ?? "",
    clockIn: before?.clockIn ?? "",
    cash: before?.cash ?? 0,
    ...namesOf(context, approverId),
  });
  // Makes it the active grant, by which the PIN of whoever is here is checked.
  const grant = getGrant({ userId, terminalId: context.terminalId, deviceId });
  if (grant) saveGrant(grant);
  applyRememberMe({ username: session.username ?? "", name: session.name ?? "" });
  if (!approverId || approverId === userId) await ensureLocalPinHash(userId, pin);
  prepareDevice({ online: false, terminalId: context.terminalId });
}

function namesOf({ merchantName }: TerminalBinding, approverId?: string): Partial<Session> {
  return {
    ...(merchantName ? { merchantName } : {}),
    ...(approverId ? { approvedBy: `owner:${approverId}` } : {}),
  };
}

/** Some terminals need an open shift or drawer before anything can be sold. */
async function openShiftWhenNeeded(terminalId: string, deviceId: string): Promise<void> {
  if (terminalId.trim() === "") return;
  const signIn = getSignInMark();
  const options = { deviceId, patienceMs: READINESS_MS };
  const answer = await fetchTerminalReadiness(terminalId, options).catch(() => null);
  // Whoever has signed out meanwhile must not leave it to the next user.
  if (!answer?.ok || getSignInMark() !== signIn) return;
  if (answer.data.needsShift || answer.data.needsCash) setPostLoginRoute("Shift");
}

/** An owner's PIN lets the user in once: it must not become the user's own. */
async function issueGrant(signIn: OnlineSignIn, userId: string, isOwnPin: boolean): Promise<void> {
  const { context, deviceId, pin, pinVersion } = signIn;
  try {
    const ids = { userId, terminalId: context.terminalId, deviceId };
    if (isOwnPin) {
      saveGrant(buildGrant({ ...ids, staffPin: pin, pinVersion }));
      return;
    }
    const known = (await loadPinRecord(userId)) ?? getGrant(ids)?.staffPinHash;
    const grant = buildGrant({ ...ids, staffPin: randomHex(32), pinVersion });
    const isRight = known && !isReplaced(known, ids, pinVersion);
    saveGrant(isRight ? { ...grant, staffPinHash: known } : grant);
  } catch (error) {
    console.warn("[login] saveGrant gagal:", error);
  }
}

/** The PIN that the backend accepts is the one that counts here too. */
export async function ensureLocalPinHash(
  userId: string,
  pin: string,
  pinVersion = 0,
): Promise<void> {
  await ignoreFailure("keep the hash of a PIN", async () => {
    const record = await loadPinRecord(userId);
    const isCounted = pinVersion === 0 || record?.pinVersion === pinVersion;
    if (!isCounted || !verifyPinHash(pin, record)) await savePinHash(userId, pin, pinVersion);
  });
}

function prepareDevice(signedIn: SignedIn): void {
  if (signedIn.online) {
    void syncCurrencyFromProfile().then(applyBranchLanguagePolicy);
    void syncTimezoneFromProfile();
  } else {
    // The backend would refuse a session without tokens, and end it.
    applyBranchLanguagePolicy();
  }
  listeners.notify(signedIn);
}
