import { isDone, unwrap } from "../../backend/api/answers";
import { apiFetchInTime } from "../../backend/api/apiFetch";
import { ApiPath } from "../../backend/api/apiPath";
import { mapRows } from "../../backend/api/merchantLane";
import { isOnlineMode } from "../../backend/api/wire";
import { readRecord } from "../../base/reading";
import { pullActiveOrders } from "../orders/merchantReads";
import { mapKrActiveToRow, mapSaleToRow, type OnlineOrderRow } from "./onlineOrder";

/** The two lists in which the backend has online orders. null: it couldn't be asked, or didn't say. */

type Pull = () => Promise<OnlineOrderRow[] | null>;

export const pullServerOrders: Pull = async () => {
  const result = await pullActiveOrders();
  if (!result.ok) return null;
  return result.data.map(mapKrActiveToRow).filter((row) => row !== null);
};

export const pullOnlineSales: Pull = async () => {
  const { ok, data, fromDummy } = await apiFetchInTime(ApiPath.pullSales, { method: "GET" });
  // During an outage the built-in examples would be orders of guests who don't exist.
  if (!isDone(ok, data) || (fromDummy && isOnlineMode())) return null;
  return mapRows(readRecord(unwrap(data).data).items, mapSaleToRow);
};
