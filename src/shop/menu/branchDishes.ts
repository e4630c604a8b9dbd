import { getApiMode } from "../../backend/api/apiMode";
import { initDb, query } from "../../base/db/database";
import { getTerminal } from "../../session/binding";

/**
 * The dishes of this branch: `menu` is the dish, and `here` what the branch has set for it.
 * Rejects when the database can't be read.
 */
export async function queryBranchDishes<Row>(
  columns: string,
  condition: string,
  order: string,
): Promise<Row[]> {
  await initDb();
  return query<Row>(
    `SELECT ${columns} FROM ms_menu AS menu
     LEFT JOIN ms_branchmenu AS here ON here.menuId = menu.id AND here.branchId = ?1
     WHERE ${condition}
       AND (?2 OR here.menuId IS NOT NULL OR menu.id NOT IN (SELECT menuId FROM ms_branchmenu))
     ORDER BY ${order}`,
    // With a backend, the dishes of a branch where the device has been before are still there.
    [getTerminal().branchId, getApiMode() === "real" ? 0 : 1],
  );
}

/** The names of the merchant's groups. Without them dishes are filed by the ids of their groups. */
export async function loadGroups(): Promise<Map<string, string>> {
  type Group = { id: string; categoryName: string | null };
  const groups = await query<Group>("SELECT id, categoryName FROM ms_category").catch(() => []);
  return new Map(groups.map(({ id, categoryName }) => [id, categoryName ?? id]));
}
