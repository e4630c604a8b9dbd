import { useEffect, useState } from "react";
import { isBackendConnected, subscribeWsStatus } from "../backend/realtime/channels";
import { checkBackendReachable } from "../backend/realtime/online";

const PROBE_EVERY_MS = 15_000;

export type Connectivity = {
  /** Whether the backend can be reached; null while that isn't known. */
  online: boolean | null;
  /**
   * Whether a live channel to the backend is open. Also true if the backend answers requests and no
   * channel has failed, because channels take a moment to open.
   */
  wsConnected: boolean;
};

/** Returns the state of the connection and keeps it up to date while the component is mounted. */
export function useConnectivity(): Connectivity {
  const [online, setOnline] = useState<boolean | null>(null);
  const [wsConnected, setWsConnected] = useState(isBackendConnected);

  useEffect(() => {
    const probe = async () => {
      const isOnline = await checkBackendReachable().catch(() => null);
      if (isOnline !== null) setOnline(isOnline);
    };
    void probe();
    const timer = setInterval(probe, PROBE_EVERY_MS);
    return () => clearInterval(timer);
  }, []);

  useEffect(() => {
    const read = () => setWsConnected(isBackendConnected());
    read();
    return subscribeWsStatus(read);
  }, []);

  return { online, wsConnected };
}

export default useConnectivity;
