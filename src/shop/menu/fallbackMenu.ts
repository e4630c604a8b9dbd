import type { CatalogueItem } from "./loadCatalogue";

const DISHES: readonly (readonly [string, number, string, string, fav?: true])[] = [
  ["Nasi Goreng Spesial", 45_000, "Makanan", "Makanan Cepat", true],
  ["Mie Goreng", 15_000, "Makanan", "Makanan Cepat"],
  ["Nasi Putih", 5_000, "Makanan", "Makanan Cepat"],
  ["Kentang Goreng", 15_000, "Makanan", "Makanan Ringan"],
  ["Kerupuk", 1_000, "Makanan", "Makanan Ringan"],
  ["Pisang Goreng", 20_000, "Makanan", "Makanan Ringan", true],
  ["Es Kopi Susu", 22_000, "Minuman", "Coffee, Dingin", true],
  ["Es Kopi Hitam", 18_000, "Minuman", "Coffee, Dingin"],
  ["Teh Hangat", 8_000, "Minuman", "Panas"],
  ["Ayam Geprek", 28_000, "Makanan", "Makanan Cepat"],
  ["Es Kopi Pandan", 12_900, "Minuman", "Coffee, Dingin", true],
  ["Milkshake Cokelat", 25_000, "Minuman", "Shake, Dingin"],
  ["Kue Keju", 32_000, "Cake", "Slice"],
  ["Spaghetti Bolognese", 35_000, "Pasta", "Spaghetti"],
  ["Puding Karamel", 12_000, "Dessert", "Puding"],
];

/** The menu on the cashier screen if the device's own menu can't be read. */
export const FALLBACK_MENU: readonly CatalogueItem[] = DISHES.map(
  ([name, price, category, tags, fav], index) => ({
    id: `p${index + 1}`,
    name,
    price,
    category,
    tags: tags.split(", "),
    soldOut: false,
    ...(fav && { fav }),
  }),
);
