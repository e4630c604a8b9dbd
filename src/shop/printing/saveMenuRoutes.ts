import { enqueueOutboxPhysical } from "../../backend/outbox/changedRows";
import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { saveOwnSetting } from "../../base/db/merchantSettings";
import { logIfItFails } from "../../base/failures";
import { readText } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import { getBranchId } from "../../session/binding";
import type { MenuPrintSettings, PrinterKind } from "./menuRoutes";

/**
 * The station ids that are stored in the dishes of a menu group. The kitchen display tells from
 * them whether a dish is cooked or only checked.
 */
const STATION_KEYS: Readonly<Partial<Record<PrinterKind, string>>> = {
  kasir: "ST-KASIR",
  dapur: "ST-DAPUR",
  checker: "ST-CHECKER",
  label: "ST-LABEL",
};

const BUILT_IN_STATIONS = [
  ["ST-KASIR", "Printer Kasir", "Bluetooth", "receipt"],
  ["ST-DAPUR", "Printer Dapur", "LAN", "kitchen"],
  ["ST-CHECKER", "Printer Checker", "LAN", "checker"],
  ["ST-LABEL", "Printer Label", "Star", "label"],
] as const;

/**
 * Stores the kind of printer that was chosen for each menu group, and gives each dish the station
 * of its group. Does nothing if the device has no branch. Calls run one after another, and each is
 * stored completely or not at all, so that two quick choices don't mix. Never rejects.
 */
export async function persistRoutes(
  routes: MenuPrintSettings["routes"],
  opts: MenuPrintSettings["opts"],
): Promise<void> {
  const branchId = getBranchId();
  if (!branchId) return;
  await logIfItFails("store where dishes are printed", async () => {
    await initDb();
    await runInOrder("menuPrint", () =>
      withTransaction(async (tx) => {
        await insertBuiltInStations(tx);
        for (const { group, station } of routes) {
          await setStationOfGroup(STATION_KEYS[station] ?? null, group, branchId, tx);
        }
        await saveOwnSetting("menuPrint", "routes", JSON.stringify(routes), tx);
        await saveOwnSetting("menuPrint", "opts", JSON.stringify(opts), tx);
      }),
    );
  });
}

async function insertBuiltInStations(tx: Statements): Promise<void> {
  const records = BUILT_IN_STATIONS.map(([id, stationName, connection, printerType]) => ({
    id,
    stationName,
    connection,
    printerType,
    flagActive: 1,
  }));
  await insertRecords(tx, "ms_station", records, { or: "IGNORE" });
}

async function setStationOfGroup(
  stationKey: string | null,
  group: string,
  branchId: string,
  tx: Statements,
): Promise<void> {
  const categories = await tx.query<{ id: string | null }>(
    "SELECT id FROM ms_category WHERE categoryName = ? LIMIT 5",
    [group],
  );
  const ids = categories.map(({ id }) => readText(id).trim()).filter(Boolean);
  for (const categoryId of ids.length > 0 ? ids : [group]) {
    // Dishes that have this station already aren't changed, and so aren't sent to the backend
    // again.
    const menus = await tx.query<{ id: string }>(
      `SELECT menu.id FROM ms_menu AS menu
         LEFT JOIN ms_branchmenu AS own ON own.menuId = menu.id AND own.branchId = ?
       WHERE menu.categoryId = ?
         AND (menu.stationId IS NOT ? OR (own.menuId IS NOT NULL AND own.stationId IS NOT ?))`,
      [branchId, categoryId, stationKey, stationKey],
    );
    for (const { id } of menus) {
      await tx.run("UPDATE ms_menu SET stationId = ?, syncDate = NULL WHERE id = ?", [
        stationKey,
        id,
      ]);
      await tx.run(
        "UPDATE ms_branchmenu SET stationId = ?, syncDate = NULL WHERE branchId = ? AND menuId = ?",
        [stationKey, branchId, id],
      );
      await enqueueOutboxPhysical("ms_menu", id, "update", tx);
      await enqueueOutboxPhysical("ms_branchmenu", `${branchId}:${id}`, "update", tx);
    }
  }
}
