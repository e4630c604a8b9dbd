/**
 * Signs the user in after their PIN, or that of an owner who approves the sign-in, was accepted.
 * Once the session is saved the user is signed in, even if a later step fails.
 */

import { fetchTerminalReadiness } from "../../backend/api/terminalStaff";
import {
  syncCurrencyFromProfile,
  syncTimezoneFromProfile,
} from "../../backend/merchant/currencyAndZone";
import { logAndReturn, logIfItFails } from "../../base/failures";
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
import { getSession, getSignInId, saveSession } from "../../session/session";
import type { Session, TerminalBinding } from "../../session/types";
import { loadPinRecord, savePinHash } from "../pins/pinRecords";
import {
  accessTokenOf,
  normBranches,
  refreshTokenOf,
  userIdOf,
  verifyingTerminalOf,
} from "./answer";
import { deleteFormerStaff } from "./formerStaff";
import { loadKnownName, rememberLocalUser } from "./localUser";
import { isPinOutdated } from "./pinVerify";
import { applyRememberMe } from "./rememberFlag";
import { deviceIdOf, resolveTermCtx } from "./terminalContext";

const READINESS_MS = 8000;

type SignedIn = {
  /** True if the backend has signed the user in; false for an offline sign-in. */
  online: boolean;
  /** The backend's id of the terminal to which the user signs in. */
  terminalId: string;
};

const listeners = createListeners<[SignedIn]>();

/** Calls the listener after each sign-in, with the details of the sign-in. */
export const onSignedIn = listeners.subscribe;

export type OnlineSignIn = {
  answer: JsonRecord;
  pin: string;
  context: TerminalBinding;
  deviceId: string;
  username: string;
  /** The backend's version number of the user's PIN; absent or 0 if it isn't known. */
  pinVersion?: number;
  /**
   * The id of the owner who has approved the sign-in with a PIN. It may be the user's own id, if
   * they may approve sign-ins themselves.
   */
  approverId?: string;
  /**
   * If true, an answer without an access token makes the sign-in fail. All offline grants on the
   * device are then deleted, and a session that is still open ends.
   */
  requireToken?: boolean;
};

/**
 * Signs the user in with the backend's answer. Rejects with "e01-no-user" if the answer has no user
 * id, and with "e01-no-token" if it lacks a token that `requireToken` demands.
 */
export async function completeOnline(signIn: OnlineSignIn): Promise<void> {
  const { answer, pin, context, deviceId, username, approverId } = signIn;
  const userId = userIdOf(answer);
  if (userId === "") throw new Error("e01-no-user");
  const authToken = accessTokenOf(answer);
  if (signIn.requireToken && authToken === "") {
    forceLogoutOnTokenLoss("e01-no-token");
    throw new Error("e01-no-token");
  }

  const previousSession = getSession();
  const sameUserSession = previousSession?.username === username ? previousSession : null;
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
    outlet: sameUserSession?.outlet || context.branchName || previousSession?.outlet || "",
    shift: sameUserSession?.shift ?? "",
    clockIn: sameUserSession?.clockIn ?? "",
    cash: sameUserSession?.cash ?? 0,
    ...merchantAndApprover(context, approverId),
  });
  applyRememberMe({ username, name });

  const terminalId = verifyingTerminalOf(answer) || context.terminalId;
  const readiness = openShiftWhenNeeded(terminalId, deviceId);
  const policy = readRecord(answer.policy).max_offline_grant_days ?? answer.maxOfflineGrantDays;
  const days = readNumber(policy);
  if (Number.isFinite(days)) setMaxOfflineGrantDays(days);

  const isOwnPin = !approverId || approverId === userId;
  // The user can already clock in, and this grant is what their PIN is compared with. So it is
  // issued before anything that takes time.
  if (isOwnPin) await issueGrant(signIn, userId, isOwnPin);
  await deleteFormerStaff().catch(logAndReturn("delete the staff of a former branch"));
  if (!isOwnPin) await issueGrant(signIn, userId, isOwnPin);
  await rememberLocalUser({ id: userId, username, name, branchId, role });
  if (isOwnPin) await ensureLocalPinHash(userId, pin, signIn.pinVersion);
  applyBranchAndNotify({ online: true, terminalId });
  await readiness;
}

export type OfflineSignIn = {
  userId: string;
  username: string;
  pin: string;
  approverId?: string;
};

/**
 * Signs the user in without the backend. Rejects with "unbound" if the device isn't bound to a
 * terminal, or if the binding can't be read.
 */
