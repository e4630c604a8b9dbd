/** What the kitchen must know of the menu: what a dish costs, and where it is made. */

import { initDb, query } from "../../base/db/database";
import { readCount, readText } from "../../base/reading";
import type { KitchenItem, KitchenTicket } from "./ticket";

export type Station = "Dapur" | "Checker";

export type KitchenMenu = {
  /** By the name of the dish. */
  prices: ReadonlyMap<string, number>;
  /** The station's id, by the dish's name in small letters. */
  stationOfDish: ReadonlyMap<string, string>;
  /** By the station's id, as it stands and in small letters. */
  stationNames: ReadonlyMap<string, string>;
};

export const NO_MENU: KitchenMenu = {
  prices: new Map(),
  stationOfDish: new Map(),
  stationNames: new Map(),
};

type Row = Record<string, string | null>;

export async function loadKitchenMenu(): Promise<KitchenMenu> {
  await initDb();
  const dishes = await query<Row>(
    "SELECT menuName, price, stationId FROM ms_menu WHERE flagActive = 1",
  );
  const stations = await query<Row>("SELECT id, stationName FROM ms_station WHERE flagActive = 1");
  const textOf = (value: unknown) => readText(value).trim();
  return {
    prices: new Map(dishes.map(({ menuName, price }) => [readText(menuName), readCount(price)])),
    stationOfDish: new Map(
      dishes
        .filter(({ stationId }) => textOf(stationId))
        .map(({ menuName, stationId }) => [textOf(menuName).toLowerCase(), textOf(stationId)]),
    ),
    stationNames: new Map(
      stations
        .filter(({ stationName }) => textOf(stationName))
        .flatMap(({ id, stationName }): [string, string][] => [
          [readText(id), textOf(stationName)],
          [readText(id).toLowerCase(), textOf(stationName)],
        ]),
    ),
  };
}

/** Where the first dish is made that has a place of its own. */
export function stationOf(
  { items, mode, table }: Pick<KitchenTicket, "items" | "mode" | "table">,
  { stationNames, stationOfDish }: KitchenMenu,
): Station {
  for (const { name, station: chosen } of items) {
    const id = stationOfDish.get(name.trim().toLowerCase()) ?? chosen;
    if (!id) continue;
    const stationName = stationNames.get(id) ?? stationNames.get(id.toLowerCase()) ?? "";
    const station = normStationName(stationName) ?? normStationName(id);
    if (station) return station;
  }
  return mode === "QEL Order" || table === "Online" ? "Checker" : "Dapur";
}

/** null for what is neither. "Check Bar" is the kitchen's. */
export function normStationName(name: string): Station | null {
  const text = name.trim().toLowerCase();
  if (/dapur|kitchen|bar/.test(text)) return "Dapur";
  return /check|kasir/.test(text) ? "Checker" : null;
}

export function unitPriceOf({ name, price }: KitchenItem, { prices }: KitchenMenu): number {
  return readCount(price) || (prices.get(name) ?? 0);
}

export function ticketTotal({ items }: Pick<KitchenTicket, "items">, menu: KitchenMenu): number {
  return items.reduce((sum, item) => sum + unitPriceOf(item, menu) * item.qty, 0);
}
