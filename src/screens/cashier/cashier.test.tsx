import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceEventEmitter, Dimensions, StyleSheet } from "react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { showKeyboard } from "../../../tests/unit/showKeyboard";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb, query, run } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { pressSystemBack } from "../../platform/systemBack.unit";
import { getTerminal, setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { saveSession } from "../../session/session";
import { subscribeDisplay } from "../../shop/displays/displayBus";
import { persistMenu } from "../../shop/menu/managedMenu";
import { getOpenBill } from "../../shop/orders/openBill";
import type { CashierParams } from "../../shop/orders/params";
import { listSavedBills } from "../../shop/orders/savedBills";
import { storeBill } from "../../shop/orders/storeBill";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import { saveUnsavedOrder } from "../../shop/orders/unsavedOrder";
import { DELIVERY_FEE_KEY, STOCK_OPTIONS_KEY } from "../../shop/posConfig/keys";
import type { CartLine } from "../../shop/sales/cartLine";
import { saveSale } from "../../shop/sales/saleWriter";
import * as approval from "../../staff/access/approveAction";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { navigationRef, openCashierScreen, openRoute, startNewOrder } from "../navigation";

const pause = (ms = 80) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole("button", { name }));
const currentRoute = () => navigationRef.getCurrentRoute();

beforeAll(async () => {
  setLang("en");
  setDeviceRole("kasir");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await Promise.all([initDb(), whenRestored()]);
  await exec(`
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026');
    DELETE FROM ms_menu;
    INSERT INTO ms_category (id, categoryName) VALUES ('c', 'Makanan');
    INSERT INTO ms_menu (id, menuName, categoryId, price) VALUES ('m1', 'Soto', 'c', 15000);
    INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES
      ('v', 'HEMAT', 5000, 9, 'available')`);
});
beforeEach(async () => {
  await exec("DELETE FROM tr_draftorder");
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
      <AppAlertHost />
    </DeviceScreen>,
  );
  await pause(150);
});

async function openCashier(params?: CashierParams) {
  act(() => openRoute("Cashier", params));
  // Waits until taps aren't blocked any more: they are for a moment after a screen has opened.
  await pause(350);
}

/** Fills in the open approval dialog as a supervisor would, and approves. */
async function approveAsSupervisor(reason: string) {
  const answer = jest.spyOn(approval, "approveAction").mockResolvedValue({
    ok: true,
    approval: { supervisorUserId: "9", action: "cancel", refId: "" },
  });
  fireEvent.changeText(screen.getByLabelText(/^BE terminal ID/), "1");
  fireEvent.changeText(screen.getByLabelText("Supervisor ID (numeric)"), "9");
  fireEvent.changeText(screen.getByLabelText(/^Approval reason/), reason);
  fireEvent.changeText(screen.getByLabelText("Supervisor PIN"), "4829");
  press("Approve");
  await pause(150);
  answer.mockRestore();
}

const soto: CartLine = { id: "m1", name: "Soto", basePrice: 15000, qty: 1 };
const rendang: CartLine = { id: "m7", name: "Rendang", basePrice: 45000, qty: 1 };

test("each of several quick taps counts, and a double press of Saved saves one bill", async () => {
  await openCashier();
  press("Soto, Add Menu");
  for (let tap = 0; tap < 4; tap += 1) press("Soto +");
  screen.getByRole("button", { name: /Count 5, Rp 78.800$/ });
  const saved = screen.getByRole("button", { name: "Saved" });
  fireEvent.press(saved);
  fireEvent.press(saved);
  await pause();
  expect(await listSavedBills()).toMatchObject([{ items: [{ qty: 5 }], salesNum: /-0001-/ }]);
});

