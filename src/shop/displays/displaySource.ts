/** Which terminal's orders this device shows to customers. */

import { fetchBranchTerminals } from "../../backend/api/terminalApi";
import { terminalEventsUrl } from "../../backend/api/terminalContract";
import { isSseConfigured } from "../../backend/realtime/sseClient";
import { getBinding, getTerminal } from "../../session/binding";
import { normalizeTag } from "../../session/device/terminalTag";

/** A customer display shows those of its cashier, any other device its own. */
export function resolveDisplaySseTerminalId(): string {
  const binding = getBinding();
  if (binding?.pairedKasirId && normalizeTag(binding.tag) === "view_pelanggan") {
    return binding.pairedKasirId;
  }
  return binding?.terminalId ?? getTerminal().terminalCode;
}

/** Only at a merchant's server do displays follow a terminal. */
export function isBackendConfigured(terminalId: string): boolean {
  return isSseConfigured() && terminalEventsUrl(terminalId) !== "";
}

const codes = new Map<string, string>();

/** What a display calls its cashier terminal: the terminal's code, or its id until that is known. */
export async function resolvePairedKasirCode(branchId: string, pairedId: string): Promise<string> {
  const id = pairedId.trim();
  if (id === "") return "";
  const key = `${branchId.trim()}::${id}`;
  const known = codes.get(key);
  if (known) return known;
  const answer = await fetchBranchTerminals(branchId);
  const terminals = answer.ok ? answer.data.terminals : [];
  const paired = terminals.find(
    ({ terminalId, terminalCode }) => terminalId.trim() === id && terminalCode.trim() !== "",
  );
  if (!paired) return id;
  const code = paired.terminalCode.trim();
  // The built-in list stands in for a backend that can't be reached now.
  if (!answer.fromDummy) codes.set(key, code);
  return code;
}
