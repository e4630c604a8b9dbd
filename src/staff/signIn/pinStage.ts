/** The last step of every sign-in: the staff PIN. */

import { tr } from "../../base/i18n/lookup";
import { MIN_PIN_DIGITS } from "../pins/digits";
import { judgeOffline, refuseWhileLocked } from "./offlinePin";
import { judgeAgain, judgeOnline } from "./onlinePin";
import { needServer, type PinOutcome, type PinStage, type Place, type Verdict } from "./pinOutcome";
import { refused } from "./refusal";
import { deviceIdOf, resolveTermCtx } from "./terminalContext";

/** Checks the staff PIN and signs the user in if it is right. Never rejects. */
export async function submitStaffPin(
  stage: PinStage,
  typed: string,
  signal?: AbortSignal,
): Promise<PinOutcome> {
  const pin = typed.trim();
  const locked = stage.kind === "offline" ? await refuseWhileLocked(stage.userId) : null;
  if (locked) return locked;
  if (pin.length < MIN_PIN_DIGITS) return refused(tr("login_pin_short"));
  try {
    const place = await findPlace();
    if (!place) return needServer();
    const verdict = await judge(stage, pin, place, signal);
    // If the user has closed the PIN step meanwhile, they must not be signed in.
    if (signal?.aborted) return refused("");
    return verdict.kind === "accepted" ? await verdict.signIn() : verdict;
  } catch {
    return needServer();
  }
}

function judge(stage: PinStage, pin: string, place: Place, signal?: AbortSignal): Promise<Verdict> {
  if (stage.kind === "offline") return judgeOffline(stage, pin, place);
  if (stage.kind === "online") return judgeOnline(stage, pin, place);
  return judgeAgain(stage, pin, place, signal);
}

async function findPlace(): Promise<Place | null> {
  const context = await resolveTermCtx();
  return context && { context, deviceId: await deviceIdOf(context) };
}