test.each(["Cashier", "CartDetail"] as const)(
  "on %s, a sold dish of a partly paid order is voided once a supervisor approves, who sees the refund",
  async (route) => {
    const salesNum = `S-${route}`;
    const payments = [{ method: "cash", amount: 50_000 }];
    const sale = { salesNum, clientId: route, method: "cash", grandTotal: 60_000, payments };
    await saveSale({ ...sale, items: [soto, rendang] });
    await openCashier({ loadItems: [soto, rendang], salesNum });
    if (route === "CartDetail") {
      act(() => openRoute(route));
      await pause(350);
    }
    press("Soto −");
    await pause();
    expect(getOpenBill()?.lines).toHaveLength(2);
    screen.getByText(/Back to the guest: Rp 5.000/);
    await approveAsSupervisor("Tumpah");
    screen.getByText(/Back to the guest: Rp 5.000/);
    press("Close");
    const read = "SELECT menuName, reasonId, userId FROM tr_cancelmenu WHERE salesNum = ?";
    expect(await query(read, [salesNum])).toEqual([
      { menuName: "Soto", reasonId: "Tumpah", userId: "9" },
    ]);
  },
);

test("a sold dish isn't voided if its refund changes during the approval, and the new one is shown", async () => {
  const payments = [{ method: "cash", amount: 50_000 }];
  const sale = { salesNum: "S-late", clientId: "late", method: "cash", grandTotal: 60_000 };
  await saveSale({ ...sale, payments, items: [soto, rendang] });
  await openCashier({ loadItems: [soto, rendang], salesNum: "S-late" });
  press("Soto −");
  await pause();
  screen.getByText(/Back to the guest: Rp 5.000/);
  await exec(`INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount)
    VALUES ('late', 'S-late', 'cash', 4000)`);
  await approveAsSupervisor("Tumpah");
  screen.getByText(/Back to the guest: Rp 9.000/);
  expect(await query("SELECT id FROM tr_cancelmenu WHERE salesNum = 'S-late'")).toEqual([]);
});

test("a saved bill whose dishes are in an unpaid sale can't be deleted, and removing a dish needs an approval", async () => {
  const left = { items: [soto], grandTotal: 15_000 };
  await saveSale({ salesNum: "S-moved", clientId: "moved", method: "cash", ...left });
  await run("UPDATE tr_saleshead SET status = 'open', paidAmount = 0 WHERE salesNum = 'S-moved'");
  await storeBill({ title: "A1", mode: "DINE IN", salesNum: "S-moved", items: [soto] });
  act(() => openRoute("LoadOrder"));
  await screen.findByText("S-moved");
  expect(screen.queryByText("Delete")).toBeNull();
  press("Load");
  await pause(350);
  press("Soto −");
  await pause();
  screen.getByText(/^Voided: Rp 15\.000/);
});

test("in a partly paid order, quick taps remove only unsold dishes without an approval", async () => {
  const payments = [{ method: "cash", amount: 10_000 }];
  const sale = {
    salesNum: "S-taps",
    clientId: "taps",
    method: "cash",
    grandTotal: 60_000,
    payments,
  };
  await saveSale({ ...sale, items: [soto, rendang] });
  await openCashier({ loadItems: [{ ...soto, qty: 3 }, rendang], salesNum: "S-taps" });
  for (let tap = 0; tap < 3; tap += 1) press("Soto −");
  await pause();
  expect(getOpenBill()?.lines).toMatchObject([{ qty: 1 }, { qty: 1 }]);
  screen.getByText(/^Voided: Rp 15\.000/);
});

test("a dish that sells out during an order can't be added again", async () => {
  await openCashier({ loadItems: [soto] });
  act(() => openRoute("CartDetail"));
  await pause(350);
  press("Soto +");
  await act(() => persistMenu("m1", true));
  await pause();
  screen.getByText(/^SOLD OUT/);
  press("Soto +");
  expect(getOpenBill()?.lines).toMatchObject([{ qty: 2 }]);
  await persistMenu("m1", false);
});

