/**
 * Replaces the PIN of a staff member who has forgotten it. The backend stores the new PIN; this
 * device only deletes the old one.
 */

import { getApiMode } from "../../backend/api/apiMode";
import { requestPinReset } from "../../backend/api/terminalContract";
import { getBinding } from "../../session/binding";
import { clearGrant } from "../../session/grants";
import { getSession } from "../../session/session";
import { hydrateTerminalState } from "../../session/terminal";
import { findNewPinProblem, type NewPinProblem } from "../pins/newPin";
import { clearPinChangeRequired } from "../pins/pinChangeRequired";
import { removePinHash } from "../pins/pinRecords";
import { findLocalUserIds } from "./localUser";
import { deviceIdOf, resolveTermCtx } from "./terminalContext";

export type PinResetOutcome =
  | "done"
  /** The device works without a backend, or with built-in examples. */
  | "offline"
  /** The backend gave no usable answer. It may have changed the PIN all the same. */
  | "unanswered"
  | "rejected"
  /** The device isn't bound to a branch, so the merchant isn't known. */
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
  await deleteOldPin(user);
  return getApiMode() === "real" ? "done" : "offline";
}

async function findBranchId(): Promise<string> {
  await hydrateTerminalState().catch(() => null);
  return (getBinding() ?? getSession())?.branchId?.trim() ?? "";
}

/**
 * Removes the user's old PIN and grant from this device. Otherwise the old PIN would still allow an
 * offline sign-in.
 */
async function deleteOldPin(username: string): Promise<void> {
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
