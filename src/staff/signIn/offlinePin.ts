/** Signing in without the backend: the PIN opens the grant of an earlier sign-in. */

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
 * The PIN is all that stands between a stranger and the till. So the count of wrong ones belongs to
 * the user, whatever is closed and opened meanwhile.
 */
const locks = createUserLocks("tamboru.signIn.attempts");

/** The backend knows that the user has the right PIN. */
export function forgetWrongPins(userId: string): void {
  locks.of(userId).reset();
  forgetPinFailures(userId);
}

/** Says how long no PIN of the user will be looked at; null when one may be tried. */
export async function refuseWhileLocked(userId: string): Promise<PinOutcome | null> {
  await locks.load();
  const lock = locks.of(userId);
  if (lock.isOpen()) return null;
  return refused(fill(tr("g_pin_offline_locked"), { n: Math.max(1, lock.remainingSec()) }));
}

/** The user's PIN, or that of an owner who lets them in. */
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

/** `refuseWrong`: the answer to a wrong PIN, until there are too many. */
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
 * Every wrong PIN that the device judges counts here, whichever way the sign-in began: the network may
 * fail while somebody tries. null: it is right.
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
