import { useState } from "react";
import { isOnlineMode } from "../../backend/api/wire";
import type { Refusal } from "../../shop/shifts/shiftPin";
import { useConnectivity } from "../../ui/useConnectivity";

/**
 * Whose PIN opens and closes a shift. The backend approves a supervisor's, and the cashier's own would
 * only lock approvals; where it judges nothing, the cashier's is the one that counts.
 */
export function usePinAsked() {
  const { online } = useConnectivity();
  const [isJudgedHere, setIsJudgedHere] = useState(false);
  const asksSupervisor = isOnlineMode() && online !== false && !isJudgedHere;
  return {
    asksSupervisor,
    /** The merchant has a backend, which can't be asked now. */
    isCutOff: isOnlineMode() && !asksSupervisor,
    noteRefusal: ({ isJudgedHere = false }: Refusal) => setIsJudgedHere(isJudgedHere),
  };
}
