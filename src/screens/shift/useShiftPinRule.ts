import { useState } from "react";
import { isOnlineMode } from "../../backend/api/requestResult";
import type { ShiftRefusal } from "../../shop/shifts/shiftPin";
import { useConnectivity } from "../../ui/useConnectivity";

/**
 * Whose PIN opens and closes a shift. If the backend can be reached, it checks a supervisor's PIN.
 * A cashier's PIN would then count as a wrong attempt, and could lock approvals. If the backend
 * can't be reached, this device accepts the PIN of any staff member whose PIN it has stored.
 */
export function useShiftPinRule() {
  const { online } = useConnectivity();
  const [isJudgedHere, setIsJudgedHere] = useState(false);
  const asksSupervisor = isOnlineMode() && online !== false && !isJudgedHere;
  return {
    asksSupervisor,
    /** True if the merchant has a backend, but it can't be reached now. */
    isCutOff: isOnlineMode() && !asksSupervisor,
    noteRefusal: ({ isJudgedHere = false }: ShiftRefusal) => setIsJudgedHere(isJudgedHere),
  };
}
