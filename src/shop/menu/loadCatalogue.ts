import { readCount } from "../../base/reading";
import { loadMenuGroups, queryBranchDishes } from "./branchDishes";
import { categoryOfGroup, FAVOURITES } from "./categories";

/** A dish as the cashier screen lists it. */
export type CatalogueItem = {
  id: string;
  name: string;
  price: number;
  /** The cashier's category for the dish, not the merchant's group. */
  category: string;
  /** Smaller groups within the category. Only the built-in menu has them. */
  tags: readonly string[];
  soldOut: boolean;
  fav?: boolean;
};

type MenuRow = {
  id: string;
  menuName: string | null;
  categoryId: string | null;
  price: number | null;
  soldOut: number | null;
};

/**
 * Loads the dishes of this branch for the cashier screen, including sold-out ones. Rejects if the
 * database fails.
 */
export async function loadCatalogue(): Promise<CatalogueItem[]> {
  const rows = await queryBranchDishes<MenuRow>(
    "menu.id, menuName, categoryId, price, flagSoldOut AS soldOut",
    "menu.flagActive = 1",
    "menu.rowid",
  );
  const groups = await loadMenuGroups();
  return rows.map(({ id, menuName, categoryId, price, soldOut }) => {
    const category = categoryOfGroup(groups.get(categoryId ?? "") ?? categoryId ?? "");
    return {
      id,
      name: menuName || id,
      price: readCount(price),
      category,
      tags: [],
      soldOut: soldOut === 1,
      ...(category === FAVOURITES && { fav: true }),
    };
  });
}

/** The ids of the dishes that are sold out in this branch. Rejects if the database fails. */
export async function loadSoldOut(): Promise<ReadonlySet<string>> {
  const rows = await queryBranchDishes<{ id: string }>("menu.id", "flagSoldOut = 1", "menu.rowid");
  return new Set(rows.map(({ id }) => id));
}
