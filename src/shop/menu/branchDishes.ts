import { getApiMode } from "../../backend/api/apiMode";
import { all, initDb, query } from "../../base/db/database";
import { getTerminal } from "../../session/binding";

/**
 * Queries the dishes of this branch. In the SQL texts, `menu` stands for the dish, and `here` for
 * the branch's settings for it, whose columns are NULL if there are none. Rejects if the database
 * fails.
 */
export async function queryBranchDishes<Row>(
  columns: string,
  condition: string,
  order: string,
): Promise<Row[]> {
  await initDb();
  return all<Row>(
    `SELECT ${columns} FROM ms_menu AS menu
     LEFT JOIN ms_branchmenu AS here ON here.menuId = menu.id AND here.branchId = ?1
     WHERE ${condition}
       AND (?2 OR here.menuId IS NOT NULL OR menu.id NOT IN (SELECT menuId FROM ms_branchmenu))
     ORDER BY ${order}`,
    // With a backend, the device may still have dishes of a branch to which it belonged before.
    // They are left out.
    [getTerminal().branchId, getApiMode() === "real" ? 0 : 1],
  );
}

/** The names of the merchant's menu groups, by their ids. Empty if they can't be read. */
export async function loadMenuGroups(): Promise<Map<string, string>> {
  type Group = { id: string; categoryName: string | null };
  const groups = await query<Group>("SELECT id, categoryName FROM ms_category").catch(() => []);
  return new Map(groups.map(({ id, categoryName }) => [id, categoryName ?? id]));
}
