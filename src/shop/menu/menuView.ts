import { activeLines, type CartLines } from "../orders/lines";
import { DEFAULT_CATEGORIES, FAVOURITES, type MenuCategory } from "./categories";
import type { CatalogueItem } from "./loadCatalogue";

/**
 * The menu with all that the cashier's search needs. It is prepared once, when the menu is loaded.
 */
export type MenuView = {
  items: readonly CatalogueItem[];
  categories: readonly MenuCategory[];
  /** The number of dishes in each category. */
  counts: ReadonlyMap<string, number>;
  byId: ReadonlyMap<string, CatalogueItem>;
  /** The dishes' names in lower case, for the search. */
  searchNames: ReadonlyMap<CatalogueItem, string>;
};

/**
 * Prepares a menu for the cashier screen. The built-in menu and an empty one get the built-in
 * categories with their smaller groups.
 */
export function toMenuView(items: readonly CatalogueItem[], isBuiltIn = false): MenuView {
  const counts = new Map<string, number>();
  for (const item of items) {
    for (const name of categoriesOf(item)) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  const names = [...counts.keys()].filter((name) => name !== FAVOURITES);
  if (counts.has(FAVOURITES)) names.unshift(FAVOURITES);
  const hasDefaultCategories = isBuiltIn || names.length === 0;
  return {
    items,
    categories: hasDefaultCategories
      ? DEFAULT_CATEGORIES
      : names.map((name) => ({ name, subs: [] })),
    counts,
    byId: new Map(items.map((item) => [item.id, item])),
    searchNames: new Map(items.map((item) => [item, item.name.toLowerCase()])),
  };
}

/**
 * The categories in which a dish is listed. A favourite of the built-in menu is also listed in its
 * own category.
 */
function categoriesOf({ category, fav }: CatalogueItem): string[] {
  return fav && category !== FAVOURITES ? [FAVOURITES, category] : [category];
}

export type MenuFilter = { category: string; sub: string; search: string };

export function findDishes(menu: MenuView, filter: MenuFilter): readonly CatalogueItem[] {
  return menu.items.filter((item) => isFound(menu, filter, item));
}

function isFound(menu: MenuView, { category, sub, search }: MenuFilter, item: CatalogueItem) {
  return (
    categoriesOf(item).includes(category) &&
    (sub === "" || item.tags.includes(sub)) &&
    menu.searchNames.get(item)?.includes(search.trim().toLowerCase()) === true
  );
}

/**
 * Counts the pieces in the cart that are among the dishes found, and adds up their prices on the
 * menu.
 */
export function sumFilteredCart(menu: MenuView, filter: MenuFilter, lines: CartLines) {
  let count = 0;
  let amount = 0;
  for (const { id, qty } of activeLines(lines)) {
    const item = menu.byId.get(id);
    if (!item || !isFound(menu, filter, item)) continue;
    count += qty;
    amount += qty * item.price;
  }
  return { count, amount };
}

/** Counts the pieces in the cart by category. Dishes that aren't on the menu are left out. */
export function countCartByCategory(
  { byId }: MenuView,
  lines: CartLines,
): ReadonlyMap<string, number> {
  const pieces = new Map<string, number>();
  for (const { id, qty } of activeLines(lines)) {
    const category = byId.get(id)?.category;
    if (category) pieces.set(category, (pieces.get(category) ?? 0) + qty);
  }
  return pieces;
}
