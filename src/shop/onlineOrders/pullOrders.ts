/** Fetches the online orders from the backend's two lists: active orders and sales. */

import { getApiMode } from "../../backend/api/apiMode";
import { ApiPath } from "../../backend/api/apiPath";
import { getBackendTime } from "../../backend/api/backendClock";
import { requestFromBackendOrExamples } from "../../backend/api/classifyAnswer";
import { pullActiveOrders } from "../../backend/api/merchantReads";
import { mapRows } from "../../backend/api/merchantRequest";
import { pullFirstRows, pullList } from "../../backend/api/pullList";
import { DAY_MS } from "../../base/time/days";
import { getSessionToken } from "../../session/session";
import { findOrderIdsSoldHere } from "../sales/serverOrderId";
import { mapKrActiveToRow, type OnlineOrderRow, readOnlineSale } from "./onlineOrder";

/**
 * Fetches one of the backend's lists of online orders. Returns null if the list can't be fetched.
 * Without a backend, the result is empty or has built-in examples. `onPart`: called with the orders
 * of a list that could only be fetched in part. The result is then null. Rejects if the database
 * fails.
 */
type PullOrders = (onPart?: (orders: OnlineOrderRow[]) => void) => Promise<OnlineOrderRow[] | null>;

export const pullActiveOnlineOrders: PullOrders = async () => {
  if (getApiMode() !== "real") return [];
  const result = await pullActiveOrders();
  if (!result.ok) return null;
  // The backend's list also has sales of this till, maybe under other numbers. They are left out:
  // if a cashier rejected such an order, the sale would be cancelled.
  const sold = await findOrderIdsSoldHere(result.data.map(({ id }) => id));
  return result.data
    .filter(({ id }) => !sold.has(id))
    .map(mapKrActiveToRow)
    .filter((row) => row !== null);
};

const SALES_REQUEST = {
  path: ApiPath.pullSales,
  keys: ["salesNum", "salesDate"],
  ask: requestFromBackendOrExamples,
};

/**
 * If the list of sales is long, only its beginning and the sales that have changed within this time
 * are fetched. No guest waits longer for an order.
 */
const RECENT_MS = 2 * DAY_MS;

/**
 * The most sales that are fetched, enough for a busy branch. Without this limit, a backend that
 * ignores `since` would send all its sales each time.
 */
const MAX_RECENT_SALES = 2000;

/**
 * Fetches the online orders from the backend's list of sales. That list has all sales that the
 * branch has ever made, and new ones may be anywhere in it. So if the list is longer than its first
 * part, the sales that have changed lately are fetched, too.
 */
export const pullOnlineSales: PullOrders = async (onPart) => {
  if (getApiMode() === "local") return [];
  const beginning = await pullFirstRows(SALES_REQUEST);
  if (!beginning) return null;
  if (beginning.isWhole) return mapRows(beginning.rows, readOnlineSale);
  const since = new Date(getBackendTime() - RECENT_MS).toISOString();
  const recent = await pullList({
    ...SALES_REQUEST,
    params: { since },
    mostRows: MAX_RECENT_SALES,
  });
  // Keeps the latest version of each sale. The backend's numbers may start again each day, so the
  // key includes the date.
  const sales = new Map(
    [...beginning.rows, ...(recent?.rows ?? [])].map((sale) => [
      `${sale.salesNum} ${sale.salesDate}`,
      sale,
    ]),
  );
  const orders = mapRows([...sales.values()], readOnlineSale);
  if (recent && !recent.hasFailed) return orders;
  onPart?.(orders);
  return null;
};

/**
 * Fetches the orders that haven't been accepted yet. Those from the list of sales always count as
 * new. `isWhole`: both lists were fetched completely. False without a backend, and after an offline
 * sign-in.
 */
export async function pullNewOrders(): Promise<{ orders: OnlineOrderRow[]; isWhole: boolean }> {
  // Without a token, as after an offline sign-in, the request would end the session.
  if (getApiMode() !== "real" || !getSessionToken()) return { orders: [], isWhole: false };
  const lists = await Promise.all([pullActiveOnlineOrders(), pullOnlineSales()]);
  const orders = lists.flatMap((rows) => rows ?? []).filter(({ status }) => status === "Baru");
  return { orders, isWhole: !lists.includes(null) };
}

/**
 * Fetches the orders that haven't been accepted yet. Returns null unless both lists were fetched
 * completely.
 */
export async function pullAllNewOrders(): Promise<OnlineOrderRow[] | null> {
  const { orders, isWhole } = await pullNewOrders();
  return isWhole ? orders : null;
}
