import { pendingCount } from "../../backend/outbox/outbox";
import { exec, initDb, query, queryFirst } from "../../base/db/database";
import { removeItem, setJSON } from "../../base/store";
import { unitStore } from "../../platform/keyValue.unit";
import { setTerminal } from "../../session/binding";
import {
  countDishes,
  DEFAULT_MENU_PRINT,
  loadMenuPrint,
  type MenuPrintRoute,
  withDishCounts,
} from "./menuRoutes";
import { persistRoutes } from "./saveMenuRoutes";

const { opts } = DEFAULT_MENU_PRINT;
const drinksTo = (station: MenuPrintRoute["station"]): MenuPrintRoute[] => [
  { id: "r3", group: "Minuman", items: 18, station, printLabel: false },
];

const stationsOf = async (table: string) =>
  (await query<{ stationId: string | null }>(`SELECT stationId FROM ${table} ORDER BY rowid`)).map(
    ({ stationId }) => stationId,
  );

beforeEach(async () => {
  await initDb();
  setTerminal({ terminalCode: "K01", branchId: "7", branchName: "Kemang" });
  await exec(`DELETE FROM ms_station; DELETE FROM ms_setting; DELETE FROM tr_kvoprocessqueue;
    DELETE FROM ms_category; DELETE FROM ms_menu; DELETE FROM ms_branchmenu;
    INSERT INTO ms_category (id, categoryName) VALUES ('c1', 'Minuman'), ('c2', 'minuman');
    INSERT INTO ms_menu (id, categoryId, stationId, syncDate) VALUES
      ('m1', 'c1', 'old', 'known'), ('m2', 'c2', 'old', 'known'), ('m3', 'Minuman', 'old', 'known');
    INSERT INTO ms_branchmenu (branchId, menuId, stationId) VALUES
      ('7', 'm1', 'old'), ('8', 'm1', 'old'), ('7', 'm2', 'old')`);
});

test("a menu group's dishes get its station, in this branch only", async () => {
  await exec("INSERT INTO ms_station (id, stationName) VALUES ('ST-LABEL', 'Sticker')");
  await persistRoutes(drinksTo("label"), opts);
  expect(await stationsOf("ms_menu")).toEqual(["ST-LABEL", "old", "old"]);
  expect(await stationsOf("ms_branchmenu")).toEqual(["ST-LABEL", "old", "old"]);
  expect(await query("SELECT tableName, orderID FROM tr_kvoprocessqueue ORDER BY rowid")).toEqual([
    { tableName: "ms_menu", orderID: "m1" },
    { tableName: "ms_branchmenu", orderID: "7:m1" },
  ]);
  expect(pendingCount()).toBe(0);
  expect(await query("SELECT id FROM ms_menu WHERE syncDate IS NULL")).toEqual([{ id: "m1" }]);
  expect(await query("SELECT stationName FROM ms_station ORDER BY id")).toHaveLength(4);
  expect(await queryFirst("SELECT stationName FROM ms_station WHERE id = 'ST-LABEL'")).toEqual({
    stationName: "Sticker",
  });
  expect(await query("SELECT key2 FROM ms_setting WHERE key1 = 'menuPrint'")).toHaveLength(2);
  await persistRoutes(drinksTo("none"), opts);
  expect(await stationsOf("ms_menu")).toEqual([null, "old", "old"]);
});

test("if there is no category with the group's name, the name is used as the category's id", async () => {
  await exec("DELETE FROM ms_category");
  await persistRoutes(drinksTo("kasir"), opts);
  expect(await stationsOf("ms_menu")).toEqual(["old", "old", "ST-KASIR"]);
});

test("of two choices in quick succession the second is stored", async () => {
  await Promise.all([
    persistRoutes(drinksTo("checker"), opts),
    persistRoutes(drinksTo("kasir"), opts),
  ]);
  expect(await stationsOf("ms_menu")).toEqual(["ST-KASIR", "old", "old"]);
  const setting = await queryFirst<{ value1: string }>(
    "SELECT value1 FROM ms_setting WHERE key2 = 'routes'",
  );
  expect(JSON.parse(setting?.value1 ?? "")).toEqual(drinksTo("kasir"));
});

test("a choice that can't be stored completely changes nothing", async () => {
  await exec("ALTER TABLE ms_branchmenu RENAME TO away");
  await persistRoutes(drinksTo("kasir"), opts);
  await exec("ALTER TABLE away RENAME TO ms_branchmenu");
  expect(await stationsOf("ms_menu")).toEqual(["old", "old", "old"]);
});

test("a group shows as many dishes as its category has", async () => {
  const counted = withDishCounts(DEFAULT_MENU_PRINT.routes, await countDishes());
  // One dish has the category's id, and one has the category's name instead.
  expect(counted.map(({ items }) => items)).toEqual([24, 12, 2, 8, 6]);
});

test("stored routes replace the default ones, and null is returned if the store can't be read", async () => {
  expect(await loadMenuPrint()).toEqual(DEFAULT_MENU_PRINT);
  await setJSON("tamboru.menuPrint.routes", drinksTo("kasir"));
  await setJSON("tamboru.menuPrint.opts", { topMargin: "4" });
  const stored = { routes: drinksTo("kasir"), opts: { ...opts, topMargin: "4" } };
  expect(await loadMenuPrint()).toEqual(stored);
  unitStore.refuses = true;
  expect(await loadMenuPrint()).toBeNull();
  unitStore.refuses = false;
  await removeItem("tamboru.menuPrint.routes");
});
