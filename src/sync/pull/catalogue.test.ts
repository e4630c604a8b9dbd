/*
 * Pulls the menu from a demo backend and checks what ends up in the local tables for dishes,
 * branch stock, categories and settings. Most tests script one menu answer, call `pullMaster` and
 * query the tables, which shows how missing, `null` and odd values are stored. Repeated pulls
 * within a test build on the rows of the earlier ones, because the tables for dishes and settings
 * are emptied only between tests. The last tests cover long menus and failed pulls.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnlyItems } from "../../backend/outbox/outbox";
import { getWatermark } from "../../backend/outbox/syncState";
import { exec, initDb, query } from "../../base/db/database";
import { persistMenu, storeBackendSoldOut } from "../../shop/menu/managedMenu";
import { getTaxRate } from "../../shop/sales/billSettings";
import { saveAndQueueSale } from "../../shop/sales/saleWriter";
import { pullMaster } from "./pullMaster";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await initDb();
  await exec("DELETE FROM ms_menu; DELETE FROM ms_branchmenu; DELETE FROM ms_setting");
});
afterEach(() => backend.close());

const ROUTE = "GET api/merchant/pos/menu";

/**
 * Fills in the parts that a test leaves out. An answer with nothing but `menuItems` is refused as
 * an unknown form, as a test below shows.
 */
const createMenuAnswer = (data: object) => ({
  body: { success: true, data: { merchant: {}, categories: [], menuItems: [], ...data } },
});

/**
 * Returns all stored settings, not just those of this pull, so a second call in a test also shows
 * what the first one left behind.
 */
async function pullSettings(merchant: object): Promise<Record<string, unknown>> {
  backend.answerNext(ROUTE, createMenuAnswer({ merchant }));
  await pullMaster(["menu"]);
  const rows = await query<Record<string, string>>(
    "SELECT key1 || '/' || key2 AS name, value1, value2 FROM ms_setting",
  );
  return Object.fromEntries(rows.map(({ name, value1, value2 }) => [name, [value1, value2]]));
}

test("menu items are stored with their price and their stock in the branch", async () => {
  // Dish 1 already has a station. The answer names none, and the pull must keep `bar` in both
  // tables instead of replacing the rows.
  await exec(`INSERT INTO ms_menu (id, stationId) VALUES ('1', 'bar');
    INSERT INTO ms_branchmenu (branchId, menuId, stationId) VALUES ('B001', '1', 'bar')`);
  // Dish 1 is stored at its promo price of 15000 and is sold out, since its tracked stock is 0.
  // Dish 2 has no promo price and keeps 18000. Dish 3 doesn't track its stock, so its quantity is
  // `null` although 0 was sent. The text "12" of dish 4 becomes the number 12. The entry without
  // an ID gets no row.
  const menuItems = [
    {
      id: 1,
      name: "Teh",
      price: 18000,
      promoPrice: 15000,
      isActive: true,
      trackStock: true,
      stockQty: 0,
    },
    { id: 2, price: 18000, promoPrice: null, trackStock: 1 },
    { id: 3, isActive: "false", trackStock: false, stockQty: 0 },
    { id: 4, trackStock: true, stockQty: "12" },
    { name: "no id" },
  ];
  const categories = [{ id: 5, name: "Minuman" }, { name: "no id" }];
  backend.answerNext(ROUTE, createMenuAnswer({ menuItems, categories }));

  // Only the branch's menu is asked for, but the same answer fills the general menu too, so both
  // are reported and the watermark of `menu` moves as well.
  const { per } = await pullMaster(["branchmenu"]);

  expect(per).toEqual({ menu: 5, branchmenu: 5 });
  const stored = await query<object>(
    `SELECT id, menuName, price, m.flagActive, m.stationId, qty, flagSoldOut, b.flagActive AS inBranch,
       b.stationId AS branchStation
     FROM ms_menu m JOIN ms_branchmenu b ON menuId = id AND branchId = 'B001' ORDER BY id`,
  );
  // Compares values by position, so their order must follow the columns of the SELECT.
  expect(stored.map(Object.values)).toEqual([
    ["1", "Teh", 15000, 1, "bar", 0, 1, 1, "bar"],
    ["2", "", 18000, 0, null, 0, 0, 0, null],
    ["3", "", 0, 1, null, null, 0, 1, null],
    ["4", "", 0, 0, null, 12, 0, 0, null],
  ]);
  expect(await query("SELECT id, categoryName, sortOrder FROM ms_category")).toEqual([
    { id: "5", categoryName: "Minuman", sortOrder: 0 },
  ]);
  expect((await getWatermark("menu")).pull).not.toBe("");
});

