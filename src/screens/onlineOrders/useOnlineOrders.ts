import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { onBackendReturn } from "../../backend/api/onBackendReturn";
import { startRealtime } from "../../backend/realtime/channels";
import { onWsMessage } from "../../backend/realtime/messages";
import { onRejectionFailed } from "../../shop/onlineOrders/failedDecisions";
import {
  isOpenOrder,
  laterStatus,
  type OnlineOrderRow,
  type OnlineOrderStatus,
} from "../../shop/onlineOrders/onlineOrder";
import {
  markOrdersKnown,
  onOrdersChanged,
  readNewOrderNumber,
} from "../../shop/onlineOrders/orderNews";
import { pullActiveOnlineOrders, pullOnlineSales } from "../../shop/onlineOrders/pullOrders";
import { type OrderDecision, sendOrderDecision } from "../../shop/onlineOrders/sendOrderDecision";
import { setOrdersUnseen } from "../../shop/onlineOrders/unseenOrders";

const SOURCES = { server: pullActiveOnlineOrders, sales: pullOnlineSales };
type Source = keyof typeof SOURCES;

type Lists = Readonly<Record<Source, readonly OnlineOrderRow[]>>;

/**
 * The cashier's decision about an order. It is applied to each newly loaded list, because the
 * backend's list of sales shows every online order as new.
 */
type LocalDecision = { order: OnlineOrderRow; status?: OnlineOrderStatus; rejectReason?: string };

/**
 * The latest news: a new order (`code` is its number and can be empty), a decision that the backend
 * refused, or that the order on the open sheet was cancelled or completed elsewhere.
 */
export type OrderNews =
  { code: string } | { refusedId: string; message: string } | { endedCode: string };

export type DecideOrder = (order: OnlineOrderRow, status: OrderDecision, reason?: string) => void;

/**
 * Loads the online orders, keeps them up to date while the screen is open, and sends the cashier's
 * decisions.
 */
export function useOnlineOrders() {
  const [lists, setLists] = useState<Lists>({ server: [], sales: [] });
  const [isLoaded, setIsLoaded] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const [decisions, setDecisions] = useState<Readonly<Record<string, LocalDecision>>>({});
  const [opened, setOpened] = useState<OnlineOrderRow | null>(null);
  const [news, setNews] = useState<OrderNews | null>(null);
  const [liveCount, setLiveCount] = useState(0);
  const requestCount = useRef(0);
  const loadCount = useRef(0);
  const shownRequests = useRef<Record<Source, number>>({ server: 0, sales: 0 });

  const loadList = useCallback(async (source: Source) => {
    requestCount.current += 1;
    const sequenceNumber = requestCount.current;
    const addPart = (part: readonly OnlineOrderRow[]) => {
      if (sequenceNumber <= shownRequests.current[source]) return;
      markOrdersKnown(part);
      const ids = new Set(part.map(({ id }) => id));
      setLists((before) => {
        const otherOrders = before[source].filter(({ id }) => !ids.has(id));
        return { ...before, [source]: [...part, ...otherOrders] };
      });
    };
    const rows = await SOURCES[source](addPart).catch(() => null);
    // Ignores this answer if a later request was answered first.
    if (rows && sequenceNumber > shownRequests.current[source]) {
      shownRequests.current[source] = sequenceNumber;
      markOrdersKnown(rows);
      setLists((before) => ({ ...before, [source]: rows }));
    }
    return rows !== null;
  }, []);

  const load = useCallback(async () => {
    loadCount.current += 1;
    const sequenceNumber = loadCount.current;
    const areLoaded = await Promise.all([loadList("server"), loadList("sales")]);
    if (sequenceNumber !== loadCount.current) return;
    setHasFailed(areLoaded.includes(false));
    setIsLoaded(true);
  }, [loadList]);

  const handleChangedOrders = useEffectEvent((changedCodes: ReadonlySet<string> | null) => {
    const isListed = (code: string) => lists.server.some((order) => order.code === code);
    // Only the list from `server` has the current status. If it contains all changed orders, the
    // sales aren't loaded again.
    if (changedCodes && [...changedCodes].every(isListed)) void loadList("server");
    else void load();
  });

  useEffect(() => {
    const stops = [
      onWsMessage((message) => {
        const code = readNewOrderNumber(message);
        if (code === null) return;
        setLiveCount((count) => count + 1);
        setNews({ code });
      }),
      onOrdersChanged(handleChangedOrders),
      onRejectionFailed((serverId) => {
        const isOther = ([, { order }]: [string, LocalDecision]) => order.serverId !== serverId;
        setDecisions((before) => Object.fromEntries(Object.entries(before).filter(isOther)));
        void load();
      }),
    ];
    startRealtime();
    void load();
    setOrdersUnseen(false);
    return () => {
      setOrdersUnseen(false);
      for (const stop of stops) stop();
    };
  }, [load]);

  useEffect(() => (hasFailed ? onBackendReturn(load) : undefined), [hasFailed, load]);

  const storeDecision = (order: OnlineOrderRow, change: Omit<LocalDecision, "order">) =>
    setDecisions((before) => ({
      ...before,
      [order.id]: { ...before[order.id], order, ...change },
    }));

  const decide: DecideOrder = async (order, status, rejectReason) => {
    const { id, serverId } = order;
    storeDecision(order, { status, ...(rejectReason && { rejectReason }) });
    setNews((latest) => (latest && "refusedId" in latest ? null : latest));
    const { isTakenBack, message } = await sendOrderDecision(order, status, rejectReason);
    // The decision was refused. An order from the list of sales gets its former status back here,
    // because that list shows every order as new. The other list has the right status.
    if (isTakenBack)
      storeDecision(order, { status: serverId === undefined ? order.status : undefined });
    if (isTakenBack || message) setNews({ refusedId: id, message });
    // Loads the orders again even after a refusal, because another till may have changed them.
    void load();
  };

  const withDecision = (row: OnlineOrderRow): OnlineOrderRow => {
    const { status = row.status, rejectReason } = decisions[row.id] ?? {};
    return {
      ...row,
      status: laterStatus(row.status, status),
      ...(rejectReason && { rejectReason }),
    };
  };
  const pulled = [...lists.server, ...lists.sales];
  // The backend doesn't list cancelled orders. Those that were rejected here are added, so that the
  // cashier still finds them.
  const rejected = Object.values(decisions)
    .filter(({ order, status }) => status === "Batal" && !pulled.some(({ id }) => id === order.id))
    .map(({ order }) => order);
  const rows = [...pulled, ...rejected].map(withDecision);

  const listedOrder = rows.find(({ id }) => id === opened?.id);
  // The sheet keeps showing an order that the cashier has completed or rejected, even if no list
  // contains it any more.
  const open = listedOrder ?? (opened && withDecision(opened));
  const hasEnded = !listedOrder && open?.serverId !== undefined && isOpenOrder(open);
  const endedCode = hasEnded ? open.code : null;
  useEffect(() => {
    if (endedCode === null) return;
    setOpened(null);
    setNews({ endedCode });
  }, [endedCode]);

  return {
    /** null while the first orders are loading. */
    orders: rows.length > 0 || isLoaded ? rows : null,
    /** The order on the open sheet; null if no sheet is open. */
    open: hasEnded ? null : open,
    show: (order: OnlineOrderRow | null) => {
      setOpened(order);
      // Loads the orders again, because another till may have decided about this one.
      if (order) void load();
    },
    decide,
    hasFailed,
    liveCount,
    load,
    news,
  };
}