test.each([1280, 400])(
  "at width %d, the menu marks a sold-out dish that is on the bill, even if it can still be sold",
  async (width) => {
    const window = { width, height: 800, scale: 1, fontScale: 1 };
    act(() => Dimensions.set({ window, screen: window }));
    await openCashier({ loadItems: [soto] });
    // Phones have no card with this label.
    const readFrame = () =>
      StyleSheet.flatten(screen.queryByLabelText("Soto")?.props.style)?.borderColor;
    const frame = readFrame();
    await act(() => persistMenu("m1", true));
    for (const allowSellEmpty of [false, true]) {
      await setJSON(STOCK_OPTIONS_KEY, { allowSellEmpty });
      await act(refreshTillSettings);
      await pause();
      screen.getByText("SOLD OUT");
      expect(readFrame()).toBe(frame);
    }
    await setJSON(STOCK_OPTIONS_KEY, {});
    await persistMenu("m1", false);
  },
);

test("a saved bill replaces unsaved dishes only if the cashier confirms, and then completely", async () => {
  await openCashier({ table: "A1", memberId: "MC42", voucher: { code: "OLD", amount: 25000 } });
  press("Soto, Add Menu");
  const before = getOpenBill();
  const other = { loadItems: [rendang], salesNum: "N1", table: "B2" };
  for (const answer of ["Cancel", "Cancel", "Load"]) {
    expect(getOpenBill()).toEqual(before);
    await openCashier({ ...other });
    screen.getByText(/current cart \(1 items\)/);
    press(answer);
  }
  expect(getOpenBill()).toMatchObject({
    lines: [rendang],
    salesNum: "N1",
    table: "B2",
    guests: { memberId: "" },
    voucher: null,
  });
  await openCashier({ ...other });
  expect(screen.queryByText(/current cart/)).toBeNull();
  // The open bill has no unsaved changes, so nothing is lost and the cashier isn't asked.
  await openCashier({ loadItems: [], table: "A3" });
  expect(screen.queryByText(/current cart/)).toBeNull();
  expect(getOpenBill()).toMatchObject({ lines: [], table: "A3" });
});

test("an order that is saved and then loaded keeps its latest dishes", async () => {
  const saved = { loadItems: [soto], salesNum: "N1" };
  await openCashier(saved);
  press("Soto +");
  await openCashier({ ...saved });
  press("Save It First, Then Load");
  await pause();
  expect(screen.queryByText(/current cart/)).toBeNull();
  expect(getOpenBill()?.lines).toMatchObject([{ id: "m1", qty: 2 }]);
  expect(await listSavedBills()).toMatchObject([{ items: [{ qty: 2 }] }]);
});

test("another order can replace the open one even if the device can't create order numbers", async () => {
  const terminal = getTerminal();
  await openCashier({ loadItems: [] });
  press("Soto, Add Menu");
  await openCashier({ loadItems: [], table: "A3" });
  setTerminal({ ...terminal, terminalCode: "" });
  press("Save It First, Then Load");
  await pause();
  setTerminal(terminal);
  expect(getOpenBill()).toMatchObject({ lines: [], table: "A3" });
  expect(await listSavedBills()).toMatchObject([{ items: [{ id: "m1" }] }]);
});

test("opening the saved bills with an empty bill saves nothing and uses no order number", async () => {
  await openCashier({ loadItems: [soto] });
  press("Soto −");
  press("Saved");
  await pause();
  expect(currentRoute()).toMatchObject({ name: "LoadOrder", params: undefined });
  expect(await listSavedBills()).toEqual([]);
  expect(getOpenBill()?.salesNum).toBe("");
});

test("the open list of saved orders shows the last run's unsaved order once the start has saved it", async () => {
  await setJSON("tamboru.unsavedOrder", { title: "Budi", mode: "TAKE AWAY", items: [soto] });
  act(() => openRoute("LoadOrder"));
  await screen.findByText(/No saved transactions yet/);
  await act(saveUnsavedOrder);
  await screen.findByText("Budi");
});