test("a dish that staff have marked as sold out stays so until they remove the mark", async () => {
  // Dish 1 doesn't track its stock and dish 2 does, so the returned pair shows the flag for both
  // kinds.
  const pull = async (stockQty: number) => {
    const menuItems = [
      { id: 1, isActive: true },
      { id: 2, isActive: true, trackStock: true, stockQty },
    ];
    backend.answerNext(ROUTE, createMenuAnswer({ menuItems }));
    await pullMaster(["menu"]);
    const rows = await query("SELECT flagSoldOut FROM ms_branchmenu ORDER BY menuId");
    return rows.map((row) => row.flagSoldOut);
  };
  expect(await pull(0)).toEqual([0, 1]);
  // A flag that came from an empty stock goes away by itself once there is stock again.
  expect(await pull(5)).toEqual([0, 0]);
  for (const id of ["1", "2"]) await persistMenu(id, true);
  // Neither a positive stock nor a change from 5 to 9 may clear a mark set by staff.
  for (const stock of [5, 9]) expect(await pull(stock)).toEqual([1, 1]);
  for (const id of ["1", "2"]) await persistMenu(id, false);
  expect(await pull(9)).toEqual([0, 0]);
});

test("a dish that the merchant has marked as sold out is available again after the next pull, whether it was sold here or not", async () => {
  const pull = async () => {
    const menuItems = [{ id: 1, isActive: true, trackStock: true, stockQty: 5 }];
    backend.answerNext(ROUTE, createMenuAnswer({ menuItems }));
    await pullMaster(["menu"]);
    return query("SELECT qty, flagSoldOut FROM ms_branchmenu");
  };
  // Stores the dish with a stock of 5 first, so that the sale and the mark apply to an existing
  // row.
  await pull();
  const items = [{ id: "1", name: "Teh", basePrice: 5000, qty: 2 }];
  await saveAndQueueSale({ method: "cash", clientId: "c1", grandTotal: 10_000, items });
  // Unlike `persistMenu`, this stores a mark that came from the merchant, so a later pull may
  // clear it.
  await storeBackendSoldOut("1", true);
  // This sale is still unsent, so the merchant's stock isn't reduced by it yet.
  expect(await pull()).toEqual([{ qty: 3, flagSoldOut: 1 }]);
  // Leaves no unsent sale in the outbox. The next pull then takes the merchant's 5 as it is
  // instead of 5 - 2 = 3, and clears the mark.
  keepOnlyItems([]);
  expect(await pull()).toEqual([{ qty: 5, flagSoldOut: 0 }]);
});

