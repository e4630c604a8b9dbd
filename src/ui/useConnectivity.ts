import { useEffect, useState } from "react";
import { isBackendThere, subscribeWsStatus } from "../backend/realtime/channels";
import { isDeviceOnline } from "../backend/realtime/online";

const PROBE_EVERY_MS = 15_000;

export type Connectivity = {
  /** null until the device has been asked for the first time. */
  online: boolean | null;
  /** Whether a live channel to the backend is open, or about to be. */
  wsConnected: boolean;
};

/** The state of the connection, kept current while the screen is shown. */
export function useConnectivity(): Connectivity {
  const [online, setOnline] = useState<boolean | null>(null);
  const [wsConnected, setWsConnected] = useState(isBackendThere);

  useEffect(() => {
    const probe = async () => {
      const isOnline = await isDeviceOnline().catch(() => null);
      if (isOnline !== null) setOnline(isOnline);
    };
    void probe();
    const timer = setInterval(probe, PROBE_EVERY_MS);
    return () => clearInterval(timer);
  }, []);

  useEffect(() => {
    const read = () => setWsConnected(isBackendThere());
    read();
    return subscribeWsStatus(read);
  }, []);

  return { online, wsConnected };
}

export default useConnectivity;