test.each(["DineIn", "CartDetail"] as const)(
  "a saved order without dishes is deleted when the cashier saves it on %s and confirms",
  async (route) => {
    await storeBill({ title: "A1", mode: "DINE IN", table: "A1", salesNum: "N1", items: [soto] });
    await openCashier({ loadItems: [soto], salesNum: "N1", table: "A1" });
    press("Soto −");
    act(() => openRoute(route));
    await pause(350);
    for (const [answer, left] of [
      ["Cancel", 1],
      ["Delete", 0],
    ] as const) {
      press("Save");
      await pause();
      screen.getByText('Delete "A1"?');
      press(answer);
      await pause();
      expect(await listSavedBills()).toHaveLength(left);
    }
    expect(getOpenBill()).toMatchObject({ salesNum: "", table: "" });
  },
);

test("a voucher code that is still being looked up doesn't replace a voucher chosen meanwhile", async () => {
  await openCashier({ voucherCode: "hemat" });
  expect(getOpenBill()?.voucher).toEqual({ code: "HEMAT", amount: 5000 });
  const chosen = { code: "TEN", amount: 10 };
  act(() => openRoute("Cashier", { voucherCode: "unknown" }));
  act(() => openRoute("Cashier", { voucher: chosen }));
  await pause();
  expect(getOpenBill()?.voucher).toBe(chosen);
});

test.each([
  ["was used by another order", "S-other", "burn", null],
  ["was used by this order's first guest", "S-own", "burn", "ONCE"],
  ["was redeemed for this order before its payment", null, "early", "ONCE"],
  ["the backend once reported as used", "S-other", "rejected", "ONCE"],
])("a saved order is opened with a voucher that %s", async (_, salesNum, status, left) => {
  await exec(`
    INSERT OR REPLACE INTO ms_voucher (id, voucherCode, amount, quota, status)
      VALUES ('once', 'ONCE', 5000, 0, 'used');
    DELETE FROM tr_salesvoucherusage`);
  await run(
    "INSERT INTO tr_salesvoucherusage (id, salesNum, voucherCode, status) VALUES ('u', ?, 'once', ?)",
    [salesNum, status],
  );
  const voucher = { code: "ONCE", amount: 5000 };
  await openCashier({ loadItems: [soto], salesNum: "S-own", voucher });
  expect(getOpenBill()?.voucher?.code ?? null).toBe(left);
  expect(screen.queryAllByText("Code ONCE is already used.")).toHaveLength(left ? 0 : 1);
});

test("a new takeaway order gets the merchant's delivery fee", async () => {
  await setJSON(DELIVERY_FEE_KEY, { base: 10000 });
  await openCashier({ mode: "TAKE AWAY" });
  expect(getOpenBill()?.ongkir).toBe(10000);
  act(startNewOrder);
  await pause();
  expect(getOpenBill()).toMatchObject({ mode: "DINE IN", ongkir: 0 });
});

test("the delivery fee can be typed on the cart detail screen, and changed there", async () => {
  await openCashier({ loadItems: [soto], mode: "DELIVERY", ongkir: 0 });
  act(() => openRoute("CartDetail"));
  await pause(350);
  for (const [link, fee] of [
    ["Enter", 12_000],
    ["Edit", 9_000],
  ] as const) {
    press(link);
    fireEvent.changeText(screen.getByLabelText(/^Amount/), String(fee));
    fireEvent.press(screen.getAllByRole("button", { name: "Save" }).at(-1) as never);
    expect(getOpenBill()?.ongkir).toBe(fee);
    await pause(350);
  }
});

test("changes on the cart detail screen also change the bill on the cashier screen", async () => {
  await openCashier({ loadItems: [soto, { ...rendang, qty: 2 }] });
  press(/^View Order/);
  await pause();
  press("Delete Soto");
  press("Rendang +");
  press("Save");
  await pause();
  expect(await listSavedBills()).toMatchObject([{ items: [{ id: "m7", qty: 3 }] }]);
  expect(getOpenBill()).toMatchObject({ lines: [{ id: "m7", qty: 3 }], salesNum: /^TRX/ });
});

