import { useEffect, useState } from "react";
import { getApiMode } from "../../backend/api/apiMode";
import { useConnectivity } from "../../ui/useConnectivity";

/**
 * How long the backend must stay in reach or out of reach before this counts. Short interruptions
 * aren't shown, and after a reconnect, delayed events have time to arrive.
 */
const REPORT_DELAY_MS = 5000;

type BackendReach = {
  /** Whether the backend has been out of reach for so long that the display should say so. */
  isCutOff: boolean;
  /**
   * Whether the backend has been in reach for so long that all missed events should have arrived.
   */
  isUpToDate: boolean;
};

export function useBackendReach(): BackendReach {
  const { online, wsConnected } = useConnectivity();
  const isOutOfReach = online === false || (getApiMode() === "real" && !wsConnected);
  return { isCutOff: useIsLasting(isOutOfReach), isUpToDate: useIsLasting(!isOutOfReach) };
}

export const useIsBackendCutOff = () => useBackendReach().isCutOff;

function useIsLasting(condition: boolean): boolean {
  const [hasLasted, setHasLasted] = useState(false);
  useEffect(() => {
    if (!condition) return;
    const timer = setTimeout(() => setHasLasted(true), REPORT_DELAY_MS);
    return () => {
      clearTimeout(timer);
      setHasLasted(false);
    };
  }, [condition]);
  return condition && hasLasted;
}
