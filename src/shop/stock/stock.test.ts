/*
 * Checks how a dish's stock is listed, changed, judged and sent to the merchant's stock count. The
 * first group works on the local database and the stored cache, which are filled anew before each
 * test. The rules for sold out and low stock are tested as plain functions, and the options
 * through their stored record. The last group sends counts to a demo backend and compares the
 * totals with the quantities that it received.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { exec, query, queryFirst, run } from "../../base/db/database";
import { getJSON, setJSON } from "../../base/store";
import { setTerminal } from "../../session/binding";
import { loadCatalogue } from "../menu/loadCatalogue";
import { pushStockCount } from "./pushStockCount";
import { cacheStockItems, loadStockItems, persistItemStock } from "./stockItems";
import { changeStockOptions, loadStockOptions } from "./stockOptions";
import { countStockWarnings, isSoldOut, stockWarning } from "./stockRules";

const OPTIONS_KEY = "tamboru.stock.opts";

describe("a dish's stock", () => {
  beforeEach(async () => {
    setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
    await setJSON("tamboru.stock.cache", []);
    await loadStockItems();
    // The dishes cover the different starting points: rendang is uncounted, ayam has 10, teh is
    // empty and sold out, and "new" has neither a category nor a row for the branch.
    await exec(`
      DELETE FROM ms_menu; DELETE FROM ms_branchmenu; DELETE FROM ms_category;
      DELETE FROM tr_kvoprocessqueue;
      INSERT INTO ms_category (id, categoryName, sortOrder) VALUES ('a', 'Utama', 2), ('b', 'Minum', 1);
      INSERT INTO ms_menu (id, menuName, categoryId) VALUES
        ('rendang', 'Rendang', 'a'), ('ayam', 'Ayam', 'a'), ('teh', 'Teh', 'b'), ('new', 'Baru', NULL);
      INSERT INTO ms_branchmenu (branchId, menuId, qty, flagSoldOut) VALUES
        ('B001', 'rendang', NULL, 0), ('B001', 'ayam', 10, 0), ('B001', 'teh', 0, 1)`);
  });

  const options = { trackStock: true, allowSellEmpty: false };
  const rowOf = (menuId: string) =>
    queryFirst("SELECT qty, flagSoldOut AS out FROM ms_branchmenu WHERE menuId = ?", [menuId]);

  // The dish without a category comes first, then the groups by sortOrder, then the names within a
  // group. Ayam therefore stands before Rendang, although it was inserted after it.
  test("is listed by group, with the switches that are stored only on this device", async () => {
    const ayam = { id: "ayam", name: "Ayam", group: "Utama", stock: 10, online: true, track: true };
    const items = await loadStockItems();
    expect(items.map(({ name, stock, online }) => [name, stock, online])).toEqual([
      ["Baru", null, true],
      ["Teh", 0, false],
      ["Ayam", 10, true],
      ["Rendang", null, true],
    ]);
    expect(items).toContainEqual(ayam);
    // The cached 99 must lose against the 10 in the database, while track, which only the cache
    // holds, must survive.
    await cacheStockItems([{ ...ayam, stock: 99, track: false }]);
    expect(await loadStockItems()).toContainEqual({ ...ayam, track: false });
  });

  test("is shown as it was last if the database fails", async () => {
    const items = await loadStockItems();
    await cacheStockItems(items);
    // Without its table the query fails, which leaves only the cache. The table gets its name back
    // before the comparison, so that a failed expectation doesn't break later tests.
    await exec("ALTER TABLE ms_menu RENAME TO away");
    const shown = await loadStockItems();
    await exec("ALTER TABLE away RENAME TO ms_menu");
    expect(shown).toEqual(items);
  });

  // Without a change in number, null must not turn into 0: that would mark the dish as sold out
  // and queue an update. The first piece counts from nothing, so null and 1 give 1, even for
  // "new", which has no row for the branch yet.
  test("stays uncounted when a switch is changed, until staff count the first piece", async () => {
    const rendang = { id: "rendang", online: false, track: true };
    expect(await persistItemStock(rendang, options)).toBeNull();
    expect(await rowOf("rendang")).toEqual({ qty: null, out: 0 });
    expect(await query("SELECT id FROM tr_kvoprocessqueue")).toEqual([]);
    expect((await loadCatalogue()).find(({ id }) => id === "rendang")?.soldOut).toBe(false);
    expect(await persistItemStock(rendang, options, 1)).toBe(1);
    expect(await rowOf("rendang")).toEqual({ qty: 1, out: 0 });
    expect(await persistItemStock({ ...rendang, id: "new" }, options, 1)).toBe(1);
  });

  test("changes from the stored number, not from the one that was shown", async () => {
    const ayam = { id: "ayam", online: false, track: true };
    // The number changes behind the caller's back, and the item that is passed carries no stock.
    // So 7 and 1 give 8, a call without a change leaves 8, and taking away 20 stops at 0 and marks
    // the dish as sold out.
    await run("UPDATE ms_branchmenu SET qty = 7, syncDate = 'known' WHERE menuId = 'ayam'");
    expect(await persistItemStock(ayam, options, 1)).toBe(8);
    expect(await persistItemStock(ayam, options)).toBe(8);
    expect(await persistItemStock(ayam, options, -20)).toBe(0);
    expect(await rowOf("ayam")).toEqual({ qty: 0, out: 1 });
    expect(await query("SELECT DISTINCT tableName, orderID, op FROM tr_kvoprocessqueue")).toEqual([
      { tableName: "ms_branchmenu", orderID: "B001:ayam", op: "update" },
    ]);
  });
});

// While a dish is tracked, its earlier state has no say: it is sold out at 0, unless it is online
// or may be sold when empty. If tracking is off, for all dishes or for this one, the earlier state
// stays, whatever the stock.
test.each([
  // In this order: tracked for all dishes, sold when empty, tracked for this dish, online, stock,
  // sold out before, sold out now.
  [true, false, true, false, 0, false, true],
  [true, false, true, true, 0, true, false],
  [true, false, true, false, 1, true, false],
  [true, true, true, false, 0, true, false],
  [false, false, true, false, 0, false, false],
  [false, false, true, true, 3, true, true],
  [true, true, false, false, 3, true, true],
])(
  "sold out: %j %j %j %j %j %j is %j",
  (trackStock, allowSellEmpty, track, online, stock, before, now) => {
    expect(isSoldOut({ track, online, stock }, { trackStock, allowSellEmpty }, before)).toBe(now);
  },
);

test("a dish that nobody has counted is never low", () => {
  const items = [null, 0, 3, 4].map((stock) => ({ stock }));
  // Returns the mark of each of the four items, followed by the number of warnings.
  const marks = (lowWarn: boolean, lowLimit: string) => {
    const options = { lowWarn, lowLimit };
    return [
      ...items.map((item) => stockWarning(item, options)),
      countStockWarnings(items, options),
    ];
  };
  // The limit itself still counts as low: with "3", a stock of 3 is marked and 4 isn't. An empty
  // limit marks nothing as low. With lowWarn off the empty dish keeps its mark, but the number of
  // warnings is 0.
  expect(marks(true, "3")).toEqual([null, "empty", "low", null, 2]);
  expect(marks(true, "")).toEqual([null, "empty", null, null, 1]);
  expect(marks(false, "3")).toEqual([null, "empty", null, null, 0]);
});

test("a changed option doesn't touch the merchant's settings in the same record", async () => {
  await setJSON(OPTIONS_KEY, { lowLimit: "12", thresholdSyncedAt: "today" });
  expect(await loadStockOptions()).toEqual({
    trackStock: true,
    lowWarn: true,
    lowLimit: "12",
    allowSellEmpty: false,
    onlineSync: true,
  });
  // Both changes start at once on the same record. If each wrote back what it had read at the
  // start, one of the switches would be lost.
  await Promise.all([
    changeStockOptions({ lowWarn: false }),
    changeStockOptions({ allowSellEmpty: true }),
  ]);
  // Only the changed switches are added. Defaults such as trackStock are filled in on loading and
  // don't get stored here.
  expect(await getJSON(OPTIONS_KEY)).toEqual({
    lowLimit: "12",
    thresholdSyncedAt: "today",
    lowWarn: false,
    allowSellEmpty: true,
  });
});

describe("the stock count", () => {
  let backend: DemoBackend;
  beforeEach(async () => {
    backend = await connectDevice();
    signIn(backend);
  });
  afterEach(() => backend.close());

  const ITEMS = "api/v1/terminals/{id}/stock-counts/{countId}/items";
  // Prepares the merchant's items for the next request. Their ids count up from 11 in the order of
  // the names, and none has a quantity yet.
  const serverItems = (...names: string[]) =>
    backend.answerNext(`GET ${ITEMS}`, {
      body: {
        data: { items: names.map((name, i) => ({ itemType: "MENU", itemId: 11 + i, name })) },
      },
    });
  const listSentQuantities = () =>
    backend.requests
      .filter(({ method }) => method === "PUT")
      .map(({ body }) => body as Record<string, unknown>)
      .map(({ itemId, countedQty }) => [itemId, countedQty]);

  // Names match without regard to case and outer spaces, and the first of two equal names wins, so
  // item 12 is never used. Dishes 1 and 3 both go to item 11, with 5 and then 7. Teh fails with
  // the 500, Kopi is skipped as unknown, and Rendang has no stock and appears in no total.
  test("is sent for the merchant's dishes with the same names", async () => {
    serverItems("nasi goreng", "Nasi Goreng", "Teh", "Rendang");
    backend.answerNext(`PUT ${ITEMS}`, { body: { data: { countedQty: 5 } } });
    backend.answerNext(`PUT ${ITEMS}`, { status: 500 });
    backend.answerNext(`PUT ${ITEMS}`, { body: { data: { countedQty: 7 } } });
    const counted = [
      { id: "1", name: "Nasi Goreng ", stock: 5 },
      { id: "2", name: "Teh", stock: 2 },
      { id: "3", name: "NASI GORENG", stock: 7 },
      { id: "4", name: "Kopi", stock: 1 },
      { id: "5", name: "Rendang", stock: null },
    ];
    const result = { countId: 1, submitted: 2, skipped: 1, failed: 1 };
    expect(await pushStockCount(" 11 ", counted)).toEqual(result);
    expect(listSentQuantities()).toEqual([
      [11, 5],
      [13, 2],
      [11, 7],
    ]);
  });

  // The requests for a, b and c get no answer, so d and e are counted as failed without being
  // sent, which makes five. The two unknown names are skipped and don't affect the row of
  // unanswered requests.
  test("stops after three requests without an answer", async () => {
    const names = ["a", "b", "c", "d", "e"];
    serverItems(...names);
    backend.answerAlways(`PUT ${ITEMS}`, { drop: "before" });
    const counted = ["other", ...names, "another"].map((name) => ({ id: name, name, stock: 1 }));
    expect(await pushStockCount("11", counted)).toMatchObject({
      submitted: 0,
      skipped: 2,
      failed: 5,
    });
    // The set compares which dishes were tried, not how many requests each of them took.
    expect(new Set(listSentQuantities().map(([id]) => id))).toEqual(new Set([11, 12, 13]));
  });

  // The message names the step that failed, then the status, or "offline" if no answer came. An
  // accepted creation without an id is an error too, as there would be no count to send to. The
  // list of dishes is empty, so the failure must come from the preparation.
  test.each([
    ["GET api/v1/terminals/{id}/stock-counts/current", { status: 503 }, "current:503"],
    ["GET api/v1/terminals/{id}/stock-counts/current", { drop: "before" }, "current:offline"],
    ["POST api/v1/terminals/{id}/stock-counts", { body: { data: {} } }, "create:empty"],
    [`GET ${ITEMS}`, { status: 404 }, "items:404"],
  ] as const)("fails if %s answers %j", async (route, answer, message) => {
    backend.answerAlways(route, answer);
    await expect(pushStockCount("11", [])).rejects.toThrow(message);
  });
});
