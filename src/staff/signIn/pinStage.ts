/** The last step of every sign-in: the staff PIN. */

import { tr } from "../../base/i18n/lookup";
import { MIN_PIN_DIGITS } from "../pins/digits";
import { checkPinOffline, findPinLock } from "./offlinePin";
import { checkPinOnline, signInAgainWithPin } from "./onlinePin";
import {
  type PinCheck,
  type PinOutcome,
  type PinStage,
  refuseWithoutServer,
  type SignInPlace,
} from "./pinOutcome";
import { refuseSignIn } from "./refusal";
import { deviceIdOf, resolveTermCtx } from "./terminalContext";

/**
 * Checks the staff PIN and signs the user in if it is right. If the user must first confirm that
 * they replace another user, returns "takeover" instead. Never rejects.
 */
export async function submitStaffPin(
  stage: PinStage,
  typed: string,
  signal?: AbortSignal,
): Promise<PinOutcome> {
  const pin = typed.trim();
  const lockRefusal = stage.kind === "offline" ? await findPinLock(stage.userId) : null;
  if (lockRefusal) return lockRefusal;
  if (pin.length < MIN_PIN_DIGITS) return refuseSignIn(tr("login_pin_short"));
  try {
    const place = await findSignInPlace();
    if (!place) return refuseWithoutServer();
    const result = await checkStaffPin(stage, pin, place, signal);
    // If the user has closed the PIN step meanwhile, they must not be signed in.
    if (signal?.aborted) return refuseSignIn("");
    return result.kind === "accepted" ? await result.signIn() : result;
  } catch {
    return refuseWithoutServer();
  }
}

function checkStaffPin(
  stage: PinStage,
  pin: string,
  place: SignInPlace,
  signal?: AbortSignal,
): Promise<PinCheck> {
  if (stage.kind === "offline") return checkPinOffline(stage, pin, place);
  if (stage.kind === "online") return checkPinOnline(stage, pin, place);
  return signInAgainWithPin(stage, pin, place, signal);
}

async function findSignInPlace(): Promise<SignInPlace | null> {
  const context = await resolveTermCtx();
  return context && { context, deviceId: await deviceIdOf(context) };
}
