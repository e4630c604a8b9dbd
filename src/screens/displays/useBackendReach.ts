import { useEffect, useState } from "react";
import { getApiMode } from "../../backend/api/apiMode";
import { useConnectivity } from "../../ui/useConnectivity";

/**
 * How long the backend must stay in reach or out of reach before this counts. Short interruptions
 * aren't shown, and after a reconnect, delayed events have time to arrive.
 */
const SAID_AFTER_MS = 5000;

type Reach = {
  /** Whether the backend has been out of reach for so long that the display should say so. */
  isCutOff: boolean;
  /**
   * Whether the backend has been in reach for so long that all missed events should have arrived.
   */
  isUpToDate: boolean;
};

export function useBackendReach(): Reach {
  const { online, wsConnected } = useConnectivity();
  const isOut = online === false || (getApiMode() === "real" && !wsConnected);
  return { isCutOff: useLasting(isOut), isUpToDate: useLasting(!isOut) };
}

export const useIsBackendCutOff = () => useBackendReach().isCutOff;

function useLasting(isSo: boolean): boolean {
  const [hasLasted, setHasLasted] = useState(false);
  useEffect(() => {
    if (!isSo) return;
    const timer = setTimeout(() => setHasLasted(true), SAID_AFTER_MS);
    return () => {
      clearTimeout(timer);
      setHasLasted(false);
    };
  }, [isSo]);
  return isSo && hasLasted;
}
