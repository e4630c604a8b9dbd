/**
 * The categories in which the cashier finds dishes. The merchant's own groups are assigned to them.
 */

export type MenuCategory = { name: string; subs: readonly string[] };

/** The category of favourites, which is listed first. */
export const FAVOURITES = "Favorit";
const FOOD = "Makanan";

export const DEFAULT_CATEGORIES: readonly MenuCategory[] = [
  { name: FAVOURITES, subs: [] },
  { name: "Minuman", subs: ["Dingin", "Panas", "Coffee", "Shake"] },
  { name: FOOD, subs: ["Makanan Cepat", "Makanan Ringan"] },
  { name: "Dessert", subs: ["Cake", "Puding"] },
  { name: "Pasta", subs: ["Spaghetti", "Macaroni"] },
  { name: "Cake", subs: ["Slice", "Whole"] },
];

/** The cashier's categories for group names and ids that older backends use. */
export const CATEGORY_ALIASES: ReadonlyMap<string, string> = new Map([
  ["C01", "Makanan"],
  ["C02", "Makanan"],
  ["C03", "Minuman"],
  ["C04", "Makanan"],
  ["Makanan Utama", "Makanan"],
  ["Makanan Ringan", "Makanan"],
  ["Minuman", "Minuman"],
  ["Dessert", "Dessert"],
  ["Cake", "Cake"],
  ["Pasta", "Pasta"],
  ["Snack", "Snack"],
]);

/**
 * Returns the cashier's category for one of the merchant's groups. An unknown group counts as food.
 */
export function categoryOfGroup(group: string): string {
  const name = group.trim();
  const builtIn = DEFAULT_CATEGORIES.find((category) => category.name === name);
  return CATEGORY_ALIASES.get(name) ?? builtIn?.name ?? FOOD;
}
