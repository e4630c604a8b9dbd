import { exec, initDb, queryFirst } from "../../base/db/database";
import { unitPictureCache } from "../../platform/pictureCache.unit";
import { setTerminal } from "../../session/binding";
import { downloadImage, loadManagedMenu, persistMenu } from "./managedMenu";
import { subscribeMenuChanges } from "./menuChanges";

beforeEach(async () => {
  setTerminal({ terminalCode: "T01", branchId: "B004", branchName: "Fitzroy" });
  await initDb();
  await exec(`
    DELETE FROM ms_menu; DELETE FROM ms_branchmenu; DELETE FROM ms_category;
    DELETE FROM tr_kvoprocessqueue;
    INSERT INTO ms_category (id, categoryName) VALUES ('a', 'Coffee');
    INSERT INTO ms_menu (id, menuName, categoryId, price, imageUrl, flagActive) VALUES
      ('1', 'Flat White', 'a', 4.5, ' https://shop.example/1.jpg ', NULL),
      ('2', '', 'gone', NULL, NULL, 1), ('3', 'Off', 'a', 1, NULL, 0), ('4', 'Toast', NULL, 6, 'x', 1);
    INSERT INTO ms_branchmenu (branchId, menuId, qty, stationId, syncDate) VALUES
      ('B004', '1', NULL, 'bar', 'known'), ('B004', '4', 3, NULL, 'known')`);
});

test("lists the dishes of this branch", async () => {
  const soldOut = false;
  expect(await loadManagedMenu()).toEqual([
    {
      id: "1",
      name: "Flat White",
      group: "Coffee",
      price: 4.5,
      soldOut,
      imageUrl: "https://shop.example/1.jpg",
    },
    { id: "2", name: "2", group: "gone", price: 0, soldOut, imageUrl: "" },
    { id: "4", name: "Toast", group: "", price: 6, soldOut, imageUrl: "x" },
  ]);
});

test("a dish that is sold out keeps its price, its stock and its station", async () => {
  const onChange = jest.fn();
  const stop = subscribeMenuChanges(onChange);
  const before = await queryFirst("SELECT * FROM ms_menu WHERE id = '1'");
  await persistMenu("1", true);
  await persistMenu("2", true);
  await persistMenu("4", true);
  await persistMenu("4", false);
  stop();
  expect(onChange).toHaveBeenCalledTimes(4);
  expect(await queryFirst("SELECT * FROM ms_menu WHERE id = '1'")).toEqual(before);
  const rowOf = (id: string) =>
    queryFirst("SELECT qty, stationId, flagSoldOut AS out FROM ms_branchmenu WHERE menuId = ?", [
      id,
    ]);
  expect(await rowOf("1")).toEqual({ qty: null, stationId: "bar", out: 1 });
  expect(await rowOf("2")).toEqual({ qty: null, stationId: null, out: 1 });
  expect(await rowOf("4")).toEqual({ qty: 3, stationId: null, out: 0 });
});

test("loading a picture doesn't change the dish", async () => {
  // The merchant has marked the dish as sold out while the list was open.
  await exec("UPDATE ms_branchmenu SET flagSoldOut = 1");
  unitPictureCache.asked = [];
  expect(await downloadImage("1")).toBe(true);
  expect(await downloadImage("2")).toBe(false);
  expect(unitPictureCache.asked).toEqual(["https://shop.example/1.jpg"]);
  expect((await loadManagedMenu())[0]?.soldOut).toBe(true);
  expect(await queryFirst("SELECT id FROM tr_kvoprocessqueue")).toBeNull();
});