test.each(["Cashier", "CartDetail", "DineIn"] as const)(
  "after an order is saved, the customer display shows it only when it is opened again: %s",
  async (route) => {
    act(() => saveSession({ userId: "2", username: "bima" }));
    const phone = Dimensions.get("window");
    const wide = { ...phone, width: 1280, height: 800 };
    act(() => Dimensions.set({ window: wide }));
    const shown: unknown[] = [];
    const stop = subscribeDisplay((event) => shown.push("items" in event && event.items.length));
    await openCashier({ loadItems: [soto], salesNum: "N9", table: "A1" });
    await pause(400);
    expect(shown.at(-1)).toBe(1);
    if (route !== "Cashier") act(() => openRoute(route));
    await pause(350);
    press("Save");
    await pause(500);
    expect(shown.at(-1)).toBe(0);
    press(/^Load/);
    await pause(500);
    expect(shown.at(-1)).toBe(1);
    stop();
    act(() => Dimensions.set({ window: phone }));
  },
);

test("Back never discards an order, and starting a new order saves the old one", async () => {
  await openCashier();
  press("Soto, Add Menu");
  act(() => void pressSystemBack());
  expect(currentRoute()?.name).toBe("Cashier");
  act(startNewOrder);
  await pause();
  expect(getOpenBill()?.lines).toEqual([]);
  expect(await listSavedBills()).toMatchObject([{ items: [{ id: "m1" }] }]);
  act(() => void pressSystemBack());
  expect(currentRoute()?.name).toBe("Dashboard");
});

test("an order without dishes doesn't pass its table on to the next guests", async () => {
  await openCashier({ loadItems: [], table: "A5", customer: "Budi" });
  act(openCashierScreen);
  await pause(350);
  expect(getOpenBill()).toMatchObject({ table: "", guests: { customer: "" } });
  await openCashier({ table: "A5" });
  press("Soto, Add Menu");
  act(openCashierScreen);
  await pause();
  expect(getOpenBill()).toMatchObject({ table: "A5", lines: [{ id: "m1" }] });
});

test("the search for one table's guests doesn't hide the menu from the next guests", async () => {
  await openCashier({ table: "A1" });
  press("Search menu...");
  fireEvent.changeText(screen.getByPlaceholderText("Search menu..."), "teh");
  await screen.findByText("No matching menus.");
  await openCashier({ table: "A2" });
  screen.getByRole("button", { name: "Soto, Add Menu" });
});

test("on a small phone, the open keyboard hides the order's total, which would cover the dishes found", async () => {
  await openCashier();
  const moveKeyboard = (event: string, heightLeft = 0) => {
    const height = Dimensions.get("window").height - heightLeft;
    act(() => DeviceEventEmitter.emit(event, { endCoordinates: { height } }));
  };
  moveKeyboard("keyboardDidShow", 302);
  expect(screen.queryByRole("button", { name: /^View Order/ })).toBeNull();
  moveKeyboard("keyboardDidShow", 540);
  screen.getByRole("button", { name: /^View Order/ });
  moveKeyboard("keyboardDidHide");
  screen.getByRole("button", { name: /^View Order/ });
});

