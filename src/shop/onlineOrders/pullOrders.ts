import { getApiMode } from "../../backend/api/apiMode";
import { ApiPath } from "../../backend/api/apiPath";
import { mapRows } from "../../backend/api/merchantLane";
import { pullActiveOrders } from "../../backend/api/merchantReads";
import { askMerchantOrExamples } from "../../backend/api/verdict";
import { readRecord } from "../../base/reading";
import { getSessionToken } from "../../session/session";
import { findSoldOrders } from "../sales/serverOrderId";
import { mapKrActiveToRow, mapSaleToRow, type OnlineOrderRow } from "./onlineOrder";

/**
 * The two lists in which the backend has online orders. null: it couldn't be asked, or didn't say. A device
 * that works without one has none.
 */

type Pull = () => Promise<OnlineOrderRow[] | null>;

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

export const pullOnlineSales: Pull = async () => {
  if (getApiMode() === "local") return [];
  const answer = await askMerchantOrExamples(ApiPath.pullSales, { method: "GET" });
  return answer.is === "taken" ? mapRows(readRecord(answer.data).items, mapSaleToRow) : null;
};

/** The orders that nobody has accepted yet; null while that isn't known. */
export async function findNewOrders(): Promise<OnlineOrderRow[] | null> {
  // Without a token, as after an offline sign-in, the first question ends the session: not this one.
  if (getApiMode() !== "real" || !getSessionToken()) return null;
  const lists = await Promise.all([pullServerOrders(), pullOnlineSales()]);
  if (lists.includes(null)) return null;
  return lists.flatMap((rows) => rows ?? []).filter(({ status }) => status === "Baru");
}

export const countNewOrders = async () => (await findNewOrders())?.length ?? null;
