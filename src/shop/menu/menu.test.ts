import { exec, initDb } from "../../base/db/database";
import { setTerminal } from "../../session/binding";
import { setCustomBaseUrl, setServerEnv } from "../../session/server";
import { categoryOfGroup } from "./categories";
import { FALLBACK_MENU } from "./fallbackMenu";
import { loadCatalogue } from "./loadCatalogue";
import { countCartByCategory, findDishes, toMenuView } from "./menuView";

beforeAll(async () => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await initDb();
  await exec(`
    DELETE FROM ms_menu; DELETE FROM ms_branchmenu; DELETE FROM ms_category;
    INSERT INTO ms_category (id, categoryName) VALUES ('a', 'Favorit'), ('b', 'Minuman Dingin');
    INSERT INTO ms_menu (id, menuName, categoryId, price, flagActive) VALUES
      ('1', 'Es Kopi', 'a', 24000.4, 1), ('401', 'Flat White', 'Snack', 6, 1),
      ('9', NULL, 'b', NULL, 1), ('8', 'Off', 'a', 1, 0);
    INSERT INTO ms_branchmenu (branchId, menuId, flagSoldOut) VALUES
      ('B001', '1', 1), ('B004', '401', 0)`);
});

const item = { tags: [], soldOut: false };

test("with a backend, a till offers only the dishes of its own branch", async () => {
  const ownDishes = [
    {
      ...item,
      id: "1",
      name: "Es Kopi",
      price: 24000,
      category: "Favorit",
      soldOut: true,
      fav: true,
    },
    { ...item, id: "9", name: "9", price: 0, category: "Makanan" },
  ];
  expect(await loadCatalogue()).toHaveLength(3);
  setCustomBaseUrl("http://127.0.0.1:1");
  setServerEnv("custom");
  expect(await loadCatalogue()).toEqual(ownDishes);
});

test.each([
  ["Snack", "Snack"],
  ["C03", "Minuman"],
  ["Makanan Ringan", "Makanan"],
  [" Pasta ", "Pasta"],
  ["Minuman Dingin", "Makanan"],
  ["", "Makanan"],
])("the merchant's group %j is found under %s", (group, category) => {
  expect(categoryOfGroup(group)).toBe(category);
});

test("the search looks through the chosen category", () => {
  const menu = toMenuView(FALLBACK_MENU, true);
  const findIds = (category: string, sub: string, search: string) =>
    findDishes(menu, { category, sub, search }).map(({ id }) => id);
  expect(findIds("Favorit", "", "")).toEqual(["p1", "p6", "p7", "p11"]);
  expect(findIds("Minuman", "Coffee", " KOPI h")).toEqual(["p8"]);
  expect(findIds("Makanan", "", "kopi")).toEqual([]);
  expect(menu.counts.get("Minuman")).toBe(5);
  const lines = [
    { id: "p7", name: "", basePrice: 0, qty: 3 },
    { id: "p8", name: "", basePrice: 0, qty: 1, voided: true },
    { id: "custom-1", name: "", basePrice: 0, qty: 1 },
  ];
  expect([...countCartByCategory(menu, lines)]).toEqual([["Minuman", 3]]);
});

test("a menu without favourites has only the merchant's groups", () => {
  const menu = toMenuView([{ ...item, id: "1", name: "Es", price: 1, category: "Snack" }]);
  expect(menu.categories).toEqual([{ name: "Snack", subs: [] }]);
});
