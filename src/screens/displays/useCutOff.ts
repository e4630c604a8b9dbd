import { useEffect, useState } from "react";
import { getApiMode } from "../../backend/api/apiMode";
import { useConnectivity } from "../../ui/useConnectivity";

/** A channel that opens again at once isn't worth a word. */
const SAID_AFTER_MS = 5000;

/** Whether the backend has been out of reach for long enough to say so on a wall. */
export function useCutOff(): boolean {
  const { online, wsConnected } = useConnectivity();
  const isCutOff = online === false || (getApiMode() === "real" && !wsConnected);
  const [isSaid, setIsSaid] = useState(false);
  useEffect(() => {
    if (!isCutOff) return;
    const timer = setTimeout(() => setIsSaid(true), SAID_AFTER_MS);
    return () => {
      clearTimeout(timer);
      setIsSaid(false);
    };
  }, [isCutOff]);
  return isCutOff && isSaid;
}
