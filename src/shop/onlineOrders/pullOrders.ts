/**
 * The two lists in which the backend has online orders. null: it couldn't be asked, or didn't say. A device
 * that works without one has none.
 */

import { getApiMode } from "../../backend/api/apiMode";
import { ApiPath } from "../../backend/api/apiPath";
import { getClockLead } from "../../backend/api/backendClock";
import { mapRows } from "../../backend/api/merchantLane";
import { pullActiveOrders } from "../../backend/api/merchantReads";
import { pullBeginning, pullList } from "../../backend/api/pullList";
import { askMerchantOrExamples } from "../../backend/api/verdict";
import { DAY_MS } from "../../base/time/days";
import { getSessionToken } from "../../session/session";
import { findSoldOrders } from "../sales/serverOrderId";
import { mapKrActiveToRow, mapSaleToRow, type OnlineOrderRow } from "./onlineOrder";

/** `onPart` gets what did come of a list whose rest couldn't be had: that list counts as none. */
type Pull = (onPart?: (orders: OnlineOrderRow[]) => void) => Promise<OnlineOrderRow[] | null>;

export const pullServerOrders: Pull = async () => {
  if (getApiMode() !== "real") return [];
  const result = await pullActiveOrders();
  if (!result.ok) return null;
  // The merchant lists what was sold here too, maybe under numbers of his own: rejected, it would be cancelled.
  const sold = await findSoldOrders(result.data.map(({ id }) => id));
  return result.data
    .filter(({ id }) => !sold.has(id))
    .map(mapKrActiveToRow)
    .filter((row) => row !== null);
};

const SALES = {
  path: ApiPath.pullSales,
  keys: ["salesNum", "salesDate"],
  ask: askMerchantOrExamples,
};

/** No guest waits longer for an answer. */
const RECENT_MS = 2 * DAY_MS;

/** Of a busy branch. A merchant who doesn't look at the time would hand out all again, with each look at the orders. */
const MOST_RECENT = 2000;

/**
 * The merchant lists all that the branch has ever sold. What is new may stand anywhere in it, so where its beginning
 * isn't all, whatever has changed lately is asked for as well.
 */
export const pullOnlineSales: Pull = async (onPart) => {
  if (getApiMode() === "local") return [];
  const beginning = await pullBeginning(SALES);
  if (!beginning) return null;
  if (beginning.isWhole) return mapRows(beginning.rows, mapSaleToRow);
  const since = new Date(Date.now() - (getClockLead() ?? 0) - RECENT_MS).toISOString();
  const recent = await pullList({ ...SALES, params: { since }, mostRows: MOST_RECENT });
  // Each as it was told last. His numbers may begin anew each day.
  const sales = new Map(
    [...beginning.rows, ...(recent?.rows ?? [])].map((sale) => [
      `${sale.salesNum} ${sale.salesDate}`,
      sale,
    ]),
  );
  const orders = mapRows([...sales.values()], mapSaleToRow);
  if (recent && !recent.hasFailed) return orders;
  onPart?.(orders);
  return null;
};

/** The orders that nobody has accepted yet. `isWhole`: none of the lists has failed. */
export async function pullNewOrders(): Promise<{ orders: OnlineOrderRow[]; isWhole: boolean }> {
  // Without a token, as after an offline sign-in, the first question ends the session: not this one.
  if (getApiMode() !== "real" || !getSessionToken()) return { orders: [], isWhole: false };
  const lists = await Promise.all([pullServerOrders(), pullOnlineSales()]);
  const orders = lists.flatMap((rows) => rows ?? []).filter(({ status }) => status === "Baru");
  return { orders, isWhole: !lists.includes(null) };
}

/** The same; null while that isn't known. */
export async function findNewOrders(): Promise<OnlineOrderRow[] | null> {
  const { orders, isWhole } = await pullNewOrders();
  return isWhole ? orders : null;
}
