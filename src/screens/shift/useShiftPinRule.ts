import { useState } from "react";
import { isOnlineMode } from "../../backend/api/requestResult";
import type { ShiftRefusal } from "../../shop/shifts/shiftPin";
import { useConnectivity } from "../../ui/useConnectivity";

/**
 * Whose PIN opens and closes a shift: online a supervisor's, which the backend checks; offline the
 * cashier's own, which this device checks. Online, the cashier's PIN would only count as a wrong
 * attempt, and could lock approvals.
 */
export function useShiftPinRule() {
  const { online } = useConnectivity();
  const [isJudgedHere, setIsJudgedHere] = useState(false);
  const asksSupervisor = isOnlineMode() && online !== false && !isJudgedHere;
  return {
    asksSupervisor,
    /** The merchant has a backend, but it can't be reached now. */
    isCutOff: isOnlineMode() && !asksSupervisor,
    noteRefusal: ({ isJudgedHere = false }: ShiftRefusal) => setIsJudgedHere(isJudgedHere),
  };
}
