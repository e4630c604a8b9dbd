import { useCallback, useEffect, useRef, useState } from "react";
import { runInOrder } from "../../base/runInOrder";
import { loadMerchantRounding, type Rounding } from "../../shop/posConfig/merchantRounding";
import {
  cacheStockItems,
  loadStockItems,
  persistItemStock,
  type StockItem,
} from "../../shop/stock/stockItems";
import {
  changeStockOptions,
  loadStockOptions,
  type StockOptions,
} from "../../shop/stock/stockOptions";
import { onPulled } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

export type StockScreenData = {
  items: readonly StockItem[];
  options: StockOptions;
  rounding: Rounding | null;
};

async function loadStock(): Promise<StockScreenData> {
  const [items, options, rounding] = await Promise.all([
    loadStockItems(),
    loadStockOptions(),
    loadMerchantRounding(),
  ]);
  return { items, options, rounding };
}

/**
 * Returns the branch's stock and functions to change it. A change is shown immediately and stored
 * afterwards.
 */
export function useStock() {
  const changes = useRef(0);
  const pendingStores = useRef<Promise<unknown>>(Promise.resolve());
  /**
   * Reads the stock. If the user changes something meanwhile, it reads again: the first result
   * wouldn't have that change.
   */
  const load = useCallback(async () => {
    for (;;) {
      const before = changes.current;
      await pendingStores.current;
      const loadedStock = await loadStock();
      if (before === changes.current) return loadedStock;
    }
  }, []);
  const { data, readAgain } = useFreshData(load);
  const [stock, setStock] = useState<StockScreenData | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const latest = useRef<StockScreenData | null>(null);
  /**
   * Dishes with changes that aren't stored yet, by id. The value is by how many pieces the stock
   * changed; undefined if only a switch changed.
   */
  const unstoredChanges = useRef(new Map<string, number | undefined>());
  useEffect(() => onPulled(readAgain), [readAgain]);

  const show = useCallback((change: Partial<StockScreenData>) => {
    if (!latest.current) return;
    latest.current = { ...latest.current, ...change };
    setStock(latest.current);
    if (change.items) void cacheStockItems(change.items);
  }, []);
  useEffect(() => {
    if (!data) return;
    latest.current = data;
    show(data);
  }, [data, show]);

  const showItem = useCallback(
    (id: string, changeOf: (item: StockItem) => Partial<StockItem>) =>
      show({
        items: latest.current?.items.map((item) =>
          item.id === id ? { ...item, ...changeOf(item) } : item,
        ),
      }),
    [show],
  );

  const store = useCallback(
    (id: string) =>
      runInOrder(`stock.${id}`, async () => {
        const item = latest.current?.items.find((each) => each.id === id);
        // Nothing is left to store: an earlier call has stored several changes together.
        if (!item || !latest.current || !unstoredChanges.current.has(id)) return;
        const step = unstoredChanges.current.get(id);
        unstoredChanges.current.delete(id);
        const remaining = await persistItemStock(item, latest.current.options, step);
        setHasFailed(false);
        if (!unstoredChanges.current.has(id)) showItem(id, () => ({ stock: remaining }));
      }).catch(() => {
        setHasFailed(true);
        readAgain();
      }),
    [showItem, readAgain],
  );

  const change = useCallback(
    (id: string, pieces: number | undefined) => {
      unstoredChanges.current.set(id, pieces);
      changes.current += 1;
      pendingStores.current = Promise.all([pendingStores.current, store(id)]);
    },
    [store],
  );
  const step = useCallback(
    (id: string, by: 1 | -1) => {
      showItem(id, (item) => ({ stock: Math.max(0, (item.stock ?? 0) + by) }));
      change(id, (unstoredChanges.current.get(id) ?? 0) + by);
    },
    [showItem, change],
  );
  const flip = useCallback(
    (id: string, name: "online" | "track") => {
      showItem(id, (item) => ({ [name]: !item[name] }));
      change(id, unstoredChanges.current.get(id));
    },
    [showItem, change],
  );
  const changeOptions = (change: Partial<StockOptions>) => {
    if (!latest.current) return;
    show({ options: { ...latest.current.options, ...change } });
    void changeStockOptions(change);
  };
  const whenStored = () => pendingStores.current;
  return { stock, hasFailed, step, flip, changeOptions, whenStored };
}
