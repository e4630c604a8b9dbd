/**
 * Sets the device's branch by the code of a terminal, without a PIN. This is the older way to set
 * up a device.
 */

import { getApiMode } from "../../backend/api/apiMode";
import {
  notifyTerminalVerification,
  type TerminalCheck,
  validateTerminal,
} from "../../backend/api/olderRoutes";
import { logAndReturn } from "../../base/failures";
import { getTerminal, setTerminal } from "../../session/binding";
import { hydrateTerminalState } from "../../session/terminal";
import { normalizeTerminalCode, TERMINAL_CODE_RE } from "./terminalCode";

/** The key of the error text. */
export type ClaimError =
  | "inst_code_short"
  | "inst_code_format"
  /** The device already has a terminal. To change it, the device must be bound again. */
  | "inst_rebind_btn"
  | "inst_claim_invalid";

const MIN_LENGTH = 4;

/**
 * Asks the backend to which branch a typed terminal code belongs, and stores both on this device.
 * Returns null if that worked.
 */
export async function claimTerminal(typed: string): Promise<ClaimError | null> {
  const terminalCode = normalizeTerminalCode(typed);
  if (terminalCode.length < MIN_LENGTH) return "inst_code_short";
  if (!TERMINAL_CODE_RE.test(terminalCode)) return "inst_code_format";
  await hydrateTerminalState();
  if (hasTerminal()) return "inst_rebind_btn";

  const check = await validateTerminal(terminalCode).catch(() => null);
  if (!check || !isConfirmed(check)) return "inst_claim_invalid";
  // The device may have been bound with a PIN while the backend was checking the code.
  if (hasTerminal()) return "inst_rebind_btn";
  const { branchId, branchName } = check;
  setTerminal({ terminalCode, branchId, branchName });
  // Not awaited: a server that never answers would hold up the next screen.
  notifyTerminalVerification("verified").catch(logAndReturn("report a verified terminal"));
  return null;
}

function hasTerminal(): boolean {
  const { terminalCode, branchId } = getTerminal();
  return terminalCode !== "" && branchId !== "";
}

function isConfirmed({ valid, branchId, fromDummy }: TerminalCheck): boolean {
  const isAnswered = !fromDummy || getApiMode() !== "real";
  return isAnswered && valid && branchId !== "";
}
