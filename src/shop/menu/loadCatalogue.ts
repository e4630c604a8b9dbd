import { readCount } from "../../base/reading";
import { loadGroups, queryBranchDishes } from "./branchDishes";
import { FAVOURITES, fileUnder } from "./categories";

/** A dish as the cashier finds it. */
export type CatalogueItem = {
  id: string;
  name: string;
  price: number;
  /** One of the cashier's own groups. */
  category: string;
  /** Finer groups, which only the built-in menu has. */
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

/** The dishes that this branch sells. Rejects when the database can't be read. */
export async function loadCatalogue(): Promise<CatalogueItem[]> {
  const rows = await queryBranchDishes<MenuRow>(
    "menu.id, menuName, categoryId, price, flagSoldOut AS soldOut",
    "menu.flagActive = 1",
    "menu.rowid",
  );
  const groups = await loadGroups();
  return rows.map(({ id, menuName, categoryId, price, soldOut }) => {
    const category = fileUnder(groups.get(categoryId ?? "") ?? categoryId ?? "");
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

/** The ids of the dishes that are sold out in this branch. Rejects when the database can't be read. */
export async function loadSoldOut(): Promise<ReadonlySet<string>> {
  const rows = await queryBranchDishes<{ id: string }>("menu.id", "flagSoldOut = 1", "menu.rowid");
  return new Set(rows.map(({ id }) => id));
}
