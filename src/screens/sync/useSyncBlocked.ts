import { useEffect, useState } from "react";
import { getApiMode } from "../../backend/api/apiMode";
import { whenRestored } from "../../backend/outbox/outbox";
import { syncWarnLevel } from "../../backend/outbox/syncState";
import { onPulled } from "../../sync/pull/pullMaster";
import { onPushed } from "../../sync/push/push";

/** Whether the last contact is too long ago to sell. Without a backend there never is one. */
export function useSyncBlocked(): boolean {
  const [isBlocked, setIsBlocked] = useState(false);
  useEffect(() => {
    let isShown = true;
    const look = async () => {
      // Before that, no contact is known.
      await whenRestored();
      if (isShown) setIsBlocked(getApiMode() === "real" && syncWarnLevel() === "block7");
    };
    void look();
    const stops = [onPulled(look), onPushed(look)];
    return () => {
      isShown = false;
      for (const stop of stops) stop();
    };
  }, []);
  return isBlocked;
}
