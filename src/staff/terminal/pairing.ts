import { fetchBranchTerminals } from "../../backend/api/terminalApi";
import { getBinding, saveBinding } from "../../session/binding";

/**
 * Asks the backend which cashier terminal this display follows, and keeps a change. The merchant may
 * pair it anew while it hangs on the wall, where nobody binds it again. Never fails.
 */
export async function refreshPairing(): Promise<void> {
  const asked = getBinding();
  if (!asked) return;
  const answer = await fetchBranchTerminals(asked.branchId);
  const binding = getBinding();
  // The device may have become another terminal meanwhile, and built-in terminals pair nobody.
  if (!answer.ok || answer.fromDummy || binding?.terminalId !== asked.terminalId) return;
  const own = answer.data.terminals.find(({ terminalId }) => terminalId === binding.terminalId);
  if (!own) return;
  const { pairedKasirId, pairedViewId } = own;
  const isSame = pairedKasirId === binding.pairedKasirId && pairedViewId === binding.pairedViewId;
  if (!isSame) saveBinding({ ...binding, pairedKasirId, pairedViewId });
}
