import { useState } from "react";
import { fetchPosVersion, notifyTerminalVerification } from "../../backend/api/olderRoutes";
import { useBusy } from "../../ui/useBusy";
import { useRequest } from "../../ui/useRequest";

/**
 * Lets the user report this terminal to the backend as verified. `isVerified`: the backend has
 * confirmed it. `versions`: the latest app version and the oldest that the backend accepts; empty
 * if they aren't known.
 */
export function useTerminalCheck() {
  const [version] = useRequest(fetchPosVersion);
  const [busy, run] = useBusy();
  const [isVerified, setIsVerified] = useState(false);

  const verify = () =>
    run(async () => {
      setIsVerified(false);
      const answer = await notifyTerminalVerification("verified").catch(() => null);
      setIsVerified(answer?.ok === true && !answer.fromDummy);
    });

  const isKnown = version && !version.fromDummy && version.latestVersion !== 0;
  const versions = isKnown ? `v${version.latestVersion} / min v${version.minVersion}` : "";
  return { versions, busy, isVerified, verify };
}
