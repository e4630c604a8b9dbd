/**
 * What all approvals by a supervisor share: their results, and one lock for the whole device after
 * too many failures.
 */

import { getApiMode } from "../../backend/api/apiMode";
import {
  type ClassifiedAnswer,
  requestFromBackendOrExamples,
} from "../../backend/api/classifyAnswer";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { createStoredValue } from "../../base/storedValue";
import { getBaseUrl } from "../../session/server";
import { createAttemptLock } from "../pins/attemptLock";

export type SupervisorResult =
  | {
      ok: true;
      code: "ok";
      message: string;
      userId?: string;
      /** The id under which the backend has stored the approval. */
      approvalId?: string;
      approvedAt?: string;
    }
  | {
      ok: false;
      code: RefusalCode;
      message: string;
      /**
       * The backend itself has refused this PIN. `ApprovalPinDialog` doesn't send it a second time.
       */
      isFinal?: boolean;
    };

type RefusalCode = "invalid" | "denied" | "locked" | "offline" | "unconfigured";

/**
 * Whether the PIN couldn't be checked, for example because the backend gave no usable answer. The
 * caller may then let the device check it.
 */
export function isApprovalUndecided({ code }: SupervisorResult): boolean {
  return code === "offline" || code === "unconfigured";
}

const failures = createStoredNumber("tamboru.supervisor.attempts");
const lockedUntil = createStoredNumber("tamboru.supervisor.lockedUntil");
const approvalLock = createAttemptLock({
  get: () => ({ failures: failures.get(), lockedUntil: lockedUntil.get() }),
  set: (attempts) => {
    void lockedUntil.set(attempts.lockedUntil);
    void failures.set(attempts.failures);
  },
});

export const attemptsLeft = approvalLock.attemptsLeft;
export const lockRemainingSec = approvalLock.remainingSec;

export function isLocked(): boolean {
  return lockRemainingSec() > 0;
}

/** Runs `approve`, unless approvals are locked. Five failures lock them for a minute. */
export async function approveUnlessLocked(
  approve: () => Promise<SupervisorResult>,
): Promise<SupervisorResult> {
  await Promise.all([failures.load(), lockedUntil.load()]);
  return approvalLock.isOpen() ? approve() : refuseApproval("locked");
}

/** Makes a refusal with the usual message for its code, unless `message` is given. */
export function refuseApproval(code: RefusalCode, message = ""): SupervisorResult {
  const n = code === "locked" ? lockRemainingSec() : attemptsLeft();
  return { ok: false, code, message: message || fillPlaceholders(tr(`sup_${code}`), { n }) };
}

/**
 * Makes a refusal like `refuseApproval`, and counts it as a failure. Five failures lock approvals.
 */
export function refuseAndCountFailure(
  code: "invalid" | "denied",
  message?: string,
): SupervisorResult {
  approvalLock.fail();
  return isLocked() ? refuseApproval("locked") : refuseApproval(code, message);
}

/**
 * Locks approvals on this device for a minute, and makes the refusal. Call it when the backend has
 * locked them, or refuses the request because there were too many.
 */
export function refuseAndLockApprovals(): SupervisorResult {
  approvalLock.lock();
  return refuseApproval("locked");
}

type ApprovalDetails = { userId?: string; approvalId?: string; approvedAt?: string };

export function makeApproval(details: ApprovalDetails = {}): SupervisorResult {
  return { ok: true, code: "ok", message: tr("sup_ok"), ...details };
}

/**
 * Makes an approval and resets the count of failures. Only for approvals by the backend: those by
 * the device don't reset the count.
 */
export function makeApprovalAndResetFailures(details?: ApprovalDetails): SupervisorResult {
  approvalLock.reset();
  return makeApproval(details);
}

export function hasBackend(): boolean {
  return getApiMode() !== "local" && getBaseUrl() !== "";
}

/**
 * Sends a PIN to the backend. Returns null if the backend hasn't checked it, and "impatient" if the
 * backend has refused it because of too many requests or earlier wrong PINs.
 */
export async function sendPinToBackend(path: string, body: unknown): Promise<PinAnswer | null> {
  const answer = await requestFromBackendOrExamples(path, { body });
  // Too many requests: this must not count as "offline". Otherwise somebody could make the backend
  // block them, and go on trying PINs on the device.
  if (answer.is === "silent") return answer.status === 429 ? "impatient" : null;
  if (answer.is === "taken") return answer;
  const { status, code } = answer;
  const isLocked = status === 423 && code !== "SUPERVISOR_PIN_INVALID";
  if (isLocked || code === "SUPERVISOR_PIN_LOCKED") return "impatient";
  // The backend doesn't have this route.
  return status === 404 ? null : answer;
}

type PinAnswer = Exclude<ClassifiedAnswer, { is: "silent" }> | "impatient";

function createStoredNumber(key: string) {
  return createStoredValue<number>({
    key,
    initial: 0,
    parse: (text) => Math.max(0, Number.parseInt(text, 10)) || 0,
    format: String,
  });
}
