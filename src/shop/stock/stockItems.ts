import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import { initDb, query, run, withTransaction } from "../../base/db/database";
import { readCount, readList, readOptionalNumber } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import { getJSON, setJSON } from "../../base/store";
import { DAY_MS } from "../../base/time/days";
import { getBranchId } from "../../session/binding";
import { queryBranchDishes } from "../menu/branchDishes";
import type { StockOptions } from "./stockOptions";
import { isSoldOut } from "./stockRules";

export type StockItem = {
  id: string;
  name: string;
  group: string;
  /** How many pieces are left; null if the dish's stock isn't counted. */
  stock: number | null;
  /** The position of the dish's switch for the online menu. It is stored only on this device. */
  online: boolean;
  /** Whether a change on the stock screen can mark the dish as sold out, or as available again. */
  track: boolean;
};

/**
 * The key of the stock list as it was last shown. The switches `online` and `track` are stored only
 * there.
 */
const ITEMS_KEY = "tamboru.stock.cache";

type StockRow = Record<"menuName" | "groupName", string | null> & {
  id: string;
  qty: unknown;
  soldOut: number | null;
};

/**
 * Loads the branch's dishes with their stock. If the database fails, returns the list as it was
 * last shown.
 */
export async function loadStockItems(): Promise<StockItem[]> {
  const storedItems = readList(await getJSON<unknown>(ITEMS_KEY)) as StockItem[];
  try {
    const rows = await queryBranchDishes<StockRow>(
      `menu.id, menuName, qty, flagSoldOut AS soldOut,
       (SELECT categoryName FROM ms_category WHERE id = menu.categoryId) AS groupName`,
      "COALESCE(menu.flagActive, 1) = 1 AND COALESCE(here.flagActive, 1) = 1",
      "(SELECT sortOrder FROM ms_category WHERE id = menu.categoryId), menuName",
    );
    const switches = new Map(storedItems.map((item) => [item.id, item]));
    return rows.map(({ id, menuName, groupName, qty, soldOut }) => ({
      id,
      name: menuName || id,
      group: groupName ?? "",
      stock: readStock(qty),
      online: switches.get(id)?.online ?? soldOut !== 1,
      track: switches.get(id)?.track ?? true,
    }));
  } catch {
    return storedItems;
  }
}

function readStock(qty: unknown): number | null {
  return readOptionalNumber(qty) === null ? null : readCount(qty);
}

let latestItems: readonly StockItem[] = [];

/** Stores the list. If a newer one is stored at the same time, only the newer one is written. */
export async function cacheStockItems(items: readonly StockItem[]): Promise<void> {
  latestItems = items;
  await runInOrder(ITEMS_KEY, async () => {
    if (items === latestItems) await setJSON(ITEMS_KEY, items);
  });
}

/**
 * Changes a dish's stock by `step` pieces, and stores whether the dish is sold out then. Returns
 * the new stock. The pieces are added to the stored stock, which may have changed since the screen
 * has shown it. Without `step`, the stock stays as it is. Returns null if it isn't counted. Rejects
 * if the changes can't be stored.
 */
export async function persistItemStock(
  { id, online, track }: Pick<StockItem, "id" | "online" | "track">,
  options: Pick<StockOptions, "trackStock" | "allowSellEmpty">,
  step?: number,
): Promise<number | null> {
  const branchId = getBranchId();
  await initDb();
  return withTransaction(async (tx) => {
    const row = await tx.queryFirst<{ qty: unknown; flagSoldOut: number | null }>(
      "SELECT qty, flagSoldOut FROM ms_branchmenu WHERE branchId = ? AND menuId = ?",
      [branchId, id],
    );
    const before = readStock(row?.qty);
    // Without a count, there is no stock that could make the dish sold out.
    if (before === null && step === undefined) return null;
    const stock = Math.max(0, (before ?? 0) + (step ?? 0));
    const soldOut = isSoldOut({ stock, online, track }, options, row?.flagSoldOut === 1);
    await tx.run(
      `INSERT INTO ms_branchmenu
         (branchId, menuId, qty, flagSoldOut, soldOutHere, countedQty, countedAt, flagActive, syncDate)
       VALUES (?1, ?2, ?3, ?4, ?4, ?3, ?5, 1, NULL)
       ON CONFLICT (branchId, menuId) DO UPDATE
         SET qty = iif(?5 IS NULL, qty, ?3), flagSoldOut = ?4,
           countedQty = iif(?5 IS NULL, countedQty, ?3), countedAt = COALESCE(?5, countedAt),
           soldOutHere = iif(flagSoldOut = ?4, soldOutHere, ?4), syncDate = NULL`,
      [branchId, id, stock, soldOut ? 1 : 0, step === undefined ? null : new Date().toISOString()],
    );
    await enqueueOutboxPhysical("ms_branchmenu", `${branchId}:${id}`, "update", tx);
    return stock;
  });
}

type CountedStock = { countedQty: number; countedAt: string };

/**
 * Loads the quantities that staff have counted on this device and that aren't sent yet, by dish.
 * Counts that are over a day old are left out: they no longer say how many pieces there are today.
 */
export async function loadUnsentCounts(): Promise<ReadonlyMap<string, CountedStock>> {
  await initDb();
  const rows = await query<CountedStock & { menuId: string }>(
    `SELECT menuId, countedQty, countedAt FROM ms_branchmenu
     WHERE branchId = ? AND countedQty IS NOT NULL AND countedAt > ?`,
    [getBranchId(), new Date(Date.now() - DAY_MS).toISOString()],
  );
  return new Map(rows.map((row) => [row.menuId, row]));
}

/**
 * Records that a counted quantity was sent. If staff have counted the dish again meanwhile, the new
 * quantity still has to be sent.
 */
export async function markCountSent(id: string, { countedAt }: CountedStock): Promise<void> {
  await run(
    "UPDATE ms_branchmenu SET countedQty = NULL WHERE branchId = ? AND menuId = ? AND countedAt = ?",
    [getBranchId(), id, countedAt],
  );
}
