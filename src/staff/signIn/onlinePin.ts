/**
 * Signs users in with the backend. The backend checks the PIN; if it can't, or has no PIN of the
 * user, the device does.
 */

import { getGrant, getGrantPinVersion, verifyGrantPin } from "../../session/grants";
import { loadPinRecord } from "../pins/pinRecords";
import { accessTokenOf, kickedUserOf, userIdOf, verifyingTerminalOf } from "./answer";
import { lookupLocalUserId } from "./localUser";
import { checkPinByGrant, checkPinWithLock, resetAllPinFailures } from "./offlinePin";
import {
  acceptOnline,
  type PinCheck,
  type PinOutcome,
  type PinStage,
  refuseWithoutServer,
  refuseWrongPin,
  type SignInPlace,
} from "./pinOutcome";
import {
  callPinVerify,
  canApproveSignIn,
  isOwnPin,
  isPinAccepted,
  isPinUndecided,
  type PinVerifyResult,
  passesLocalWorkforcePin,
  verifyOwnerOverridePin,
} from "./pinVerify";
import { refuseSignIn } from "./refusal";
import { callStaffLogin, isExplicitReject } from "./staffLogin";

/**
 * Checks the user's PIN, or that of an owner who approves the sign-in. The session isn't requested
 * here: the backend has sent it with its answer to the password.
 */
export async function checkPinOnline(
  { answer, username }: PinStage & { kind: "online" },
  pin: string,
  place: SignInPlace,
): Promise<PinCheck> {
  const { terminalId } = place.context;
  const userId = userIdOf(answer);
  if (userId === "") return refuseWrongPin();
  const ids = { userId, terminalId, deviceId: place.deviceId };
  const token = accessTokenOf(answer) || undefined;
  const verifyingId = verifyingTerminalOf(answer) || terminalId;

  // The backend counts wrong PINs. So the PIN is sent a second time only if the session is for
  // another terminal than the binding.
  const ownerCheck = await callPinVerify(terminalId, pin, token);
  const isOwn = await isOwnPin(ids, pin, ownerCheck);
  const owner = isOwn ? null : await verifyOwnerOverridePin(pin, ownerCheck);
  const approverId = isOwn && (await canApproveSignIn(userId)) ? userId : undefined;
  const signIn = { ...place, answer, pin, username, approverId };
  if (owner?.ok) {
    const { approverUserId, pinVersion } = owner;
    return acceptOnline({ ...signIn, approverId: approverUserId, pinVersion });
  }
  const verified =
    verifyingId === terminalId ? ownerCheck : await callPinVerify(verifyingId, pin, token);
  const refusal = await checkVerifiedPin(verified, userId, pin, place);
  if (refusal) return refusal;
  if (!isPinAccepted(verified)) return acceptOnline(signIn);
  const { pinVersion } = verified;
  noteGrantPinVersion(userId, place, pinVersion);
  return acceptOnline({ ...signIn, pinVersion, requireToken: true });
}

/**
 * Sends the password a second time to get a session, and then checks the PIN. For the new session,
 * the backend may have signed out another user of this terminal. If so, and the PIN is right, the
 * result is "takeover", and the screen asks before it signs the user in. If the backend gives no
 * session, but doesn't refuse the user either, the PIN is checked with the user's offline grant.
 */
export async function signInAgainWithPin(
  { username, password, terminalPin }: PinStage & { kind: "online-refetch" },
  pin: string,
  place: SignInPlace,
  signal?: AbortSignal,
): Promise<PinCheck> {
  const { context, deviceId } = place;
  const { terminalCode } = context;
  const request = {
    username,
    password,
    terminalCode,
    deviceId,
    ...(terminalPin && { terminalPin }),
  };
  const result = await callStaffLogin(request, { signal });
  if (result.status < 200 || result.status >= 300) {
    if (isExplicitReject(result)) return refuseWrongPin();
    const userId = await lookupLocalUserId(username);
    return userId
      ? checkPinByGrant({ userId, username, pin }, place, refuseWithoutServer)
      : refuseWithoutServer();
  }
  const answer = result.body;
  const userId = userIdOf(answer);
  if (userId === "") return refuseWrongPin();
  const terminalId = verifyingTerminalOf(answer) || context.terminalId;
  const verified = await callPinVerify(terminalId, pin, accessTokenOf(answer) || undefined);
  const refusal = await checkVerifiedPin(verified, userId, pin, place);
  if (refusal) return refusal;

  const { pinVersion } = verified;
  const ids = { userId, terminalId: context.terminalId, deviceId };
  const isOwn = !isPinAccepted(verified) || (await isOwnPin(ids, pin, verified));
  const owner = isOwn ? null : await verifyOwnerOverridePin(pin, verified);
  const approverId = owner?.ok ? owner.approverUserId : undefined;
  const signIn = { ...place, answer, pin, username, pinVersion, approverId };
  const kickedUserId = kickedUserOf(answer);
  if (kickedUserId !== "") {
    return { kind: "takeover", kickedUserId, confirm: acceptOnline(signIn).signIn };
  }
  noteGrantPinVersion(userId, place, pinVersion);
  return acceptOnline(signIn);
}

/**
 * Returns null if the user may sign in with this PIN, else the refusal to show. `verified`: the
 * backend's answer to the PIN. If the backend couldn't check it, the device does.
 */
async function checkVerifiedPin(
  verified: PinVerifyResult,
  userId: string,
  pin: string,
  { context: { terminalId }, deviceId }: SignInPlace,
): Promise<PinOutcome | null> {
  if (isPinAccepted(verified)) {
    resetAllPinFailures(userId);
    return null;
  }
  if (!isPinUndecided(verified)) {
    return verified.serverMessage ? refuseSignIn(verified.serverMessage) : refuseWrongPin();
  }
  if (verified.reached || (await loadPinRecord(userId).catch(() => null))) {
    return checkPinWithLock(userId, () => passesLocalWorkforcePin(userId, pin), refuseWrongPin);
  }
  const ids = { userId, terminalId, deviceId };
  return getGrant(ids)
    ? checkPinWithLock(userId, () => verifyGrantPin(pin, ids), refuseWrongPin)
    : refuseWithoutServer();
}

/** Logs a warning if the user's PIN was changed since their grant was stored. */
function noteGrantPinVersion(
  userId: string,
  { context, deviceId }: SignInPlace,
  serverVersion: number,
): void {
  const grantVersion = getGrantPinVersion({ userId, terminalId: context.terminalId, deviceId });
  if (!serverVersion || !grantVersion || grantVersion === serverVersion) return;
  console.warn(
    `[login] pinVersion server v${serverVersion} ≠ grant v${grantVersion}: PIN diubah setelah grant dibuat — versi disembuhkan pasca-login ini.`,
  );
}