test("the settings for tax, fees, rounding and receipts are stored", async () => {
  // With tax switched off and no rate sent, no `Tax/PPN` row is written. The rounding step is
  // stored although the merchant sends none.
  expect(await pullSettings({ currency: "USD", enableTax: false })).toEqual({
    "Tax/Enabled": ["0", null],
    "Rounding/Step": ["1", "kr-lane"],
  });
  const all = {
    currency: "aud",
    enableTax: true,
    packagingFeeAmount: 1500.5,
    enablePackagingFee: "true",
    serviceChargeType: "fixed ",
    serviceChargePercent: 7.5,
    serviceChargeFixedAmount: -200,
    receiptShowTax: false,
    receiptShowQris: "true",
    receiptFooterText: ` ${"x".repeat(600)}`,
  };
  // The rate falls back to 11 because the merchant sends none. The fee of 1500.5 is rounded to
  // 1501, and the negative fixed charge is raised to 0. The type is trimmed and put in capitals.
  // The footer keeps its leading space and is cut to 500 characters: the space and 499 letters.
  const stored = {
    "Branch/Currency": ["AUD", "en-AU"],
    "Tax/Enabled": ["1", null],
    "Tax/PPN": ["11", null],
    "Packaging/Fee": ["1501", "0"],
    "Service/Enabled": ["0", "1"],
    "Service/Type": ["FIXED", "1"],
    "Service/Rate": ["7.5", "1"],
    "Service/Fixed": ["0", "1"],
    "Rounding/Step": ["1", "kr-lane"],
    "Receipt/ShowTax": ["0", "1"],
    "Receipt/ShowQris": ["0", "1"],
    "Receipt/FooterText": [` ${"x".repeat(499)}`, "1"],
  };
  expect(await pullSettings(all)).toEqual(stored);
  // A missing field and a `null` differ. Currency and service charge aren't sent, so their rows
  // stay. A `null` overwrites: the tax rate and the packaging fee become 0, and the footer becomes
  // empty.
  expect(
    await pullSettings({
      enableTax: 1,
      taxPercentage: null,
      enablePackagingFee: null,
      receiptShowTax: true,
      receiptFooterText: null,
    }),
  ).toEqual({
    ...stored,
    "Tax/PPN": ["0", null],
    "Packaging/Fee": ["0", "0"],
    "Receipt/ShowTax": ["1", "1"],
    "Receipt/FooterText": ["", "1"],
  });
});

test("a merchant charges no tax until it is switched on, even if a tax rate is set", async () => {
  const prices = backend.merchant.branches[0]?.priceSettings;
  for (const [enableTax, rate] of [
    [false, 0],
    [true, 11],
  ] as const) {
    // Changes the demo merchant's own settings, so these pulls get the backend's regular answers
    // instead of scripted ones.
    Object.assign(prices ?? {}, { enableTax });
    await pullMaster(["menu", "branchsettings"]);
    // The stored rate is 11 in both rounds. Only the switch decides whether `getTaxRate` returns
    // it or 0.
    expect(await query("SELECT value1 FROM ms_setting WHERE key2 = 'PPN'")).toEqual([
      { value1: "11" },
    ]);
    expect(await getTaxRate()).toBe(rate);
  }
});

test("all dishes of a long menu are pulled", async () => {
  const items = Array.from({ length: 800 }, (_, id) => ({ id }));
  // An answer with as many dishes as the limit of 500 may be cut off, so the pull asks again with
  // 1000. The second answer holds the whole menu, not the rest of it: the result is 800, not 1300.
  // As 800 is below 1000, no third request follows.
  backend.answerNext(ROUTE, createMenuAnswer({ menuItems: items.slice(0, 500) }));
  backend.answerNext(ROUTE, createMenuAnswer({ menuItems: items }));
  expect((await pullMaster(["menu"])).per.menu).toBe(800);
  expect(backend.requests.map(({ query }) => query.limit)).toEqual(["500", "1000"]);
});

test.each([
  [{ status: 401 }, "Sesi kedaluwarsa (401) — login ulang sebelum sync katalog."],
  [{ body: { success: false, data: {} } }, "Pull katalog Kr: respons cacat"],
  [
    { body: { success: true, data: { menuItems: [] } } },
    "Pull katalog Kr: bentuk data tak dikenal",
  ],
])("%j ends the whole pull", async (reply, message) => {
  backend.answerNext(ROUTE, reply);
  await expect(pullMaster()).rejects.toThrow(message);
  // The pull covers all lists, but a failure of this kind stops it at the menu, before any other
  // list is requested or a setting is written.
  expect(backend.requests).toHaveLength(1);
  expect(await query("SELECT * FROM ms_setting")).toEqual([]);
});

test("other lists are pulled although the menu is refused", async () => {
  // Refuses every request for the menu, so repeated attempts can't succeed either.
  backend.answerAlways(ROUTE, { status: 503 });
  // The pull still rejects with the menu's error, but only after the list of members has been
  // requested. A 503 therefore doesn't stop the other lists, unlike the 401 above.
  await expect(pullMaster(["menu", "member"])).rejects.toThrow("Pull katalog Kr: HTTP 503");
  expect(backend.requests.map(({ path }) => path)).toContain("main/get-member");
});
