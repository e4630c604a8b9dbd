import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import { initDb, queryFirst, run, withTransaction } from "../../base/db/database";
import { readNumber } from "../../base/reading";
import { getBranchId } from "../../session/binding";
import { loadMenuGroups, queryBranchDishes } from "./branchDishes";
import { prefetchCatalogImage } from "./catalogueImages";
import { notifyMenuChanged } from "./menuChanges";

/**
 * A dish in the menu management. Staff can only change `soldOut`, all else belongs to the merchant.
 */
export type ManagedDish = {
  id: string;
  name: string;
  /** The merchant's group for the dish; empty if it has none. */
  group: string;
  price: number;
  soldOut: boolean;
  imageUrl: string;
};

type DishRow = Record<"menuName" | "categoryId" | "imageUrl", string | null> & {
  id: string;
  price: number | null;
  soldOut: number | null;
};

/** Loads the dishes for the menu management. Rejects if the database fails. */
export async function loadManagedMenu(): Promise<ManagedDish[]> {
  const rows = await queryBranchDishes<DishRow>(
    "menu.id, menuName, categoryId, price, imageUrl, flagSoldOut AS soldOut",
    "COALESCE(menu.flagActive, 1) = 1",
    "menu.rowid",
  );
  const groups = await loadMenuGroups();
  return rows.map(({ id, menuName, categoryId, price, soldOut, imageUrl }) => ({
    id,
    name: menuName || id,
    group: groups.get(categoryId ?? "") ?? categoryId ?? "",
    price: readNumber(price) || 0,
    soldOut: soldOut === 1,
    imageUrl: imageUrl?.trim() ?? "",
  }));
}

/**
 * Marks a dish as sold out in this branch, or as available again. Rejects if that can't be stored.
 */
export async function persistMenu(menuId: string, soldOut: boolean): Promise<void> {
  const branchId = getBranchId();
  await initDb();
  await withTransaction(async (tx) => {
    // A new row has no stock: 0 would mean that staff have counted the dish.
    await tx.run(
      `INSERT INTO ms_branchmenu
         (branchId, menuId, qty, flagSoldOut, soldOutHere, flagActive, syncDate)
       VALUES (?1, ?2, NULL, ?3, ?3, 1, NULL)
       ON CONFLICT (branchId, menuId) DO UPDATE
         SET flagSoldOut = ?3, soldOutHere = ?3, syncDate = NULL`,
      [branchId, menuId, soldOut ? 1 : 0],
    );
    await enqueueOutboxPhysical("ms_branchmenu", `${branchId}:${menuId}`, "update", tx);
  });
  notifyMenuChanged();
}

/**
 * Stores that the backend has marked a dish as sold out in this branch, or as available again. Does
 * nothing if `ms_branchmenu` has no row for the dish. Rejects if the change can't be stored.
 */
export async function storeBackendSoldOut(menuId: string, soldOut: boolean): Promise<void> {
  await initDb();
  await run(
    "UPDATE ms_branchmenu SET flagSoldOut = ?, soldOutHere = 0 WHERE branchId = ? AND menuId = ?",
    [soldOut ? 1 : 0, getBranchId(), menuId],
  );
  notifyMenuChanged();
}

/** Loads the dish's present picture. Returns false if there is none, or if it can't be loaded. */
export async function downloadImage(menuId: string): Promise<boolean> {
  try {
    const row = await queryFirst<{ imageUrl: string | null }>(
      "SELECT imageUrl FROM ms_menu WHERE id = ?",
      [menuId],
    );
    return await prefetchCatalogImage(row?.imageUrl);
  } catch {
    return false;
  }
}
