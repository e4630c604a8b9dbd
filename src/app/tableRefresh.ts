import { isNetworkUp } from "../backend/realtime/online";
import { callRepeatedly } from "../base/callRepeatedly";
import type { Unsubscribe } from "../base/listeners";
import { getSession } from "../session/session";
import { hasOrdersAtTables } from "../shop/orders/tableUse";
import { refreshTables } from "../sync/pull/refreshTables";

/**
 * The pause between two refreshes of the tables. It is short, because another till may have freed a
 * table at which guests of this till still sit.
 */
const REFRESH_MS = 45_000;

/**
 * Refreshes the tables regularly while this device has unpaid orders at tables. If another till has
 * freed one of these tables, this marks it as occupied again. An idle till wouldn't notice
 * otherwise, because there are no live messages about tables. Returns a function that ends this.
 */
export function startTableRefresh(): Unsubscribe {
  return callRepeatedly(REFRESH_MS, async () => {
    if (getSession()?.offline || !(await hasOrdersAtTables())) return;
    if (await isNetworkUp()) await refreshTables();
  });
}
