/**
 * Reads from the menu what the kitchen needs: the price of each dish, and the station that makes
 * it.
 */

import { initDb, query } from "../../base/db/database";
import { readCount, readText } from "../../base/reading";
import type { KitchenItem, KitchenTicket } from "./ticket";

/**
 * Where a ticket is printed: in the kitchen ("Dapur"), or at the counter that checks orders and
 * hands them out ("Checker").
 */
export type TicketStation = "Dapur" | "Checker";

export type KitchenMenu = {
  /** The price of each dish, by its name. */
  prices: ReadonlyMap<string, number>;
  /** The station's id for each dish, by the dish's name in lower case. */
  stationOfDish: ReadonlyMap<string, string>;
  /** The name of each station, by its id. Each id is listed as it is stored and in lower case. */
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

/**
 * Returns the station at which a ticket is printed: that of the first dish whose station counts as
 * "Dapur" or "Checker". If there is no such dish, an online order belongs to "Checker", and any
 * other order to "Dapur".
 */
export function stationOf(
  { items, mode, table }: Pick<KitchenTicket, "items" | "mode" | "table">,
  { stationNames, stationOfDish }: KitchenMenu,
): TicketStation {
  for (const { name, station: chosen } of items) {
    const id = stationOfDish.get(name.trim().toLowerCase()) ?? chosen;
    if (!id) continue;
    const stationName = stationNames.get(id) ?? stationNames.get(id.toLowerCase()) ?? "";
    const station = normStationName(stationName) ?? normStationName(id);
    if (station) return station;
  }
  return mode === "QEL Order" || table === "Online" ? "Checker" : "Dapur";
}

/**
 * Translates the name of a station into "Dapur" or "Checker". Returns null if the name fits
 * neither. A bar counts as "Dapur", even if it is called "Check Bar".
 */
export function normStationName(name: string): TicketStation | null {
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
