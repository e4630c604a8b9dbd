import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import { initDb, query, run, withTransaction } from "../../base/db/database";
import { readCount, readList, readOptionalNumber } from "../../base/reading";
import { getJSON, setJSON } from "../../base/store";
import { DAY_MS } from "../../base/time/days";
import { inTurn } from "../../base/turns";
import { getBranchId } from "../../session/binding";
import { queryBranchDishes } from "../menu/branchDishes";
import type { StockOptions } from "./stockOptions";
import { isSoldOut } from "./stockRules";

export type StockItem = {
  id: string;
  name: string;
  group: string;
  /** How many there are left; null for a dish that nobody has counted. */
  stock: number | null;
  /** Whether it is on the online menu. */
  online: boolean;
  /** Whether it is sold out when none is left. */
  track: boolean;
};

/** Both switches of a dish are known here alone. */
const ITEMS_KEY = "tamboru.stock.cache";

type Row = Record<"menuName" | "groupName", string | null> & {
  id: string;
  qty: unknown;
  soldOut: number | null;
};

/** What the branch has. When the database can't be read, it is what was there last. */
export async function loadStockItems(): Promise<StockItem[]> {
  const known = readList(await getJSON<unknown>(ITEMS_KEY)) as StockItem[];
  try {
    const rows = await queryBranchDishes<Row>(
      `menu.id, menuName, qty, flagSoldOut AS soldOut,
       (SELECT categoryName FROM ms_category WHERE id = menu.categoryId) AS groupName`,
      "COALESCE(menu.flagActive, 1) = 1 AND COALESCE(here.flagActive, 1) = 1",
      "(SELECT sortOrder FROM ms_category WHERE id = menu.categoryId), menuName",
    );
    const switches = new Map(known.map((item) => [item.id, item]));
    return rows.map(({ id, menuName, groupName, qty, soldOut }) => ({
      id,
      name: menuName || id,
      group: groupName ?? "",
      stock: readStock(qty),
      online: switches.get(id)?.online ?? soldOut !== 1,
      track: switches.get(id)?.track ?? true,
    }));
  } catch {
    return known;
  }
}

function readStock(qty: unknown): number | null {
  return readOptionalNumber(qty) === null ? null : readCount(qty);
}

let latest: readonly StockItem[] = [];

/** A list that the next change has overtaken isn't written any more. */
export async function saveStockItems(items: readonly StockItem[]): Promise<void> {
  latest = items;
  await inTurn(ITEMS_KEY, async () => {
    if (items === latest) await setJSON(ITEMS_KEY, items);
  });
}

/**
 * Stores what was changed on one dish, and gives its stock. `step`: how many more there are than what is
 * stored, which may have been sold or pulled since somebody looked; without it the stock stays as it is.
 * Rejects when it can't be stored.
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
    // What nobody counts can't run out.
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

type Counted = { countedQty: number; countedAt: string };

/**
 * What somebody has counted here, by dish, since the merchant's count was last told of it. What nobody has sent for a
 * day says nothing about today's stock.
 */
export async function loadCounted(): Promise<ReadonlyMap<string, Counted>> {
  await initDb();
  const rows = await query<Counted & { menuId: string }>(
    `SELECT menuId, countedQty, countedAt FROM ms_branchmenu
     WHERE branchId = ? AND countedQty IS NOT NULL AND countedAt > ?`,
    [getBranchId(), new Date(Date.now() - DAY_MS).toISOString()],
  );
  return new Map(rows.map((row) => [row.menuId, row]));
}

/**
 * The merchant's count has it. A dish that has been counted again meanwhile is still to be told, and one that was only
 * sold isn't.
 */
export async function noteCountTold(id: string, { countedAt }: Counted): Promise<void> {
  await run(
    "UPDATE ms_branchmenu SET countedQty = NULL WHERE branchId = ? AND menuId = ? AND countedAt = ?",
    [getBranchId(), id, countedAt],
  );
}
