import { useEffect, useState } from "react";
import { getApiMode } from "../../backend/api/apiMode";
import { whenRestored } from "../../backend/outbox/outbox";
import { getLastSyncMs, syncWarnLevel } from "../../backend/outbox/syncState";
import { callRepeatedly } from "../../base/callRepeatedly";
import { isPulling, onPulled } from "../../sync/pull/pullMaster";
import { onPushed } from "../../sync/push/push";

/**
 * Why no payments are allowed: the last contact with the backend was too long ago, or a new device
 * is still loading its first data. null if they are allowed.
 */
type SyncBlock = "too-old" | "first-pull" | null;

const CHECK_EVERY_MS = 60_000;

/**
 * Returns why payments are blocked; null if they aren't, and until the last contact with the
 * backend is known. Devices without a backend are never blocked. The block is checked when the
 * screen opens and after each pull or push. `mayBegin`: checks it every minute, too. Leave it out
 * on payment screens, so that no block begins there just because time passes.
 */
export function usePaymentBlock({ mayBegin = false } = {}): SyncBlock {
  const [block, setBlock] = useState<SyncBlock>(null);
  useEffect(() => {
    const checkBlock = async () => {
      // The time of the last contact isn't known before that.
      await whenRestored();
      setBlock(findBlock());
    };
    void checkBlock();
    const stops = [onPulled(checkBlock), onPushed(checkBlock)];
    if (mayBegin) stops.push(callRepeatedly(CHECK_EVERY_MS, checkBlock));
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
