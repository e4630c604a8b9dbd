/** What every way to a supervisor's consent shares: its answers, and one lock for the whole device. */

import { getApiMode } from "../../backend/api/apiMode";
import { askMerchantOrExamples, type Verdict } from "../../backend/api/verdict";
import { fill } from "../../base/i18n/fill";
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
      /** Under which the backend has recorded its consent. */
      approvalId?: string;
      approvedAt?: string;
    }
  | {
      ok: false;
      code: RefusalCode;
      message: string;
      /** The merchant himself has said no to this PIN: he would do so again. */
      isFinal?: boolean;
    };

type RefusalCode = "invalid" | "denied" | "locked" | "offline" | "unconfigured";

/** Nobody has judged the PIN: after the backend, the device may be asked instead. */
export function isUnjudged({ code }: SupervisorResult): boolean {
  return code === "offline" || code === "unconfigured";
}

const failures = storedNumber("tamboru.supervisor.attempts");
const lockedUntil = storedNumber("tamboru.supervisor.lockedUntil");
const lock = createAttemptLock({
  get: () => ({ failures: failures.get(), lockedUntil: lockedUntil.get() }),
  set: (attempts) => {
    void lockedUntil.set(attempts.lockedUntil);
    void failures.set(attempts.failures);
  },
});

export const attemptsLeft = lock.attemptsLeft;
export const lockRemainingSec = lock.remainingSec;

export function isLocked(): boolean {
  return lockRemainingSec() > 0;
}

/** Runs an approval, unless five failures have locked them all. */
export async function unlessLocked(
  approve: () => Promise<SupervisorResult>,
): Promise<SupervisorResult> {
  await Promise.all([failures.load(), lockedUntil.load()]);
  return lock.isOpen() ? approve() : refuse("locked");
}

/** Without a message of its own, the refusal has the usual one for its code. */
export function refuse(code: RefusalCode, message = ""): SupervisorResult {
  const n = code === "locked" ? lockRemainingSec() : attemptsLeft();
  return { ok: false, code, message: message || fill(tr(`sup_${code}`), { n }) };
}

/** As `refuse`, for a failure that counts towards the lock. */
export function refuseAndCount(code: "invalid" | "denied", message?: string): SupervisorResult {
  lock.fail();
  return isLocked() ? refuse("locked") : refuse(code, message);
}

/** The backend has locked approvals, so the device does too. */
export function refuseAndLock(): SupervisorResult {
  lock.lock();
  return refuse("locked");
}

type Consent = { userId?: string; approvalId?: string; approvedAt?: string };

export function accept(consent: Consent = {}): SupervisorResult {
  return { ok: true, code: "ok", message: tr("sup_ok"), ...consent };
}

/** The backend's consent ends the count of failures; the device's own doesn't. */
export function acceptAndReset(consent?: Consent): SupervisorResult {
  lock.reset();
  return accept(consent);
}

export function hasBackend(): boolean {
  return getApiMode() !== "local" && getBaseUrl() !== "";
}

/** null: the backend hasn't judged the PIN. */
export async function askBackend(path: string, body: unknown): Promise<Judgement | null> {
  const answer = await askMerchantOrExamples(path, { body });
  // Whoever tries PINs until the backend has enough must not get through on the device instead.
  if (answer.is === "silent") return answer.status === 429 ? "impatient" : null;
  // It lacks the route.
  return answer.is === "refused" && answer.status === 404 ? null : answer;
}

type Judgement = Exclude<Verdict, { is: "silent" }> | "impatient";

function storedNumber(key: string) {
  return createStoredValue<number>({
    key,
    initial: 0,
    parse: (text) => Math.max(0, Number.parseInt(text, 10)) || 0,
    format: String,
  });
}
