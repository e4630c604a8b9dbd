import { useCallback, useEffect, useRef, useState } from "react";
import { mergeHistoryTxns } from "../../shop/history/historyList";
import type { HistoryTxn } from "../../shop/history/historyTxn";
import { pullServerHistoryTxns } from "../../shop/history/serverHistory";
import { loadHistory } from "../../shop/history/storedHistory";
import { onBackendAsked } from "../../shop/voids/tellBackend";
import { asTakenBack } from "../../shop/voids/untoldVoids";
import { onPulled, untilSalesKnown } from "../../sync/pull/pullMaster";
import { onPushProgress } from "../../sync/push/push";
import { useFreshData } from "../../ui/useFreshData";
import { useSalesOfAllTills } from "./useSalesOfAllTills";

type HistoryList = {
  /** null until there is anything to show. */
  sales: readonly HistoryTxn[] | null;
  hasFailed: boolean;
  readAgain: () => void;
};

const loadLatest = async () => (await loadHistory()).map(asTakenBack);
const waitForSales = () => untilSalesKnown().then(() => true);

/**
 * The stored sales and the backend's orders. Those wait for the stored ones: until then nobody knows which of them
 * this device has sold itself, and may know better.
 */
export function useHistoryList(online: boolean | null): HistoryList {
  const { data: stored, hasFailed, readAgain: readStored } = useFreshData(loadLatest);
  const { data: isComplete } = useFreshData(waitForSales);
  const [orders, setOrders] = useState<readonly HistoryTxn[]>([]);
  const asked = useRef(0);
  const shown = useRef(0);

  const readOrders = useCallback(async () => {
    asked.current += 1;
    const own = asked.current;
    const latest = await pullServerHistoryTxns();
    // Without an answer the last one stays, and so does a later one that was faster.
    const isNews = latest.length > 0 && own >= shown.current;
    if (isNews) shown.current = own;
    setOrders((before) => (isNews ? latest : before).map(asTakenBack));
  }, []);
  const readAgain = useCallback(() => {
    readStored();
    void readOrders();
  }, [readStored, readOrders]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the backend is asked whenever the network comes or goes
  useEffect(() => void readOrders(), [readOrders, online]);
  useEffect(() => onPulled(readStored), [readStored]);
  // Without the refunds of other tills, a dish could be refunded twice.
  const pullSales = useSalesOfAllTills(online);
  // Either may have told the backend of a void.
  useEffect(() => onPushProgress(readAgain), [readAgain]);
  useEffect(() => onBackendAsked(readAgain), [readAgain]);
  // Once it is known that the merchant took a correction, another till's return to the first method is news.
  useEffect(() => onBackendAsked(pullSales), [pullSales]);

  const sales = stored || hasFailed ? mergeHistoryTxns(stored ?? [], orders) : null;
  // On a new device, none may only mean that the first ones are on their way.
  const isAnswer = isComplete || hasFailed || sales?.length !== 0;
  return { sales: isAnswer ? sales : null, hasFailed, readAgain };
}