test("a discount or price changes only on Save, and closing the editor without it shows a notice", async () => {
  const type = (label: string, text: string) =>
    fireEvent.changeText(screen.getByLabelText(label), text);
  const line = () => getOpenBill()?.lines[0];
  await openCashier({ loadItems: [{ ...soto, discount: 2000 }] });
  press(/^Note/);
  type("Item discount (IDR)", "30000");
  press("Save");
  screen.getByText("Discount exceeds the line value.");
  type("Item discount (IDR)", "3000");
  expect(line()).toMatchObject({ discount: 2000 });
  press("Save");
  expect(line()).toMatchObject({ discount: 3000 });

  press(/^View Order/);
  await pause(350);
  press("Price / note");
  type("Unit price (IDR)", "280");
  press("Close ▴");
  screen.getByText("Rp 280 wasn't saved, so it doesn't count.");
  press("Close");
  expect(line()).toMatchObject({ basePrice: 15_000 });
  press("Price / note");
  type("Unit price (IDR)", "12000");
  fireEvent.press(screen.getAllByRole("button", { name: "Save" })[0] as never);
  expect(line()).toMatchObject({ basePrice: 12_000, discount: 3000 });
  expect(screen.queryByText(/wasn't saved/)).toBeNull();
});

test.each([
  [1280, "Cashier", [undefined, true]],
  [400, "CartDetail", [undefined, true]],
  [400, "Cashier", [true, undefined]],
] as const)(
  "at width %d, %s voids the chosen one of two equal dishes",
  async (width, route, voided) => {
    const window = { width, height: 800, scale: 1, fontScale: 1 };
    act(() => Dimensions.set({ window, screen: window }));
    await openCashier({ loadItems: [soto, { ...soto, note: "Pedas" }] });
    if (route === "CartDetail") {
      act(() => openRoute(route));
      await pause(350);
    }
    const editButtons = screen.getAllByRole("button", { name: /Note|Price/ });
    fireEvent.press(editButtons.at(-1) as never);
    press(/^Void/);
    await pause();
    await approveAsSupervisor("Salah");
    expect(getOpenBill()?.lines.map((line) => line.voided)).toEqual(voided);
  },
);

test("opening another bill closes the line editor of the previous one", async () => {
  await openCashier({ loadItems: [soto], table: "A1" });
  press(/^Note/);
  await openCashier({ loadItems: [{ ...soto, discount: 1000 }], table: "A2" });
  expect(getOpenBill()).toMatchObject({ table: "A2" });
  expect(screen.queryByLabelText("Item discount (IDR)")).toBeNull();
});

test("the bill shows its member and the typed customer name", async () => {
  await exec("INSERT INTO ms_member (id, memberName) VALUES ('MC42', 'Sari Dewi')");
  const tablet = { width: 1280, height: 800, scale: 1, fontScale: 1 };
  act(() => Dimensions.set({ window: tablet, screen: tablet }));
  await openCashier({ loadItems: [soto], memberId: "MC42" });
  screen.getByText("DINE IN - 1 items - Sari Dewi");
  const field = () => screen.getByLabelText("Notes / customer name");
  fireEvent.changeText(field(), "Budi");
  expect(field().props.value).toBe("Budi");
  expect(getOpenBill()?.guests).toMatchObject({ customer: "Budi", memberId: "MC42" });
  screen.getByText("DINE IN - 1 items - Sari Dewi · Budi");
  press("Save");
  await pause();
  screen.getByText("DINE IN · Sari Dewi · Budi");
});

test("beside a typed discount, the first tap on the note of another dish only hides the keyboard", async () => {
  const tablet = { width: 1280, height: 800, scale: 1, fontScale: 1 };
  act(() => Dimensions.set({ window: tablet, screen: tablet }));
  await openCashier({ loadItems: [soto, rendang] });
  const edit = (name: string) => press(new RegExp(`^${name}: `));
  edit("Soto");
  showKeyboard();
  edit("Rendang");
  edit("Soto");
  fireEvent.changeText(screen.getByLabelText("Item discount (IDR)"), "3000");
  showKeyboard();
  edit("Rendang");
  screen.getByDisplayValue("3.000");
  edit("Rendang");
  screen.getByText(/wasn't saved/);
  press("Close");
});

test("a half-typed delivery fee survives a rotation of the tablet", async () => {
  const setWindowSize = (width: number, height: number) => {
    const window = { width, height, scale: 1, fontScale: 1 };
    act(() => Dimensions.set({ window, screen: window }));
  };
  setWindowSize(1280, 800);
  await openCashier({ loadItems: [soto] });
  act(() => openRoute("CartDetail"));
  await pause(350);
  press("Enter");
  const fee = () => screen.getByLabelText("Amount (IDR)");
  fireEvent.changeText(fee(), "15000");
  setWindowSize(800, 1280);
  expect(fee().props.value).toBe("15.000");
});

test("without an open shift, the cashier screen only offers to open one", async () => {
  await exec("UPDATE tr_shiftlog SET status = 'closed', clockOut = '2026'");
  await exec("INSERT INTO tr_shiftlog (id, branchId, status) VALUES ('t', 'B002', 'open')");
  await openCashier();
  press("Open Shift");
  await pause();
  expect(currentRoute()?.name).toBe("Shift");
});
