/** Sends the requests for a stock count at a terminal. */

import { ApiPath, fillPath } from "../../backend/api/apiPath";
import { askTerminalApi, type TerminalApiResult } from "../../backend/api/terminalApi";
import { isRecord, readList, readRecord, readText, readWhole } from "../../base/reading";
import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";

export type StockCountHead = {
  /** The backend's id of the count; 0 if the answer has none. */
  id: number;
  note: string;
  startedAt: string;
};

export function fetchStockCountCurrent(
  terminalId: string,
): Promise<TerminalApiResult<StockCountHead | null>> {
  const path = fillPath(ApiPath.terminalStockCountCurrent, { id: terminalId });
  return askTerminalApi(
    path,
    { method: "GET", mayBeNull: true, patienceMs: IMMEDIATE_TIMEOUT_MS },
    (_, { data: head }) => (isRecord(head) ? readHead(head) : null),
  );
}

export function createStockCount(
  terminalId: string,
  note: string,
): Promise<TerminalApiResult<StockCountHead>> {
  const path = fillPath(ApiPath.terminalStockCountCreate, { id: terminalId });
  return askTerminalApi(path, { body: { note }, patienceMs: IMMEDIATE_TIMEOUT_MS }, (data) => ({
    ...readHead(data),
    note: "",
  }));
}

function readHead({ id, note, startedAt }: Record<string, unknown>): StockCountHead {
  return { id: readWhole(id), note: readText(note), startedAt: readText(startedAt) };
}

export type StockCountItem = {
  itemType: string;
  itemId: number;
  name: string;
  /** The quantity that the backend expected when the count began. */
  snapshotQty: number;
  /** null if the item hasn't been counted yet. */
  countedQty: number | null;
};

export function fetchStockCountItems(
  terminalId: string,
  countId: number | string,
): Promise<TerminalApiResult<StockCountItem[]>> {
  return askTerminalApi(
    itemsPath(terminalId, countId),
    { method: "GET", patienceMs: IMMEDIATE_TIMEOUT_MS },
    ({ items }) => readList(items).map(readItem),
  );
}

function readItem(entry: unknown): StockCountItem {
  const { itemType, itemId, name, snapshotQty, countedQty } = readRecord(entry);
  return {
    itemType: readText(itemType),
    itemId: readWhole(itemId),
    name: readText(name),
    snapshotQty: readWhole(snapshotQty),
    countedQty: (countedQty ?? null) === null ? null : readWhole(countedQty),
  };
}

export function submitStockCountItem(
  terminalId: string,
  countId: number | string,
  {
    itemType,
    itemId,
    countedQty,
  }: Pick<StockCountItem, "itemType" | "itemId"> & {
    countedQty: number;
  },
): Promise<TerminalApiResult<{ countedQty: number }>> {
  const body = { itemType, itemId, countedQty };
  return askTerminalApi(
    itemsPath(terminalId, countId),
    { method: "PUT", body, patienceMs: IMMEDIATE_TIMEOUT_MS },
    (data) => ({ countedQty: readWhole(data.countedQty) }),
  );
}

function itemsPath(terminalId: string, countId: number | string): string {
  return fillPath(ApiPath.terminalStockCountItems, { id: terminalId, countId: String(countId) });
}
