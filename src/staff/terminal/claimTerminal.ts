/** The older way to a terminal: whoever knows its code may choose its branch. */

import { getApiMode } from "../../backend/api/apiMode";
import {
  notifyTerminalVerification,
  type TerminalCheck,
  validateTerminal,
} from "../../backend/api/olderRoutes";
import { noteFailure } from "../../base/failures";
import { getTerminal, setTerminal } from "../../session/binding";
import { hydrateTerminalState } from "../../session/terminal";
import { normalizeTerminalCode, TERMINAL_CODE_RE } from "./terminalCode";

/** The key of a text. */
export type ClaimError =
  | "inst_code_short"
  | "inst_code_format"
  /** The device is a terminal already, and has to be bound again instead. */
  | "inst_rebind_btn"
  | "inst_claim_invalid";

const MIN_LENGTH = 4;

/** null: the device stands for the terminal's branch from now on. */
export async function claimTerminal(typed: string): Promise<ClaimError | null> {
  const terminalCode = normalizeTerminalCode(typed);
  if (terminalCode.length < MIN_LENGTH) return "inst_code_short";
  if (!TERMINAL_CODE_RE.test(terminalCode)) return "inst_code_format";
  await hydrateTerminalState();
  if (isTerminalKnown()) return "inst_rebind_btn";

  const check = await validateTerminal(terminalCode).catch(() => null);
  if (!check || !isConfirmed(check)) return "inst_claim_invalid";
  // The backend takes its time, and the device may have been bound by PIN meanwhile.
  if (isTerminalKnown()) return "inst_rebind_btn";
  const { branchId, branchName } = check;
  setTerminal({ terminalCode, branchId, branchName });
  // Nobody waits for it: a server that never answers would hold up the next screen.
  notifyTerminalVerification("verified").catch(noteFailure("report a verified terminal"));
  return null;
}

function isTerminalKnown(): boolean {
  const { terminalCode, branchId } = getTerminal();
  return terminalCode !== "" && branchId !== "";
}

function isConfirmed({ valid, branchId, fromDummy }: TerminalCheck): boolean {
  const isAnswered = !fromDummy || getApiMode() !== "real";
  return isAnswered && valid && branchId !== "";
}
