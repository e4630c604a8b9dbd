/** Decides which terminal's orders this device shows to customers. */

import { fetchBranchTerminals } from "../../backend/api/terminalApi";
import { terminalEventsUrl } from "../../backend/api/terminalContract";
import { isSseConfigured } from "../../backend/realtime/sseClient";
import { getBinding, getTerminal } from "../../session/binding";
import { normalizeTag } from "../../session/device/terminalTag";

/**
 * The terminal whose events this device shows. On a customer display that is paired with a till,
 * this is that till, on any other device its own terminal.
 */
export function resolveDisplaySseTerminalId(): string {
  const binding = getBinding();
  if (binding?.pairedKasirId && normalizeTag(binding.tag) === "view_pelanggan") {
    return binding.pairedKasirId;
  }
  return binding?.terminalId ?? getTerminal().terminalCode;
}

/**
 * Whether the server has an event stream for this terminal. Only a merchant's own server has event
 * streams.
 */
export function isBackendConfigured(terminalId: string): boolean {
  return isSseConfigured() && terminalEventsUrl(terminalId) !== "";
}

const cachedCodes = new Map<string, string>();

/**
 * The code of the cashier terminal with which a display is paired. If it can't be found out, this
 * is the terminal's id.
 */
export async function resolvePairedKasirCode(branchId: string, pairedId: string): Promise<string> {
  const id = pairedId.trim();
  if (id === "") return "";
  const key = `${branchId.trim()}::${id}`;
  const cachedCode = cachedCodes.get(key);
  if (cachedCode) return cachedCode;
  const answer = await fetchBranchTerminals(branchId);
  const terminals = answer.ok ? answer.data.terminals : [];
  const paired = terminals.find(
    ({ terminalId, terminalCode }) => terminalId.trim() === id && terminalCode.trim() !== "",
  );
  if (!paired) return id;
  const code = paired.terminalCode.trim();
  // If the backend can't be reached, the answer has built-in terminals. Their codes aren't cached.
  if (!answer.fromDummy) cachedCodes.set(key, code);
  return code;
}