export async function completeOffline(signIn: OfflineSignIn): Promise<void> {
  const { userId, username, pin, approverId } = signIn;
  const context = await resolveTermCtx();
  if (!context) throw new Error("unbound");
  const deviceId = await deviceIdOf(context);

  const previousSession = getSession();
  const sameUserSession = previousSession?.userId === userId ? previousSession : null;
  const session = saveSession({
    name: sameUserSession?.name || (await loadKnownName(userId)) || username,
    username: sameUserSession?.username || username,
    role: sameUserSession?.role,
    userId,
    branchId: context.branchId,
    terminalCode: context.terminalCode,
    terminalTag: context.tag,
    terminalId: context.terminalId,
    deviceId,
    offline: true,
    outlet: context.branchName || previousSession?.outlet || "",
    shift: previousSession?.shift ?? "",
    clockIn: previousSession?.clockIn ?? "",
    cash: previousSession?.cash ?? 0,
    ...merchantAndApprover(context, approverId),
  });
  // Saving the grant again makes it the active one. The signed-in user's PIN is checked with the
  // active grant.
  const grant = getGrant({ userId, terminalId: context.terminalId, deviceId });
  if (grant) saveGrant(grant);
  applyRememberMe({ username: session.username ?? "", name: session.name ?? "" });
  if (!approverId || approverId === userId) await ensureLocalPinHash(userId, pin);
  applyBranchAndNotify({ online: false, terminalId: context.terminalId });
}

function merchantAndApprover(
  { merchantName }: TerminalBinding,
  approverId?: string,
): Partial<Session> {
  return {
    ...(merchantName ? { merchantName } : {}),
    ...(approverId ? { approvedBy: `owner:${approverId}` } : {}),
  };
}

/**
 * Opens the shift screen after the sign-in if the terminal needs an open shift or drawer before it
 * can sell.
 */
async function openShiftWhenNeeded(terminalId: string, deviceId: string): Promise<void> {
  if (terminalId.trim() === "") return;
  const signIn = getSignInId();
  const options = { deviceId, patienceMs: READINESS_MS };
  const answer = await fetchTerminalReadiness(terminalId, options).catch(() => null);
  // If the user has signed out meanwhile, the shift screen must not open for the next user.
  if (!answer?.ok || getSignInId() !== signIn) return;
  if (answer.data.needsShift || answer.data.needsCash) setPostLoginRoute("Shift");
}

/**
 * Stores the grant for later offline sign-ins. If an owner's PIN was typed, the grant must not
 * accept that PIN, because the owner has approved only this one sign-in.
 */
async function issueGrant(signIn: OnlineSignIn, userId: string, isOwnPin: boolean): Promise<void> {
  const { context, deviceId, pin, pinVersion } = signIn;
  try {
    const ids = { userId, terminalId: context.terminalId, deviceId };
    if (isOwnPin) {
      saveGrant(buildGrant({ ...ids, staffPin: pin, pinVersion }));
      return;
    }
    const storedPin = (await loadPinRecord(userId)) ?? getGrant(ids)?.staffPinHash;
    const grant = buildGrant({ ...ids, staffPin: randomHex(32), pinVersion });
    const isCurrent = storedPin && !isPinOutdated(storedPin, ids, pinVersion);
    saveGrant(isCurrent ? { ...grant, staffPinHash: storedPin } : grant);
  } catch (error) {
    console.warn("[login] saveGrant gagal:", error);
  }
}

/**
 * Stores the hash of a user's PIN after the PIN was accepted, unless it is stored already with this
 * version number. `pinVersion`: the backend's version number of the PIN; 0 if unknown.
 */
export async function ensureLocalPinHash(
  userId: string,
  pin: string,
  pinVersion = 0,
): Promise<void> {
  await logIfItFails("store the hash of a PIN", async () => {
    const record = await loadPinRecord(userId);
    const isSameVersion = pinVersion === 0 || record?.pinVersion === pinVersion;
    if (!isSameVersion || !verifyPinHash(pin, record)) await savePinHash(userId, pin, pinVersion);
  });
}

function applyBranchAndNotify(signedIn: SignedIn): void {
  if (signedIn.online) {
    void syncCurrencyFromProfile().then(applyBranchLanguagePolicy);
    void syncTimezoneFromProfile();
  } else {
    // An offline session has no tokens. The backend would refuse its requests, and the refusal
    // would end the session.
    applyBranchLanguagePolicy();
  }
  listeners.notify(signedIn);
}
