import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useState } from "react";
import { countDirtyRows, countPhysicalQueue } from "../../backend/outbox/changedRows";
import { listLocalOnly, staysOnDevice } from "../../backend/outbox/localRows";
import {
  countEntriesOfOtherStaff,
  isUnsent,
  listOutbox,
  whenRestored,
} from "../../backend/outbox/outbox";
import { countUnsentAsShown } from "../../backend/outbox/unsentItems";
import { callRepeatedly } from "../../base/callRepeatedly";
import { pendingPrintCount } from "../../shop/printing/printQueue";
import { onPushProgress } from "../../sync/push/push";
import { onEntryTried } from "../../sync/push/pushOutcome";
import { listOldSignOuts } from "../../sync/push/unreportedSignOuts";
import { useRequestSignal } from "../../ui/useRequestSignal";

export type SyncQueue = Awaited<ReturnType<typeof readQueue>>;

/**
 * Reads the outbox and counts what else is unsent. `items` also has entries that were already sent.
 */
async function readQueue() {
  const [rows, dirtyRows, prints, revokes, localOnly] = await Promise.all([
    countPhysicalQueue(),
    // Leaves out tables that are never sent. Otherwise it would look as if something were always
    // unsent.
    countDirtyRows((table) => !staysOnDevice(table)),
    pendingPrintCount(),
    listOldSignOuts(),
    listLocalOnly(),
    whenRestored(),
  ]);
  const items = listOutbox();
  return {
    items,
    waiting: countUnsentAsShown() + rows + dirtyRows + prints,
    ofColleagues: countEntriesOfOtherStaff(),
    localItems: items.filter((item) => item.local && isUnsent(item)).length,
    hasFailures: items.some(({ status }) => status === "gagal"),
    rows,
    dirtyRows,
    prints,
    revokes,
    localOnly,
  };
}

/**
 * The device's queues; null until they are read. They are read again when the screen comes to the
 * front, and while a push runs.
 */
export function useSyncQueue(): [queue: SyncQueue | null, refresh: () => void] {
  const [queue, setQueue] = useState<SyncQueue | null>(null);
  const nextSignal = useRequestSignal();
  const refresh = useCallback(() => {
    const signal = nextSignal();
    void readQueue().then((next) => {
      if (!signal.aborted) setQueue(next);
    });
  }, [nextSignal]);
  useFocusEffect(refresh);
  useEffect(() => onPushProgress(refresh), [refresh]);
  useEffect(() => {
    // Reading the queue takes longer than sending one entry. So it is read at most once a second.
    let isOutdated = false;
    const stopListening = onEntryTried(() => {
      isOutdated = true;
    });
    const stopReading = callRepeatedly(1000, () => {
      if (isOutdated) refresh();
      isOutdated = false;
    });
    return () => {
      stopListening();
      stopReading();
    };
  }, [refresh]);
  return [queue, refresh];
}
