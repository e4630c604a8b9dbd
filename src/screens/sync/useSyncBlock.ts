import { useEffect, useState } from "react";
import { getApiMode } from "../../backend/api/apiMode";
import { whenRestored } from "../../backend/outbox/outbox";
import { getLastSyncMs, syncWarnLevel } from "../../backend/outbox/syncState";
import { isPulling, onPulled } from "../../sync/pull/pullMaster";
import { onPushed } from "../../sync/push/push";

/** Why nothing can be paid: the last contact is too long ago, or a new device is still getting its first data. */
type SyncBlock = "too-old" | "first-pull" | null;

/** Without a backend there never is a contact, and no block. */
export function useSyncBlock(): SyncBlock {
  const [block, setBlock] = useState<SyncBlock>(null);
  useEffect(() => {
    const look = async () => {
      // Before that, no contact is known.
      await whenRestored();
      setBlock(findBlock());
    };
    void look();
    const stops = [onPulled(look), onPushed(look)];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return block;
}

function findBlock(): SyncBlock {
  if (getApiMode() !== "real" || syncWarnLevel() !== "block7") return null;
  return getLastSyncMs() === 0 && isPulling() ? "first-pull" : "too-old";
}
