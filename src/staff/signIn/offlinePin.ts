/**
 * Signs users in without the backend, if an earlier sign-in has stored a grant for that. Also
 * checks PINs on the device, and counts the wrong ones.
 */

import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { describeGrantProblem, verifyGrantPin } from "../../session/grants";
import { resetPinFailures } from "../pins/attendancePin";
import { createUserLocks } from "../pins/userLocks";
import { completeOffline, type OfflineSignIn } from "./completeSignIn";
import { grantExpiredText } from "./grantExpiredText";
import {
  type AcceptedPin,
  type PinCheck,
  type PinOutcome,
  type PinStage,
  refuseWithoutServer,
  refuseWrongPin,
  SIGNED_IN,
  type SignInPlace,
} from "./pinOutcome";
import { callPinVerify, canApproveSignIn, verifyOwnerOverridePin } from "./pinVerify";
import { refuseSignIn } from "./refusal";

/**
 * Wrong PINs are counted for each user, and stored. So neither another sign-in form nor a restart
 * of the app gives more attempts.
 */
const locks = createUserLocks("tamboru.signIn.attempts");

/**
 * Resets both counts of the user's wrong PINs: that of sign-ins, and that of PINs typed without a
 * user name, for example to clock in. Call it when the user's PIN was right.
 */
export function resetAllPinFailures(userId: string): void {
  locks.of(userId).reset();
  resetPinFailures(userId);
}

/**
 * Returns the refusal to show while the user's PIN is locked. Returns null if a PIN may be tried.
 */
export async function findPinLock(userId: string): Promise<PinOutcome | null> {
  await locks.load();
  const lock = locks.of(userId);
  if (lock.isOpen()) return null;
  return refuseSignIn(
    fillPlaceholders(tr("g_pin_offline_locked"), { n: Math.max(1, lock.remainingSec()) }),
  );
}

/**
 * Checks the PIN of an offline sign-in: the user's own by the stored grant, or that of an owner who
 * approves the sign-in. A PIN that doesn't match the grant is also sent to the backend, which may
 * be reachable again.
 */
export async function checkPinOffline(
  { userId, username }: PinStage & { kind: "offline" },
  pin: string,
  place: SignInPlace,
): Promise<PinCheck> {
  const { deviceId, context } = place;
  const { terminalId } = context;
  if (terminalId === "" || deviceId === "") return refuseWithoutServer();
  const signIn = { userId, username, pin };
  if (verifyGrantPin(pin, { userId, terminalId, deviceId })) {
    const approverId = (await canApproveSignIn(userId)) ? userId : undefined;
    return checkPinByGrant({ ...signIn, approverId }, place, refuseWrongPin);
  }
  const owner = await verifyOwnerOverridePin(pin, await callPinVerify(terminalId, pin));
  if (!owner.ok) return checkPinByGrant(signIn, place, refuseWrongPin);
  return (
    refuseWithoutGrant(userId, place) ??
    acceptOffline({ ...signIn, approverId: owner.approverUserId })
  );
}

/**
 * Checks a PIN with the user's stored grant, which allows offline sign-ins. `refuseWrong`: returns
 * the refusal for a wrong PIN. After five wrong PINs, the refusal says that the PIN is locked.
 */
export async function checkPinByGrant(
  signIn: OfflineSignIn,
  place: SignInPlace,
  refuseWrong: () => PinOutcome,
): Promise<PinCheck> {
  const { userId, pin } = signIn;
  const { context, deviceId } = place;
  const ids = { userId, terminalId: context.terminalId, deviceId };
  return (
    refuseWithoutGrant(userId, place) ??
    (await checkPinWithLock(userId, () => verifyGrantPin(pin, ids), refuseWrong)) ??
    acceptOffline(signIn)
  );
}

/**
 * Checks a PIN on the device and counts it if it is wrong. Returns null if it is right, else the
 * refusal to show. While the user's PIN is locked, it isn't checked. Online sign-ins use this too
 * if the backend can't check the PIN.
 */
export async function checkPinWithLock(
  userId: string,
  isRight: () => boolean | Promise<boolean>,
  refuseWrong: () => PinOutcome,
): Promise<PinOutcome | null> {
  const lockRefusal = await findPinLock(userId);
  if (lockRefusal) return lockRefusal;
  if (await isRight()) {
    resetPinFailures(userId);
    return null;
  }
  locks.of(userId).fail();
  return (await findPinLock(userId)) ?? refuseWrong();
}

function refuseWithoutGrant(userId: string, { context, deviceId }: SignInPlace): PinOutcome | null {
  const problem = describeGrantProblem(userId, context.terminalId, deviceId);
  if (problem === null) return null;
  return problem === "grant-expired" ? refuseSignIn(grantExpiredText()) : refuseWithoutServer();
}

function acceptOffline(signIn: OfflineSignIn): AcceptedPin {
  return {
    kind: "accepted",
    signIn: async () => {
      try {
        await completeOffline(signIn);
        locks.of(signIn.userId).reset();
        return SIGNED_IN;
      } catch (error) {
        const isUnbound = error instanceof Error && error.message === "unbound";
        return isUnbound ? refuseWithoutServer() : refuseSignIn(grantExpiredText());
      }
    },
  };
}
