import { act, fireEvent, render, screen, within } from "@testing-library/react-native";
import { Dimensions } from "react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectTill } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { exec, initDb, queryFirst } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { unitPictureCache } from "../../platform/pictureCache.unit";
import { setDeviceRole } from "../../session/device/deviceRole";
import { notifyMenuChanged } from "../../shop/menu/menuChanges";
import { pullMaster } from "../../sync/pull/pullMaster";
import { openRoute } from "../navigation";

const pause = (ms = 400) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const window = { width: 1280, height: 800, scale: 1, fontScale: 1 };

let backend: DemoBackend;
beforeEach(async () => {
  Dimensions.set({ window, screen: window });
  setLang("en");
  setDeviceRole("kasir");
  backend = await connectTill();
  await initDb();
  await setJSON("tamboru.stock.cache", []);
  await exec(`DELETE FROM ms_menu; DELETE FROM ms_branchmenu; DELETE FROM tr_kvoprocessqueue;
    INSERT INTO ms_menu (id, menuName, price, imageUrl) VALUES
      ('m1', 'Rendang', 45000, 'https://shop.example/1.jpg');
    INSERT INTO ms_branchmenu (branchId, menuId, qty) VALUES ('B001', 'm1', 10)`);
});
afterEach(() => backend.close());

async function openScreen(route: "Stock" | "MenuManagement") {
  render(
    <DeviceScreen size={window}>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
  act(() => openRoute(route));
  await pause(800);
}

const findDishCard = () => within(screen.getByLabelText("Rendang"));
const readStoredStock = () => queryFirst("SELECT qty, flagSoldOut AS out FROM ms_branchmenu");

test("quick taps and a held button change the stored stock, even if some were sold meanwhile", async () => {
  await openScreen("Stock");
  expect(findDishCard().getByText("10")).toBeTruthy();
  // Three dishes were sold since the screen was opened.
  await exec("UPDATE ms_branchmenu SET qty = 7");
  const more = screen.getByLabelText("Rendang +");
  fireEvent.press(more);
  fireEvent.press(more);
  await pause();
  expect(findDishCard().getByText("9")).toBeTruthy();
  fireEvent(more, "longPress");
  await pause(1000);
  fireEvent(more, "pressOut");
  await pause();
  const { qty } = (await readStoredStock()) as { qty: number };
  expect(qty).toBeGreaterThan(12);
  expect(findDishCard().getByText(String(qty))).toBeTruthy();
  await pause();
  expect(await readStoredStock()).toEqual({ qty, out: 0 });
});

test("the result of a stock count stays visible after a pull, until the stock changes", async () => {
  await openScreen("Stock");
  fireEvent.press(screen.getByRole("button", { name: /^Save - / }));
  await screen.findByText(/^Sent/);
  await act(async () => void (await pullMaster(["member"])));
  await pause();
  screen.getByText(/^Sent/);
  fireEvent.press(screen.getByLabelText("Rendang +"));
  expect(screen.queryByText(/^Sent/)).toBeNull();
  await pause();
});

test("a dish that the backend marks as sold out stays so while its picture loads", async () => {
  let load = (_hasLoaded: boolean) => {};
  unitPictureCache.answer = () =>
    new Promise((resolve) => {
      load = resolve;
    });
  await openScreen("MenuManagement");
  await exec("UPDATE ms_branchmenu SET flagSoldOut = 1");
  act(notifyMenuChanged);
  await pause();
  act(() => load(true));
  await pause();
  expect(findDishCard().getByRole("switch")).toBeChecked();
  expect(await readStoredStock()).toEqual({ qty: 10, out: 1 });
  expect(await queryFirst("SELECT id FROM tr_kvoprocessqueue")).toBeNull();
  fireEvent.press(findDishCard().getByRole("switch"));
  await pause();
  expect(await readStoredStock()).toEqual({ qty: 10, out: 0 });
});
