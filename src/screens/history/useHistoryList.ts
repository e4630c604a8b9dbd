import { useCallback, useEffect, useRef, useState } from "react";
import { mergeHistoryTxns } from "../../shop/history/historyList";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { pullServerHistoryTxns } from "../../shop/history/serverHistory";
import { loadHistory } from "../../shop/history/storedHistory";
import { withQueuedVoid } from "../../shop/voids/queuedVoids";
import { onSaleReportEnded } from "../../shop/voids/reportSaleChange";
import { onPulled, whenSalesPulled } from "../../sync/pull/pullMaster";
import { onPushProgress } from "../../sync/push/push";
import { useFreshData } from "../../ui/useFreshData";
import { useOnFocus } from "../../ui/useOnFocus";
import { usePullOfAllSales } from "./usePullOfAllSales";

type HistoryList = {
  /** null while it isn't known whether there are any sales. */
  sales: readonly HistoryTxn[] | null;
  hasFailed: boolean;
  readAgain: () => void;
};

const loadStoredHistory = async () => (await loadHistory()).map(withQueuedVoid);
const waitForSales = () => whenSalesPulled().then(() => true);

/**
 * Returns the sales stored on this device, merged with the backend's orders. The orders aren't
 * shown before the stored sales have been read: the device's own record of a sale may be newer.
 */
export function useHistoryList(online: boolean | null): HistoryList {
  const { data: stored, hasFailed, readAgain: readStored } = useFreshData(loadStoredHistory);
  const { data: isComplete } = useFreshData(waitForSales);
  const [orders, setOrders] = useState<readonly HistoryTxn[]>([]);
  const requestCount = useRef(0);
  const shownRequest = useRef(0);

  const readOrders = useCallback(async () => {
    requestCount.current += 1;
    const requestNumber = requestCount.current;
    const latest = await pullServerHistoryTxns();
    // An empty answer is ignored, and so is one that arrives after the answer to a later request.
    const isUsable = latest.length > 0 && requestNumber >= shownRequest.current;
    if (isUsable) shownRequest.current = requestNumber;
    setOrders((before) => (isUsable ? latest : before).map(withQueuedVoid));
  }, []);
  const readAgain = useCallback(() => {
    readStored();
    void readOrders();
  }, [readStored, readOrders]);

  // Another till may refund a sale while this one shows another screen.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the backend is asked whenever the network comes or goes
  useOnFocus(useCallback(() => void readOrders(), [readOrders, online]));
  useEffect(() => onPulled(readStored), [readStored]);
  // Pulls the sales of all tills. Without their refunds, a dish could be refunded twice.
  const pullSales = usePullOfAllSales(online);
  // A push, or a request from another screen, may have sent a void to the backend. Then the list is
  // read again.
  useEffect(() => onPushProgress(readAgain), [readAgain]);
  useEffect(() => onSaleReportEnded(readAgain), [readAgain]);
  // While a changed payment method is queued, a pull doesn't overwrite it. Once the backend has
  // accepted it, a pull can bring later changes by other tills.
  useEffect(() => onSaleReportEnded(pullSales), [pullSales]);

  const sales = stored || hasFailed ? mergeHistoryTxns(stored ?? [], orders) : null;
  // A new device may not have pulled its first sales yet. Then an empty list doesn't mean that
  // there are none.
  const isKnown = isComplete || hasFailed || sales?.length !== 0;
  return { sales: isKnown ? sales : null, hasFailed, readAgain };
}
