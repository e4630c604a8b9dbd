import type { JsonRecord } from "../../base/reading";
import { withTimeout } from "../../base/withTimeout";
import { readNetworkState } from "../../platform/network";
import { getBoundSupervisorTerminalId } from "../../staff/access/terminalApproval";
import { fetchTerminalPosConfig } from "../posConfig/terminalSetup";

/** For which actions the merchant wants a manager's PIN. He may change that at any time of the day. */

const SWITCHES = {
  payment: "requirePinForPayment",
  refund: "requirePinForRefund",
  void: "requirePinForVoid",
  cancel: "requirePinForCancel",
  edit: "requirePinForEdit",
} as const;

type PinAction = keyof typeof SWITCHES;

const FRESH_MS = 300_000;
/** A guest waits no longer than this, whatever the network does. */
const PATIENCE_MS = 8000;
const PAUSE_MS = 60_000;

let behavior: JsonRecord | null = null;
let fetchedAt = 0;
let failedAt = 0;
let asking: Promise<void> | null = null;

export function clearPosPinCache(): void {
  behavior = null;
  fetchedAt = 0;
  failedAt = 0;
}

/** To be called when a payment begins, so that the answer is there when the guest has paid. */
export function askForPosPin(): Promise<void> {
  const isFresh = behavior !== null && Date.now() - fetchedAt < FRESH_MS;
  if (isFresh || Date.now() - failedAt < PAUSE_MS) return Promise.resolve();
  asking ??= withTimeout(ask(), PATIENCE_MS)
    .catch(() => {
      failedAt = Date.now();
    })
    .finally(() => {
      asking = null;
    });
  return asking;
}

/** An answer that comes too late for this guest counts for the next one. */
async function ask(): Promise<void> {
  const terminalId = getBoundSupervisorTerminalId();
  if (terminalId === "") return;
  const network = await readNetworkState().catch(() => null);
  if (network?.isConnected === false) return;
  const answer = await fetchTerminalPosConfig(terminalId);
  if (!answer.ok) throw new Error(answer.reason);
  behavior = answer.data.posBehavior;
  fetchedAt = Date.now();
}

/** While the merchant can't be asked, what he has said last holds; he who never said anything wants none. */
export async function requiresPosPin(action: PinAction): Promise<boolean> {
  await askForPosPin();
  return behavior?.[SWITCHES[action]] === true;
}
