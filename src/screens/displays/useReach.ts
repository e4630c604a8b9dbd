import { useEffect, useState } from "react";
import { getApiMode } from "../../backend/api/apiMode";
import { useConnectivity } from "../../ui/useConnectivity";

/** A channel that opens again at once isn't worth a word, and one that has just opened still brings what has waited. */
const SAID_AFTER_MS = 5000;

type Reach = {
  /** The backend has been out of reach for long enough to say so on a wall. */
  isCutOff: boolean;
  /** It has been in reach for long enough to have told all that it knows. */
  isUpToDate: boolean;
};

export function useReach(): Reach {
  const { online, wsConnected } = useConnectivity();
  const isOut = online === false || (getApiMode() === "real" && !wsConnected);
  return { isCutOff: useLasting(isOut), isUpToDate: useLasting(!isOut) };
}

export const useCutOff = () => useReach().isCutOff;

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
