/**
 * Reads for which actions the merchant wants a supervisor's PIN. The merchant can change this at
 * any time of the day.
 */

import { isNetworkUp } from "../../backend/realtime/online";
import type { JsonRecord } from "../../base/reading";
import { withTimeout } from "../../base/withTimeout";
import { getBoundSupervisorTerminalId } from "../../staff/access/terminalApproval";
import { fetchTerminalPosConfig } from "../posConfig/terminalSetup";

const PIN_SETTINGS = {
  payment: "requirePinForPayment",
  refund: "requirePinForRefund",
  void: "requirePinForVoid",
  cancel: "requirePinForCancel",
  edit: "requirePinForEdit",
} as const;

type PinAction = keyof typeof PIN_SETTINGS;

const CACHE_MS = 300_000;
/** The longest time for which a payment waits for the backend's answer. */
const TIMEOUT_MS = 8000;

let pinRules: JsonRecord | null = null;
let fetchedAt = 0;
/**
 * Whether the last request failed. Until one succeeds, payments use the backend's last answer and
 * don't wait for a new one.
 */
let hasRequestFailed = false;
let pendingRequest: Promise<void> | null = null;

export function clearPosPinCache(): void {
  pinRules = null;
  fetchedAt = 0;
  hasRequestFailed = false;
}

/**
 * Asks the backend which actions need a supervisor's PIN, unless its last answer is still fresh.
 * Call it when a payment begins, so that the answer is there when the guest has paid. The promise
 * resolves when the payment can go on: after the answer, or after 8 seconds at most. If the last
 * request failed, it resolves immediately. Never rejects.
 */
export function refreshPinRules(): Promise<void> {
  if (pinRules !== null && Date.now() - fetchedAt < CACHE_MS) return Promise.resolve();
  pendingRequest ??= withTimeout(fetchPinRules(), TIMEOUT_MS)
    .catch(() => {
      hasRequestFailed = true;
    })
    .finally(() => {
      pendingRequest = null;
    });
  return hasRequestFailed ? Promise.resolve() : pendingRequest;
}

/**
 * Sends the request and stores the answer. An answer that comes too late for this payment counts
 * for the next one.
 */
async function fetchPinRules(): Promise<void> {
  const terminalId = getBoundSupervisorTerminalId();
  if (terminalId === "") return;
  if (!(await isNetworkUp())) return;
  const answer = await fetchTerminalPosConfig(terminalId);
  if (!answer.ok) throw new Error(answer.reason);
  pinRules = answer.data.posBehavior;
  fetchedAt = Date.now();
  hasRequestFailed = false;
}

/**
 * Whether the merchant wants a PIN for this action, by the backend's last answer. False if the
 * backend hasn't answered since the app started or a user signed in.
 */
export async function requiresPosPin(action: PinAction): Promise<boolean> {
  await refreshPinRules();
  return pinRules?.[PIN_SETTINGS[action]] === true;
}
