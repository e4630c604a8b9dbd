import { getApiMode } from "../../backend/api/apiMode";
import { initDb, query } from "../../base/db/database";
import { readCount } from "../../base/reading";
import { getTerminal } from "../../session/server";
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
  await initDb();
  const rows = await query<MenuRow>(
    `SELECT menu.id, menuName, categoryId, price, flagSoldOut AS soldOut FROM ms_menu AS menu
     LEFT JOIN ms_branchmenu AS here ON here.menuId = menu.id AND here.branchId = ?1
     WHERE menu.flagActive = 1
       AND (?2 OR here.menuId IS NOT NULL OR menu.id NOT IN (SELECT menuId FROM ms_branchmenu))
     ORDER BY menu.rowid`,
    // With a backend, the dishes of a branch where the device has been before are still there.
    [getTerminal().branchId.trim(), getApiMode() === "real" ? 0 : 1],
  );
  const groups = await loadGroups();
  return rows.map(({ id, menuName, categoryId, price, soldOut }) => {
    const category = fileUnder(groups.get(categoryId ?? "") ?? categoryId ?? "");
    return {
      ...{ id, name: menuName || id, price: readCount(price), category, tags: [] },
      soldOut: soldOut === 1,
      ...(category === FAVOURITES && { fav: true }),
    };
  });
}

/** Without them dishes are filed by the ids of their groups. */
async function loadGroups(): Promise<Map<string, string>> {
  type Group = { id: string; categoryName: string | null };
  const groups = await query<Group>("SELECT id, categoryName FROM ms_category").catch(() => []);
  return new Map(groups.map(({ id, categoryName }) => [id, categoryName ?? id]));
}
