/** The menu, tables and payment methods of a small demo shop. */

import { withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { DEMO_BRANCH_ID } from "../../base/seedIds";
import type { SeedRows } from "./insertMissingRows";
import { setSeedMark } from "./seedMarks";
import { CASHIER_STATION_ID, KITCHEN_STATION_ID } from "./seedShopDefaults";

export const DEMO_CATEGORIES = [
  { id: "c-makanan", categoryName: "Makanan" },
  { id: "c-minuman", categoryName: "Minuman" },
  { id: "c-snack", categoryName: "Snack" },
];

const DISHES = [
  ["m-nasi-goreng", "Nasi Goreng", "c-makanan", 15_000, 40],
  ["m-ayam-geprek", "Ayam Geprek", "c-makanan", 12_000, 35],
  ["m-mie-goreng", "Mie Goreng", "c-makanan", 13_000, 30],
  ["m-ayam-bakar", "Ayam Bakar", "c-makanan", 18_000, 25],
  ["m-lele-goreng", "Lele Goreng", "c-makanan", 10_000, 20],
  ["m-es-teh-manis", "Es Teh Manis", "c-minuman", 5_000, 60],
  ["m-kopi-tubruk", "Kopi Tubruk", "c-minuman", 8_000, 50],
  ["m-jus-alpukat", "Jus Alpukat", "c-minuman", 12_000, 3],
  ["m-soda-gembira", "Soda Gembira", "c-minuman", 10_000, 25],
  ["m-air-mineral", "Air Mineral", "c-minuman", 3_000, 100],
  ["m-pisang-goreng", "Pisang Goreng", "c-snack", 10_000, 20],
  ["m-tahu-crispy", "Tahu Crispy", "c-snack", 8_000, 15],
] as const;

export const DEMO_MENU = DISHES.map(([id, menuName, categoryId, price, stock]) => ({
  id,
  menuName,
  categoryId,
  price,
  stock,
}));

const OTHER_BRANCH_IDS = ["B002", "B003", "B004"];

export const DEMO_TABLES = [
  ...["A1", "A2", "A3"].map((id) => table(id, "Dalam", 4)),
  ...["B1", "B2", "B3"].map((id) => table(id, "Dalam", 2)),
  ...["C1", "C2"].map((id) => table(id, "Teras", 4)),
  table("C3", "Teras", 6),
];

function table(id: string, sectionId: string, capacity: number) {
  return { id, tableNo: id, sectionId, capacity };
}

export const DEMO_PAYMENT_METHODS = [
  { id: "pm-tunai", methodName: "Tunai", methodType: "cash" },
  { id: "pm-qris", methodName: "QRIS", methodType: "qris" },
  { id: "pm-transfer", methodName: "Transfer Bank", methodType: "transfer" },
  { id: "pm-edc", methodName: "EDC", methodType: "edc" },
];

/**
 * Writes the demo shop's menu, tables and payment methods, and marks the demo data as complete.
 * Call it only if they aren't marked yet. Otherwise data that users have deleted would be written
 * again.
 */
export async function seedDemoMenuAndTables(now: string): Promise<void> {
  const commonFields = { flagActive: 1, syncDate: now };
  const stockIn = (branchId: string) =>
    DEMO_MENU.map(({ id, categoryId, stock }) => ({
      branchId,
      menuId: id,
      stationId: categoryId === "c-minuman" ? CASHIER_STATION_ID : KITCHEN_STATION_ID,
      qty: stock,
      flagSoldOut: 0,
      ...commonFields,
    }));
  const withSortOrder = <T extends object>(rows: T[]) =>
    rows.map((row, index) => ({ ...row, sortOrder: index + 1, ...commonFields }));

  await withTransaction(async (tx) => {
    const add = (table: string, rows: SeedRows["rows"], onConflict = "DO NOTHING") =>
      insertRecords(tx, table, rows, { onConflict });

    await add("ms_setting", [{ key1: "Tax", key2: "PPN", value1: "11", syncDate: now }]);
    await add("ms_category", withSortOrder(DEMO_CATEGORIES));
    await add(
      "ms_menu",
      DEMO_MENU.map(({ stock, ...dish }) => ({ ...dish, ...commonFields })),
    );
    await add(
      "ms_branchmenu",
      stockIn(DEMO_BRANCH_ID),
      `(branchId, menuId) DO UPDATE
       SET qty = excluded.qty, stationId = excluded.stationId, syncDate = excluded.syncDate
       WHERE COALESCE(qty, 0) = 0 AND flagSoldOut = 0 AND COALESCE(stationId, '') = ''`,
    );
    await add("ms_branchmenu", OTHER_BRANCH_IDS.flatMap(stockIn));
    await add(
      "ms_table",
      DEMO_TABLES.map((each) => ({ ...each, status: "kosong", syncDate: now })),
      `(id) DO UPDATE
       SET sectionId = excluded.sectionId, capacity = excluded.capacity,
         status = COALESCE(status, excluded.status), syncDate = COALESCE(syncDate, excluded.syncDate)
       WHERE COALESCE(sectionId, '') = ''`,
    );
    await add("ms_paymentmethod", withSortOrder(DEMO_PAYMENT_METHODS));
    await setSeedMark("demo", tx);
  });
}
