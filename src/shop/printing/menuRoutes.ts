/** Stores which kind of printer was chosen for the dishes of each menu group. */

import { initDb, query } from "../../base/db/database";
import { parseJson, readList, readRecord, readText } from "../../base/reading";
import { readItemForChange, setJSON } from "../../base/store";

export const PRINTER_KINDS = ["kasir", "dapur", "checker", "label", "none"] as const;
export type PrinterKind = (typeof PRINTER_KINDS)[number];

export type MenuPrintRoute = {
  id: string;
  /** The name of a menu category. */
  group: string;
  /** The number of dishes in this group. */
  items: number;
  station: PrinterKind;
  /** Whether a sticker should be printed for each dish. It is only stored: this app prints none. */
  printLabel: boolean;
};

/**
 * Settings for kitchen tickets. They are stored with the routes, but this app's tickets don't use
 * them.
 */
export type MenuPrintOpts = { topMargin: string; showPaymentInfo: boolean; showSalesTime: boolean };

export type MenuPrintSettings = { routes: readonly MenuPrintRoute[]; opts: MenuPrintOpts };

const ROUTES_KEY = "tamboru.menuPrint.routes";
const OPTS_KEY = "tamboru.menuPrint.opts";

/** The settings that are used until the merchant has chosen others. */
export const DEFAULT_MENU_PRINT: MenuPrintSettings = {
  routes: [
    { id: "r1", group: "Makanan Utama", items: 24, station: "dapur", printLabel: false },
    { id: "r2", group: "Makanan Ringan", items: 12, station: "dapur", printLabel: false },
    { id: "r3", group: "Minuman", items: 18, station: "checker", printLabel: false },
    { id: "r4", group: "Dessert", items: 8, station: "checker", printLabel: false },
    { id: "r5", group: "Paket / Bundle", items: 6, station: "dapur", printLabel: true },
  ],
  opts: { topMargin: "2", showPaymentInfo: false, showSalesTime: true },
};

/**
 * Loads the stored routes and ticket settings, or the default ones if none are stored. Returns null
 * if the store can't be read. The caller must not save anything then: it would replace the stored
 * settings with the default ones.
 */
export async function loadMenuPrint(): Promise<MenuPrintSettings | null> {
  try {
    const [routes, opts] = await Promise.all([
      readItemForChange(ROUTES_KEY),
      readItemForChange(OPTS_KEY),
    ]);
    const stored = readList(parseJson(routes ?? "")) as MenuPrintRoute[];
    return {
      routes: stored.length > 0 ? stored : DEFAULT_MENU_PRINT.routes,
      opts: { ...DEFAULT_MENU_PRINT.opts, ...readRecord(parseJson(opts ?? "")) },
    };
  } catch {
    return null;
  }
}

export async function saveMenuPrint({ routes, opts }: MenuPrintSettings): Promise<void> {
  await Promise.all([setJSON(ROUTES_KEY, routes), setJSON(OPTS_KEY, opts)]);
}

/**
 * Updates the number of dishes in each group. `counts`: the number by group name. A group that
 * isn't in `counts` keeps its number.
 */
export function withDishCounts(
  routes: readonly MenuPrintRoute[],
  counts: ReadonlyMap<string, number>,
): readonly MenuPrintRoute[] {
  return routes.map((route) => ({ ...route, items: counts.get(route.group) ?? route.items }));
}

/**
 * The number of dishes in each menu category, by its name. Categories without dishes are left out.
 * Empty if the menu can't be read.
 */
export async function countDishes(): Promise<ReadonlyMap<string, number>> {
  return loadDishCounts().catch(() => new Map());
}

async function loadDishCounts(): Promise<Map<string, number>> {
  await initDb();
  const categories = await query<Record<"id" | "categoryName", string | null>>(
    "SELECT id, categoryName FROM ms_category LIMIT 200",
  ).catch(() => []);
  const names = new Map(
    categories.map(({ id, categoryName }) => [
      readText(id).trim().toLowerCase(),
      readText(categoryName).trim(),
    ]),
  );
  const counts = new Map<string, number>();
  const rows = await query<{ categoryId: string | null; items: number }>(
    "SELECT categoryId, COUNT(*) AS items FROM ms_menu GROUP BY categoryId",
  );
  for (const { categoryId, items } of rows) {
    const id = readText(categoryId).trim();
    const group = names.get(id.toLowerCase()) || id;
    counts.set(group, (counts.get(group) ?? 0) + items);
  }
  return counts;
}
