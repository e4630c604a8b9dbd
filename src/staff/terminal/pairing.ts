import { fetchBranchTerminals } from "../../backend/api/terminalApi";
import { getBinding, saveBinding } from "../../session/binding";

/**
 * Asks the backend with which till this customer display is paired, and stores a change. The
 * merchant may pair it with another till while it is in use. Never rejects.
 */
export async function refreshPairing(): Promise<void> {
  const earlierBinding = getBinding();
  if (!earlierBinding) return;
  const answer = await fetchBranchTerminals(earlierBinding.branchId);
  const binding = getBinding();
  // The device may have become another terminal meanwhile. Built-in terminals have no pairing.
  if (!answer.ok || answer.fromDummy || binding?.terminalId !== earlierBinding.terminalId) return;
  const own = answer.data.terminals.find(({ terminalId }) => terminalId === binding.terminalId);
  if (!own) return;
  const { pairedKasirId, pairedViewId } = own;
  const isSame = pairedKasirId === binding.pairedKasirId && pairedViewId === binding.pairedViewId;
  if (!isSame) saveBinding({ ...binding, pairedKasirId, pairedViewId });
}
