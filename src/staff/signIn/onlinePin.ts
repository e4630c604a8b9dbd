/** Signing in with the backend, which judges the PIN wherever it can be asked and knows one. */

import { getGrant, getGrantPinVersion, verifyGrantPin } from "../../session/grants";
import { loadPinRecord } from "../pins/pinRecords";
import { kickedUserOf, tokenOf, userIdOf, verifyingTerminalOf } from "./answer";
import { lookupLocalUserId } from "./localUser";
import { forgetWrongPins, judgeByGrant, refuseUnless } from "./offlinePin";
import {
  acceptOnline,
  needServer,
  type PinOutcome,
  type PinStage,
  type Place,
  type Verdict,
  wrongPin,
} from "./pinOutcome";
import {
  callPinVerify,
  isAccepted,
  isOwnPin,
  isUndecided,
  mayLetIn,
  type PinVerifyResult,
  passesLocalWorkforcePin,
  verifyOwnerOverridePin,
} from "./pinVerify";
import { refused } from "./refusal";
import { callStaffLogin, isExplicitReject } from "./request";

/** The user's PIN, or that of an owner who lets them in. */
export async function judgeOnline(
  { answer, username }: PinStage & { kind: "online" },
  pin: string,
  place: Place,
): Promise<Verdict> {
  const { terminalId } = place.context;
  const userId = userIdOf(answer);
  if (userId === "") return wrongPin();
  const ids = { userId, terminalId, deviceId: place.deviceId };
  const token = tokenOf(answer) || undefined;
  const verifyingId = verifyingTerminalOf(answer) || terminalId;

  // The backend counts wrong PINs, so it is asked once where one answer serves both questions.
  const ownerCheck = await callPinVerify(terminalId, pin, token);
  const isOwn = await isOwnPin(ids, pin, ownerCheck);
  const owner = isOwn ? null : await verifyOwnerOverridePin(pin, ownerCheck);
  const approverId = isOwn && (await mayLetIn(userId)) ? userId : undefined;
  const signIn = { ...place, answer, pin, username, approverId };
  if (owner?.ok) {
    const { approverUserId, pinVersion } = owner;
    return acceptOnline({ ...signIn, approverId: approverUserId, pinVersion });
  }
  const verified =
    verifyingId === terminalId ? ownerCheck : await callPinVerify(verifyingId, pin, token);
  const refusal = await refuse(verified, userId, pin, place);
  if (refusal) return refusal;
  if (!isAccepted(verified)) return acceptOnline(signIn);
  const { pinVersion } = verified;
  noteGrantPinVersion(userId, place, pinVersion);
  return acceptOnline({ ...signIn, pinVersion, requireToken: true });
}

/** The session comes with a second sign-in, which may end somebody else's on the terminal. */
export async function judgeAgain(
  { username, password, terminalPin }: PinStage & { kind: "online-refetch" },
  pin: string,
  place: Place,
  signal?: AbortSignal,
): Promise<Verdict> {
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
    if (isExplicitReject(result)) return wrongPin();
    const userId = await lookupLocalUserId(username);
    return userId ? judgeByGrant({ userId, username, pin }, place, needServer) : needServer();
  }
  const answer = result.body;
  const userId = userIdOf(answer);
  if (userId === "") return wrongPin();
  const terminalId = verifyingTerminalOf(answer) || context.terminalId;
  const verified = await callPinVerify(terminalId, pin, tokenOf(answer) || undefined);
  const refusal = await refuse(verified, userId, pin, place);
  if (refusal) return refusal;

  const { pinVersion } = verified;
  const ids = { userId, terminalId: context.terminalId, deviceId };
  const isOwn = !isAccepted(verified) || (await isOwnPin(ids, pin, verified));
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

/** What stands against the PIN; null when nothing does. */
async function refuse(
  verified: PinVerifyResult,
  userId: string,
  pin: string,
  { context: { terminalId }, deviceId }: Place,
): Promise<PinOutcome | null> {
  if (isAccepted(verified)) {
    forgetWrongPins(userId);
    return null;
  }
  if (!isUndecided(verified)) {
    return verified.serverMessage ? refused(verified.serverMessage) : wrongPin();
  }
  if (verified.reached || (await loadPinRecord(userId).catch(() => null))) {
    return refuseUnless(userId, () => passesLocalWorkforcePin(userId, pin), wrongPin);
  }
  const ids = { userId, terminalId, deviceId };
  return getGrant(ids)
    ? refuseUnless(userId, () => verifyGrantPin(pin, ids), wrongPin)
    : needServer();
}

/** For whoever wonders why a grant was renewed: the PIN has changed since. */
function noteGrantPinVersion(userId: string, { context, deviceId }: Place, server: number): void {
  const grant = getGrantPinVersion({ userId, terminalId: context.terminalId, deviceId });
  if (!server || !grant || grant === server) return;
  console.warn(
    `[login] pinVersion server v${server} ≠ grant v${grant}: PIN diubah setelah grant dibuat — versi disembuhkan pasca-login ini.`,
  );
}
