import { useEffect, useState } from "react";
import { getApiMode } from "../../backend/api/apiMode";
import { whenRestored } from "../../backend/outbox/outbox";
import { getLastSyncMs, syncWarnLevel } from "../../backend/outbox/syncState";
import { repeat } from "../../base/repeat";
import { isPulling, onPulled } from "../../sync/pull/pullMaster";
import { onPushed } from "../../sync/push/push";

/** Why nothing can be paid: the last contact is too long ago, or a new device is still getting its first data. */
type SyncBlock = "too-old" | "first-pull" | null;

const LOOK_MS = 60_000;

/**
 * Without a backend there never is a contact, and no block. Where orders are taken, one may begin while the
 * screen is open; a guest who is paying already is let finish.
 */
export function useSyncBlock({ mayBegin = false } = {}): SyncBlock {
  const [block, setBlock] = useState<SyncBlock>(null);
  useEffect(() => {
    const look = async () => {
      // Before that, no contact is known.
      await whenRestored();
      setBlock(findBlock());
    };
    void look();
    const stops = [onPulled(look), onPushed(look)];
    if (mayBegin) stops.push(repeat(LOOK_MS, look));
    return () => {
      for (const stop of stops) stop();
    };
  }, [mayBegin]);
  return block;
}

function findBlock(): SyncBlock {
  if (getApiMode() !== "real" || syncWarnLevel() !== "block7") return null;
  return getLastSyncMs() === 0 && isPulling() ? "first-pull" : "too-old";
}
