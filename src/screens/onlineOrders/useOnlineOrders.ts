import { useCallback, useEffect, useRef, useState } from "react";
import { startRealtime, subscribeWsStatus } from "../../backend/realtime/channels";
import { onWsMessage } from "../../backend/realtime/messages";
import { type Decision, decideOrder } from "../../shop/onlineOrders/decideOrder";
import type { OnlineOrderRow, OnlineOrderStatus } from "../../shop/onlineOrders/onlineOrder";
import { readOrderNews } from "../../shop/onlineOrders/orderNews";
import { pullOnlineSales, pullServerOrders } from "../../shop/onlineOrders/pullOrders";

/** A burst of news is worth one look. */
const GATHER_MS = 800;

const SOURCES = { server: pullServerOrders, sales: pullOnlineSales };
type Source = keyof typeof SOURCES;

type Lists = Readonly<Record<Source, readonly OnlineOrderRow[]>>;

/** What the cashier has made of an order. It outlives each new list, since one of them never learns it. */
type Decided = { status?: OnlineOrderStatus; rejectReason?: string };

/** What happened last: a new order, whose number may be empty, or a decision that was refused. */
export type OrderNews = { code: string } | { refusedId: string; message: string };

export type DecideOrder = (order: OnlineOrderRow, status: Decision, reason?: string) => void;

/** The orders for as long as their screen is open. */
export function useOnlineOrders() {
  const [lists, setLists] = useState<Lists>({ server: [], sales: [] });
  const [isLoaded, setIsLoaded] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const [decided, setDecided] = useState<Readonly<Record<string, Decided>>>({});
  const [news, setNews] = useState<OrderNews | null>(null);
  const [liveCount, setLiveCount] = useState(0);
  const asked = useRef(0);
  const shown = useRef<Record<Source, number>>({ server: 0, sales: 0 });

  const load = useCallback(async () => {
    asked.current += 1;
    const own = asked.current;
    const ask = async (source: Source) => {
      const rows = await SOURCES[source]().catch(() => null);
      // A later answer may have been faster.
      if (rows && own > shown.current[source]) {
        shown.current[source] = own;
        setLists((before) => ({ ...before, [source]: rows }));
      }
      return rows !== null;
    };
    const areHeard = await Promise.all([ask("server"), ask("sales")]);
    if (own !== asked.current) return;
    setHasFailed(areHeard.includes(false));
    setIsLoaded(true);
  }, []);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const loadSoon = () => {
      timer ??= setTimeout(() => {
        timer = undefined;
        void load();
      }, GATHER_MS);
    };
    const stops = [
      onWsMessage((message) => {
        const code = readOrderNews(message);
        if (code === null) return;
        setLiveCount((count) => count + 1);
        setNews({ code });
        loadSoon();
      }),
      subscribeWsStatus((isConnected) => isConnected && loadSoon()),
    ];
    startRealtime();
    void load();
    return () => {
      for (const stop of stops) stop();
      clearTimeout(timer);
    };
  }, [load]);

  const note = (id: string, change: Decided) =>
    setDecided((before) => ({ ...before, [id]: { ...before[id], ...change } }));

  const decide: DecideOrder = async (order, status, rejectReason) => {
    const { id, serverId } = order;
    note(id, { status, ...(rejectReason && { rejectReason }) });
    setNews((latest) => (latest && "refusedId" in latest ? null : latest));
    const { isTakenBack, message } = await decideOrder(order, status, rejectReason);
    // The list of sales calls every order new.
    if (isTakenBack) note(id, { status: serverId === undefined ? order.status : undefined });
    if (isTakenBack || message) setNews({ refusedId: id, message });
    // After a refusal too: the order may have changed elsewhere.
    void load();
  };

  const asDecided = (row: OnlineOrderRow): OnlineOrderRow => {
    const { status = row.status, rejectReason } = decided[row.id] ?? {};
    return { ...row, status, ...(rejectReason && { rejectReason }) };
  };
  const rows = [...lists.server, ...lists.sales].map(asDecided);
  return {
    /** null until there is something to show, or nothing for certain. */
    orders: rows.length > 0 || isLoaded ? rows : null,
    ...{ asDecided, decide, hasFailed, liveCount, load, news },
  };
}
