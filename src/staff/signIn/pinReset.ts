/** A staff member who has forgotten their PIN sets a new one, which the backend has to accept. */

import { getApiMode } from "../../backend/api/apiMode";
import { requestPinReset } from "../../backend/api/terminalContract";
import { getBinding } from "../../session/binding";
import { clearGrant } from "../../session/grants";
import { getSession } from "../../session/session";
import { hydrateTerminalState } from "../../session/terminal";
import { findNewPinProblem, type NewPinProblem } from "../pins/newPin";
import { clearPinChangeRequired } from "../pins/pinChange";
import { removePinHash } from "../pins/pinRecords";
import { findLocalUserIds } from "./localUser";
import { deviceIdOf, resolveTermCtx } from "./terminalContext";

export type PinResetOutcome =
  | "done"
  /** There is no backend that could do it. */
  | "offline"
  /** It may have done it all the same. */
  | "unanswered"
  | "rejected"
  /** The device belongs to no branch, so no merchant is known whose staff it could be. */
  | "unbound"
  | NewPinProblem;

export async function resetPin(
  user: string,
  newPin: string,
  repeated: string,
): Promise<PinResetOutcome> {
  const problem = findNewPinProblem(newPin, repeated);
  if (problem) return problem;
  const merchantId = await findBranchId();
  if (merchantId === "") return "unbound";
  const answer = await requestPinReset({ userIdOrUsername: user, merchantId, newPin });
  if (!answer.ok && answer.offline) return getApiMode() === "real" ? "unanswered" : "offline";
  if (!answer.ok) return "rejected";
  await forgetOldPin(user);
  return getApiMode() === "real" ? "done" : "offline";
}

async function findBranchId(): Promise<string> {
  await hydrateTerminalState().catch(() => null);
  return (getBinding() ?? getSession())?.branchId?.trim() ?? "";
}

/** The old PIN must open nothing here any more, least of all an offline sign-in. */
async function forgetOldPin(username: string): Promise<void> {
  try {
    const userIds = await findLocalUserIds(username);
    if (userIds.length === 0) {
      console.warn(
        `[forgot-pin] reset ok tapi user lokal '${username}' tak ditemukan — hash lokal tak dibersihkan`,
      );
    }
    const context = await resolveTermCtx();
    const deviceId = await deviceIdOf(context);
    for (const userId of userIds) {
      if (context) clearGrant({ userId, terminalId: context.terminalId, deviceId });
      await removePinHash(userId);
      await clearPinChangeRequired(userId);
    }
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    console.warn(`[forgot-pin] bersih hash lokal gagal: ${message}`);
  }
}
