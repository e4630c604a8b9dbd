/**
 * Signs users in without the backend, by the PIN of the grant that an earlier sign-in has stored.
 */

import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { describeGrantProblem, verifyGrantPin } from "../../session/grants";
import { forgetPinFailures } from "../pins/attendancePin";
import { createUserLocks } from "../pins/userLocks";
import { completeOffline, type OfflineSignIn } from "./complete";
import { grantExpiredText } from "./grantExpiredText";
import {
  type Accepted,
  DONE,
  needServer,
  type PinOutcome,
  type PinStage,
  type Place,
  type Verdict,
  wrongPin,
} from "./pinOutcome";
import { callPinVerify, mayLetIn, verifyOwnerOverridePin } from "./pinVerify";
import { refused } from "./refusal";

/**
 * Wrong PINs are counted for each user, and stored. So neither another sign-in form nor a restart
 * of the app gives more attempts.
 */
const locks = createUserLocks("tamboru.signIn.attempts");

/** Resets the user's wrong PINs. Call it when the backend has accepted their PIN. */
export function forgetWrongPins(userId: string): void {
  locks.of(userId).reset();
  forgetPinFailures(userId);
}

/**
 * Returns the refusal to show while the user's PIN is locked. Returns null if a PIN may be tried.
 */
export async function refuseWhileLocked(userId: string): Promise<PinOutcome | null> {
  await locks.load();
  const lock = locks.of(userId);
  if (lock.isOpen()) return null;
  return refused(fill(tr("g_pin_offline_locked"), { n: Math.max(1, lock.remainingSec()) }));
}

/**
 * Checks a PIN without the backend: the user's own, or that of an owner who approves the sign-in.
 */
export async function judgeOffline(
  { userId, username }: PinStage & { kind: "offline" },
  pin: string,
  place: Place,
): Promise<Verdict> {
  const { deviceId, context } = place;
  const { terminalId } = context;
  if (terminalId === "" || deviceId === "") return needServer();
  const signIn = { userId, username, pin };
  if (verifyGrantPin(pin, { userId, terminalId, deviceId })) {
    const approverId = (await mayLetIn(userId)) ? userId : undefined;
    return judgeByGrant({ ...signIn, approverId }, place, wrongPin);
  }
  const owner = await verifyOwnerOverridePin(pin, await callPinVerify(terminalId, pin));
  if (!owner.ok) return judgeByGrant(signIn, place, wrongPin);
  return (
    refuseWithoutGrant(userId, place) ?? accept({ ...signIn, approverId: owner.approverUserId })
  );
}

/**
 * Checks a PIN with the user's stored grant. `refuseWrong` makes the answer to a wrong PIN. After
 * five of them, the PIN is locked instead.
 */
export async function judgeByGrant(
  signIn: OfflineSignIn,
  place: Place,
  refuseWrong: () => PinOutcome,
): Promise<Verdict> {
  const { userId, pin } = signIn;
  const { context, deviceId } = place;
  const ids = { userId, terminalId: context.terminalId, deviceId };
  return (
    refuseWithoutGrant(userId, place) ??
    (await refuseUnless(userId, () => verifyGrantPin(pin, ids), refuseWrong)) ??
    accept(signIn)
  );
}

/**
 * Checks a PIN on the device and counts it if it is wrong. Returns null if it is right. Online
 * sign-ins use this too, because the network may fail between two attempts.
 */
export async function refuseUnless(
  userId: string,
  isRight: () => boolean | Promise<boolean>,
  refuseWrong: () => PinOutcome,
): Promise<PinOutcome | null> {
  const locked = await refuseWhileLocked(userId);
  if (locked) return locked;
  if (await isRight()) {
    forgetPinFailures(userId);
    return null;
  }
  locks.of(userId).fail();
  return (await refuseWhileLocked(userId)) ?? refuseWrong();
}

function refuseWithoutGrant(userId: string, { context, deviceId }: Place): PinOutcome | null {
  const problem = describeGrantProblem(userId, context.terminalId, deviceId);
  if (problem === null) return null;
  return problem === "grant-expired" ? refused(grantExpiredText()) : needServer();
}

function accept(signIn: OfflineSignIn): Accepted {
  return {
    kind: "accepted",
    signIn: async () => {
      try {
        await completeOffline(signIn);
        locks.of(signIn.userId).reset();
        return DONE;
      } catch (error) {
        const isUnbound = error instanceof Error && error.message === "unbound";
        return isUnbound ? needServer() : refused(grantExpiredText());
      }
    },
  };
}
