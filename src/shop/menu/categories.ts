/** The groups under which the cashier finds dishes, whatever the merchant calls his. */

export type MenuCategory = { name: string; subs: readonly string[] };

/** The group of the dishes that are sold most. */
export const FAVOURITES = "Favorit";
const USUAL = "Makanan";

export const DEFAULT_CATEGORIES: readonly MenuCategory[] = [
  { name: FAVOURITES, subs: [] },
  { name: "Minuman", subs: ["Dingin", "Panas", "Coffee", "Shake"] },
  { name: USUAL, subs: ["Makanan Cepat", "Makanan Ringan"] },
  { name: "Dessert", subs: ["Cake", "Puding"] },
  { name: "Pasta", subs: ["Spaghetti", "Macaroni"] },
  { name: "Cake", subs: ["Slice", "Whole"] },
];

/** Names and ids of older backends. */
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

/** Where a dish of the merchant's group is filed; what isn't known is food. */
export function fileUnder(group: string): string {
  const name = group.trim();
  const known = DEFAULT_CATEGORIES.find((category) => category.name === name);
  return CATEGORY_ALIASES.get(name) ?? known?.name ?? USUAL;
}
