import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { Dimensions, StyleSheet } from "react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { setCachedTipEnabled } from "../../backend/merchant/cachedMerchant";
import { keepOnlyItems, listOutbox, whenRestored } from "../../backend/outbox/outbox";
import { dismissAppAlert } from "../../base/alerts";
import { exec, initDb, query, queryFirst } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { rp } from "../../base/money/format";
import { pressSystemBack } from "../../platform/systemBack.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { changeOpenBill, getOpenBill } from "../../shop/orders/openBill";
import type { PayParams } from "../../shop/orders/params";
import { listSavedBills } from "../../shop/orders/savedBills";
import { storeBill } from "../../shop/orders/storeBill";
import { loadCollected, storeCollected } from "../../shop/payment/collected";
import * as payVoucher from "../../shop/payment/payVoucher";
import type { CartLine } from "../../shop/sales/cartLine";
import { getOrCreatePayChainId } from "../../shop/sales/payChain";
import { persistVoidDb } from "../../shop/voids/voidSale";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { colors } from "../../ui/theme";
import { goBack, navigationRef, openRoute } from "../navigation";

const pause = (ms = 80) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole("button", { name }));
const choose = (name: string | RegExp) => fireEvent.press(screen.getByRole("radio", { name }));
const readRouteNames = () => navigationRef.getRootState()?.routes.map(({ name }) => name);
const readSaleHead = () => queryFirst("SELECT * FROM tr_saleshead");
const readTenders = () =>
  query("SELECT amount, tendered, changeAmount FROM tr_salespayment ORDER BY rowid");

async function openPay(params: PayParams): Promise<void> {
  act(() => openRoute("Pay", params));
  await pause();
}

async function payInCash(): Promise<void> {
  choose(/^Exact amount/);
  press(/^Pay/);
  await pause(200);
}

const rendang: CartLine = { id: "m7", name: "Rendang", basePrice: 50_000, qty: 2 };
const bill = { items: [rendang], total: 100_000, mode: "DINE IN", table: "A3" };

beforeAll(async () => {
  setLang("en");
  setDeviceRole("kasir");
  setCachedTipEnabled(true);
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await Promise.all([initDb(), whenRestored()]);
});
beforeEach(async () => {
  keepOnlyItems([]);
  await exec(`
    DELETE FROM tr_draftorder; DELETE FROM tr_saleshead; DELETE FROM tr_salespayment;
    DELETE FROM tr_salesmenu; DELETE FROM tr_salesmenuextra;
    DELETE FROM tr_salesinfo; DELETE FROM ms_table; DELETE FROM ms_member; DELETE FROM ms_voucher;
    DELETE FROM ms_promotion;
    INSERT INTO ms_table (id, tableNo, status) VALUES ('t', 'A3', 'terisi');
    INSERT INTO ms_member (id, memberName, depositBalance) VALUES
      ('MC1', 'Ayu', 90000), ('MC2', 'Citra', 40000);
    INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES
      ('v', 'LEMBAYUNG', 30000, 1, 'available'), ('w', 'HEMAT10', 9000, 9, 'available')`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
      <AppAlertHost />
    </DeviceScreen>,
  );
  await pause(150);
});

test("a tip, two cash payments and the change are stored and shown with the right amounts", async () => {
  const nasi = { ...rendang, id: "m1", basePrice: 27_500, discount: 1500 };
  await openPay({
    items: [
      { ...nasi, modifiers: [{ name: "Telur", price: 3000 }] },
      { id: "m2", name: "Teh", basePrice: 18_900, qty: 1 },
    ],
    total: 74_100,
    discount: 9340,
    service: 3528,
    tax: 6992,
    rounding: 12,
    mode: "DINE IN",
    voucherCode: "HEMAT10",
  });
  screen.getByText("Voucher applied (Rp 7.840 off) · HEMAT10");
  choose(/^Exact amount/);
  choose("10%");
  screen.getByRole("button", { name: "Pay Rp 81.940 ›" });
  choose(/^Other amount/);
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "30.000");
  press("+ Add");
  choose("Rp 60.000");
  screen.getByText("Change Rp 8.060 - Received Rp 60.000");
  press("Pay Rp 60.000 ›");
  await pause(200);

  expect(await readSaleHead()).toMatchObject({
    subtotal: 78_400,
    discount: 9340,
    voucherAmount: 7840,
    tax: 6992,
    serviceCharge: 3528,
    tip: 7840,
    rounding: 12,
    grandTotal: 81_940,
    paidAmount: 81_940,
    changeAmount: 8060,
    status: "paid",
  });
  expect(await readTenders()).toEqual([
    { amount: 30_000, tendered: 30_000, changeAmount: 0 },
    { amount: 51_940, tendered: 60_000, changeAmount: 8060 },
  ]);
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([
    { cash: 90_000, change: 8060, tipAmount: 7840 },
  ]);
  for (const amount of ["Rp 78.400", "-Rp 7.840", "+Rp 7.840", "Rp 81.940"]) {
    screen.getByText(amount);
  }
});

test("the touch areas of two payments don't overlap", async () => {
  await openPay(bill);
  for (const amount of ["10.000", "20.000"]) {
    choose(/^Other amount/);
    fireEvent.changeText(screen.getByLabelText("Custom amount payment"), amount);
    press("+ Add");
    await pause();
  }
  const [upper, lower] = screen.getAllByRole("button", { name: /^Delete Cash/ });
  const styleOf = (node = upper) => StyleSheet.flatten(node?.props.style) ?? {};
  let rows = upper;
  while (rows?.parent && (!styleOf(rows).gap || styleOf(rows).flexDirection === "row")) {
    rows = rows.parent;
  }
  const hitSlopBetween = upper?.props.hitSlop.bottom + lower?.props.hitSlop.top;
  expect(hitSlopBetween).toBeLessThanOrEqual(styleOf(rows).gap);
});

test("cash payments that add up to the whole amount close the bill", async () => {
  await openPay(bill);
  choose(/^Exact amount/);
  press("+ Add");
  press("Continue Payment - Rp 100.000");
  await pause(200);
  expect(await readSaleHead()).toMatchObject({ status: "paid", paymentMethod: "Tunai" });
  expect(await readTenders()).toEqual([{ amount: 100_000, tendered: 100_000, changeAmount: 0 }]);
});

test("cash that is added before the bill is closed gives the same change as cash that closes it", async () => {
  await openPay({ ...bill, total: 72_500 });
  choose(/^Other amount/);
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "30.000");
  press("+ Add");
  choose("Rp 50.000");
  press("+ Add");
  screen.getByText("Change Rp 7.500 - Received Rp 80.000");
  press("Continue Payment - Rp 72.500");
  await pause(200);
  expect(await readSaleHead()).toMatchObject({ paidAmount: 72_500, changeAmount: 7500 });
  expect(await readTenders()).toEqual([
    { amount: 30_000, tendered: 30_000, changeAmount: 0 },
    { amount: 42_500, tendered: 50_000, changeAmount: 7500 },
  ]);
  expect(listOutbox().find(({ kind }) => kind === "order")?.payload).toMatchObject({
    cash: 80_000,
    change: 7500,
  });
  screen.getByLabelText("Change Rp 7.500");
});

async function payUnsavedOrder(salesNum = ""): Promise<void> {
  await exec("UPDATE ms_table SET status = 'kosong'");
  act(() => openRoute("Cashier", { table: "A3", loadItems: [rendang], salesNum }));
  await pause();
  await openPay({ ...bill, salesNum });
  choose(/^Other amount/);
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "60.000");
  press("+ Add");
}

async function expectOneSale(clientId: unknown): Promise<void> {
  expect(await query("SELECT status, paidAmount, client_id FROM tr_saleshead")).toEqual([
    { status: "paid", paidAmount: 100_000, client_id: clientId },
  ]);
  expect(await listSavedBills()).toEqual([]);
  expect(await queryFirst("SELECT status FROM ms_table")).toEqual({ status: "kosong" });
}

test.each([
  ["without a number", ""],
  ["with a number from splitting the bill", "N7"],
])(
  "an order %s is kept with its first cash payment if the app ends right after it",
  async (_, orderNumber) => {
    await payUnsavedOrder(orderNumber);
    await pause(200);
    const [saved, ...otherBills] = await listSavedBills();
    const { salesNum = "" } = saved ?? {};
    expect([saved, otherBills]).toMatchObject([{ table: "A3", items: [rendang] }, []]);
    expect(await queryFirst("SELECT status FROM ms_table")).toEqual({ status: "terisi" });
    const clientId = await getOrCreatePayChainId(salesNum);

    screen.unmount();
    render(
      <DeviceScreen>
        <GuardedStacks loggedIn bound />
      </DeviceScreen>,
    );
    await pause(150);
    await openPay({ ...bill, salesNum });
    choose("Rp 50.000");
    press("Pay Rp 50.000 ›");
    await pause(200);
    screen.getByLabelText("Change Rp 10.000");
    await expectOneSale(clientId);
  },
);

test("if the cashier completes the payment right after the first cash, the order is stored as one sale", async () => {
  await payUnsavedOrder();
  await payInCash();
  await expectOneSale(expect.any(String));
});

test("going back after the first cash returns to the saved order", async () => {
  await payUnsavedOrder();
  press("Back");
  press("Yes, cancel");
  await pause(200);
  expect(readRouteNames()).toEqual(["Dashboard", "Cashier"]);
  const [saved] = await listSavedBills();
  expect(saved?.salesNum).toBeTruthy();
  expect(getOpenBill()?.salesNum).toBe(saved?.salesNum);
  await openPay({ ...bill, salesNum: saved?.salesNum });
  await payInCash();
  await expectOneSale(expect.any(String));
});

test("once cash has paid the whole bill, no QRIS code is shown", async () => {
  await openPay(bill);
  choose(/^Exact amount/);
  press("+ Add");
  choose("Online");
  choose("QRIS");
  press("Continue Payment - Rp 100.000");
  await pause(200);
  expect(await readSaleHead()).toMatchObject({ status: "paid", paymentMethod: "Tunai" });
});

test("a double press pays once, and Back doesn't return to the bill", async () => {
  await storeBill({ ...bill, title: "A3", salesNum: "N1" });
  await openPay({ ...bill, salesNum: "N1" });
  choose(/^Exact amount/);
  const pay = screen.getByRole("button", { name: /^Pay/ });
  fireEvent.press(pay);
  fireEvent.press(pay);
  await pause(200);
  expect(readRouteNames()).toEqual(["Dashboard", "Success"]);
  expect(await readTenders()).toHaveLength(1);
  expect(listOutbox().filter(({ kind }) => kind === "order")).toHaveLength(1);
  expect(await listSavedBills()).toEqual([]);
  expect(await queryFirst("SELECT status FROM ms_table")).toEqual({ status: "kosong" });
  act(() => void pressSystemBack());
  expect(readRouteNames()).toEqual(["Dashboard"]);
});

test("after the first guest's share the bill stays open, with the charges of the whole bill", async () => {
  await storeBill({ ...bill, title: "A3", salesNum: "N1" });
  const charges = { service: 3920, tax: 7769, feeQEL: 3920, packaging: 3000, rounding: -40 };
  await openPay({
    ...bill,
    total: 29_734,
    orderTotal: 89_200,
    splitGroup: true,
    salesNum: "N1",
    service: 1307,
    tax: 2590,
    feeQEL: 1307,
    packaging: 1000,
    rounding: -13,
    ongkir: 12_000,
    ongkirCut: 12_000,
    discount: 1500,
    orderCharges: charges,
  });
  choose("Rp 30.000");
  press(/^Pay/);
  await pause(200);
  expect(await readSaleHead()).toMatchObject({
    grandTotal: 89_200,
    paidAmount: 29_734,
    changeAmount: 266,
    serviceCharge: 3920,
    tax: 7769,
    status: "open",
  });
  for (const amount of ["Rp 89.200", "Rp 29.734", "Rp 59.466", "Rp 3.000"]) {
    screen.getByText(amount);
  }
  expect(await listSavedBills()).toMatchObject([{ salesNum: "N1" }]);
  expect(await queryFirst("SELECT status FROM ms_table")).toEqual({ status: "terisi" });
  await pause(700);
  // A second tap right after the payment does nothing.
  press("Pay | Rp 59.466 ›");
  expect(readRouteNames()?.at(-1)).toBe("Success");
  await pause(1000);
  press("Pay | Rp 59.466 ›");
  await pause();
  await payInCash();
  expect(await readSaleHead()).toMatchObject({ paidAmount: 89_200, status: "paid" });
  screen.getByText("Rp 29.734");
  expect(await listSavedBills()).toEqual([]);
});

test.each([
  ["a tea", {}, 12_600],
  ["a free tea", { discount: 12_000 }, 0],
])(
  "the success screen leads to the next share, and after the last share to %s that was ordered later",
  async (_, given, total) => {
    const openNextPayment = async (amount: number) => {
      press("Print Receipt");
      await pause(1700);
      // Closes the alert that there is no printer.
      act(dismissAppAlert);
      press(`Pay | ${rp(amount)} ›`);
      await pause(400);
    };
    const saved = { ...bill, salesNum: "N1" };
    await openPay({ ...saved, total: 30_000, orderTotal: 100_000, splitGroup: true });
    await payInCash();
    const tea = { id: "m2", name: "Teh", basePrice: 12_000, qty: 1, ...given };
    await storeBill({ ...saved, title: "A3", items: [rendang, tea] });
    await openNextPayment(70_000);
    await payInCash();
    await openNextPayment(total);
    expect(getOpenBill()).toMatchObject({ lines: [{ name: "Teh" }], table: "A3" });
    const { salesNum } = getOpenBill() ?? {};
    expect(await listSavedBills()).toMatchObject([{ salesNum, total }]);
    expect(await queryFirst("SELECT status FROM ms_table")).toEqual({ status: "terisi" });
  },
);

test("after the void of a partly paid sale, no button asks for its rest", async () => {
  await openPay({ ...bill, salesNum: "N1", total: 40_000, orderTotal: 100_000, splitGroup: true });
  await payInCash();
  screen.getByRole("button", { name: "Pay | Rp 60.000 ›" });
  act(() => openRoute("History"));
  await persistVoidDb("N1", "Entered twice");
  act(() => void goBack());
  await pause(200);
  expect(screen.queryByRole("button", { name: /^Pay \|/ })).toBeNull();
});

test("a part that was paid before the app ended isn't charged again", async () => {
  const saved = { ...bill, salesNum: "N1" };
  await openPay({ ...saved, total: 40_000, orderTotal: 100_000, splitGroup: true });
  await payInCash();
  await openPay({ ...saved, items: [{ ...rendang, qty: 3 }], total: 150_000 });
  screen.getByText("This bill was paid in part");
  await openPay(saved);
  screen.getByText(/Rp 40.000 .* Rp 100.000/);
  await payInCash();
  await openPay(saved);
  await pause();
  expect(readRouteNames()).toEqual(["Dashboard", "Success"]);
  expect(await readTenders()).toHaveLength(2);
});

test("the preview of a partly paid bill shows the amount due", async () => {
  const saved = { ...bill, salesNum: "N1" };
  await openPay({ ...saved, total: 40_000, orderTotal: 100_000, splitGroup: true });
  await payInCash();
  act(() => openRoute("BillPreview", saved));
  await screen.findByText("Balance due");
  screen.getByText("Rp 60.000");
  press("Print Receipt");
  await screen.findByText("UNPAID, preview");
  screen.getByText("Rp 60.000");
});

test("the preview's void link leads to the order, or to its sale once a part is paid", async () => {
  const saved = { ...bill, salesNum: "N1" };
  const openVoid = async () => {
    act(() => openRoute("CartDetail", saved));
    act(() => openRoute("BillPreview", saved));
    await pause();
    press(/^Need a void/);
    await pause();
    return readRouteNames();
  };
  expect(await openVoid()).toEqual(["Dashboard", "CartDetail"]);
  await openPay({ ...saved, total: 40_000, orderTotal: 100_000, splitGroup: true });
  await payInCash();
  expect((await openVoid())?.slice(-2)).toEqual(["CartDetail", "Cancel"]);
  await screen.findByRole("button", { name: "Rendang +" });
});

test("splitting a partly paid bill again divides the sold dishes only, not those that were ordered later", async () => {
  const saved = { ...bill, salesNum: "N1" };
  await openPay({ ...saved, total: 40_000, orderTotal: 100_000, splitGroup: true });
  await payInCash();
  const tea = { id: "m2", name: "Teh", basePrice: 20_000, qty: 1 };
  act(() => openRoute("Cashier", { ...saved, loadItems: [rendang, tea] }));
  await pause();
  act(() => openRoute("BillPreview", saved));
  await screen.findByText("Rp 81.000");
  choose(/^Even/i);
  screen.getByText("Recorded: Rp 40.000 of Rp 100.000");
});

const freeDelivery = { code: "GRATISONGKIR", amount: 10_000, kind: "Ongkir" };

test.each([
  ["of the order is shown as part of the total", freeDelivery, colors.muted, "53.500"],
  ["that is entered at the payment comes off the total", undefined, colors.red, "43.500"],
])("a delivery voucher %s", async (_, voucher, color, due) => {
  const entered = { voucher: freeDelivery, voucherFor: 53_500, tipText: "", tenders: [] };
  await storeCollected("N1", { ...entered, tipChoice: "none" });
  const order = { ...bill, salesNum: "N1", total: 53_500, ongkir: 12_000 };
  await openPay({ ...order, voucher, ongkirCut: voucher?.amount });
  expect(screen.getByText("−Rp 10.000")).toHaveStyle({ color });
  screen.getByRole("radio", { name: `Exact amount Rp ${due}` });
});

test("the button that pays lists the rest of a partly paid order and what was ordered later", async () => {
  const saved = { ...bill, salesNum: "N1" };
  await openPay({ ...saved, total: 40_000, orderTotal: 100_000, splitGroup: true });
  await payInCash();
  const tea = { id: "m2", name: "Teh", basePrice: 20_000, qty: 1 };
  act(() => openRoute("CartDetail", { ...saved, items: [rendang, tea] }));
  await screen.findByRole("button", { name: "Pay | Rp 60.000 + Rp 21.000 ›" });
});

test("an order's own voucher replaces the one that was stored with its payment", async () => {
  const saved = { ...bill, salesNum: "N1" };
  await storeCollected("N1", {
    voucher: { code: "LEMBAYUNG", amount: 30_000 },
    tipChoice: "none",
    tipText: "",
    tenders: [],
  });
  await openPay({ ...saved, total: 91_000, discount: 9000, voucherCode: "HEMAT10" });
  screen.getByRole("radio", { name: "Exact amount Rp 91.000" });
});

test.each([
  ["the same bill", 100_000, 100_000, 70_000],
  ["a larger bill", 100_000, 112_000, 82_000],
  ["a larger bill for which the voucher is worth more", 9000, 112_000, 82_000],
  ["a smaller bill that reaches its minimum", 100_000, 60_000, 30_000],
  ["a smaller bill below its minimum", 100_000, 40_000, 40_000],
  ["a smaller bill for which it can't be checked", 100_000, 40_000, 10_000, "KOPI"],
])("after a stored voucher is checked again, the amount due is right for %s", async (...row) => {
  const [, voucherFor, total, due, code = "MAKAN"] = row;
  await exec(`INSERT INTO ms_promotion (id, promoCode, promoType, value, minSpend, flagActive)
    VALUES ('p', 'MAKAN', 'nominal', 30000, 50000, 1)`);
  const voucher = { code, amount: Math.min(30_000, voucherFor) };
  const tip = { tipChoice: "none", tipText: "" } as const;
  await storeCollected("N1", { voucher, voucherFor, ...tip, tenders: [] });
  await openPay({ ...bill, salesNum: "N1", total });
  await pause(300);
  screen.getByRole("radio", { name: `Exact amount ${rp(due)}` });
});

test("cash that is entered while a stored voucher is checked again is kept", async () => {
  let answer = () => {};
  jest.spyOn(payVoucher, "checkPayVoucher").mockImplementationOnce(async () => {
    await new Promise<void>((resolve) => (answer = resolve));
    return { ok: false, minSpend: 50_000 };
  });
  const voucher = { code: "MAKAN", amount: 30_000 };
  const tip = { tipChoice: "none", tipText: "" } as const;
  await storeCollected("N1", { voucher, voucherFor: 100_000, ...tip, tenders: [] });
  await openPay({ ...bill, salesNum: "N1", total: 40_000 });
  choose(/^Other amount/);
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "4.000");
  press("+ Add");
  await pause();
  answer();
  await pause();
  expect(await loadCollected("N1")).toMatchObject({ voucher, tenders: [{ amount: 4000 }] });
});

test("a card payment that was taken together with a voucher is kept when the bill changes", async () => {
  const voucher = { code: "LEMBAYUNG", amount: 30_000 };
  const card = { id: "1", label: "Pluxee/Ultra", method: "Pluxee/Ultra", amount: 75_000 };
  const tip = { tipChoice: "custom", tipText: "10000" } as const;
  await storeCollected("N1", { voucher, voucherFor: 100_000, ...tip, tenders: [card] });
  await openPay({ ...bill, salesNum: "N1", total: 102_000 });
  await pause(300);
  choose("Cash");
  screen.getByRole("radio", { name: `Exact amount ${rp(7000)}` });
});

test("opening the voucher list discards the payment that was begun", async () => {
  const saved = { ...bill, salesNum: "N2" };
  await openPay(saved);
  choose(/^Other amount/);
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "30.000");
  press("+ Add");
  press("Add Voucher");
  press("Choose ›");
  fireEvent.press(screen.getAllByRole("button", { name: "Choose" }).at(-1) ?? screen.root);
  await screen.findByText("Available Promos", {}, { timeout: 5000 });
  act(() => void pressSystemBack());
  await screen.findByRole("radio", { name: "Exact amount Rp 100.000" });
  act(() => openRoute("Cashier"));
  await openPay(saved);
  await screen.findByRole("radio", { name: "Exact amount Rp 100.000" });
});

async function deductFromCitra(): Promise<void> {
  choose("Deposit");
  await pause();
  fireEvent.press(screen.getByRole("radio", { name: /Citra/ }));
  press(/^Deduct Rp 40.000/);
  await screen.findByRole("button", { name: /^Select a member/ });
}

test("another member can pay the bill, but only with the deposit that they have", async () => {
  await openPay({ ...bill, memberId: "MC1" });
  choose("Deposit");
  await pause();
  const pick = () => fireEvent.press(screen.getByRole("radio", { name: /Citra/ }));
  pick();
  press(/^Deduct Rp 40.000/);
  await screen.findByRole("button", { name: /^Select a member/ });
  pick();
  expect(screen.getByRole("button", { name: /^Deduct Rp 0/ })).toBeDisabled();
  choose("Cash");
  await payInCash();
  expect(await query("SELECT id, depositBalance FROM ms_member ORDER BY id")).toEqual([
    { id: "MC1", depositBalance: 90_000 },
    { id: "MC2", depositBalance: 0 },
  ]);
  expect(await readSaleHead()).toMatchObject({ memberId: "MC1", status: "paid" });
  screen.getByText("Citra · Deposit Balance Rp 0");
});

test("if a deposit has become too small, the rest of the bill stays due", async () => {
  await openPay(bill);
  await deductFromCitra();
  await exec("UPDATE ms_member SET depositBalance = 10000 WHERE id = 'MC2'");
  choose("Cash");
  await payInCash();
  expect(await readSaleHead()).toMatchObject({ paidAmount: 70_000, status: "open" });
  expect(navigationRef.getCurrentRoute()?.params).toMatchObject({ cash: 60_000, change: 0 });
  screen.getByText("Rp 30.000");
  await pause(1600);
  press("Pay | Rp 30.000 ›");
  await pause();
  screen.getByRole("radio", { name: "Exact amount Rp 30.000" });
});

const usedNotice = "Code HEMAT10 is already used.";

async function payWithCode(amount: string): Promise<void> {
  choose("Pluxee/Ultra");
  await pause();
  fireEvent.changeText(screen.getByLabelText(/amount/i), amount);
  fireEvent.changeText(screen.getByLabelText(/voucher code \*/i), "hemat10");
  press("+ Add");
  await pause();
}

async function applyCode(): Promise<void> {
  if (!screen.queryByLabelText("Voucher code")) press("Add Voucher");
  fireEvent.changeText(screen.getByLabelText("Voucher code"), " hemat10");
  press("Apply");
  await pause();
}

test("a voucher code pays at most its value, and only once, as a payment or as the bill's voucher", async () => {
  await openPay(bill);
  await payWithCode("100.000");
  screen.getByText("Rp 91.000");
  await payWithCode("100.000");
  screen.getByText(usedNotice);
  await applyCode();
  expect(screen.getAllByText(usedNotice)).toHaveLength(2);
  screen.getByText("Rp 91.000");

  press(/^Delete .*HEMAT10/);
  await applyCode();
  await payWithCode("100.000");
  screen.getByText(usedNotice);
  choose("Cash");
  await payInCash();
  expect(await query("SELECT amount FROM tr_salespayment")).toEqual([{ amount: 91_000 }]);
  expect(await query("SELECT quota FROM ms_voucher")).toEqual([{ quota: 1 }, { quota: 8 }]);
});

test("a voucher that is added after the cash gives change, and removing it takes the change away", async () => {
  await openPay(bill);
  choose(/^Other amount/);
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "60.000");
  press("+ Add");
  choose(/^Exact amount/);
  press("+ Add");
  await applyCode();
  screen.getByText("Change Rp 9.000 - Received Rp 100.000");
  press(/^Voucher applied/);
  expect(screen.queryByText(/^Change/)).toBeNull();
  await applyCode();
  press("Continue Payment - Rp 91.000");
  await pause(200);
  expect(await readTenders()).toEqual([
    { amount: 60_000, tendered: 60_000, changeAmount: 0 },
    { amount: 31_000, tendered: 40_000, changeAmount: 9000 },
  ]);
  expect(await readSaleHead()).toMatchObject({
    grandTotal: 91_000,
    paidAmount: 91_000,
    changeAmount: 9000,
  });
  screen.getByLabelText("Change Rp 9.000");
});

test("if a voucher reduces the bill to less than the money that was taken, every tab can close the bill", async () => {
  await openPay(bill);
  await deductFromCitra();
  choose("Cash");
  choose(/^Other amount/);
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "55.000");
  press("+ Add");
  await applyCode();
  const close = () => screen.getByRole("button", { name: "Continue Payment - Rp 91.000" });
  for (const tab of ["Cash", "Deposit", "Pluxee/Ultra", "Online", "Non-Cash"]) {
    choose(tab);
    expect(close()).toBeEnabled();
  }
  fireEvent.press(close());
  fireEvent.press(close());
  await pause(200);
  expect(await readSaleHead()).toMatchObject({
    status: "paid",
    paidAmount: 91_000,
    changeAmount: 4000,
  });
  expect(await query("SELECT paymentMethod, amount FROM tr_salespayment")).toEqual([
    { paymentMethod: "deposit", amount: 40_000 },
    { paymentMethod: "cash", amount: 51_000 },
  ]);
  expect(await queryFirst("SELECT depositBalance FROM ms_member WHERE id = 'MC2'")).toEqual({
    depositBalance: 0,
  });
});

const cashTender = { id: "a", label: "Cash", method: "cash", amount: 50_000 };
const depositTender = { ...cashTender, label: "Ayu", method: "deposit", memberId: "MC1" };
const freeBill = { items: [rendang], total: 0, voucherCode: "HEMAT10", discount: 100_000 };
const sharedBill = { ...bill, splitGroup: true, orderTotal: 100_000 };

test.each([
  ["dishes were removed from the bill", { ...bill, total: 36_800 }, [cashTender], 13_200],
  ["the bill is split", { ...sharedBill, total: 31_500 }, [cashTender], 18_500],
  ["a voucher pays the whole bill", freeBill, [cashTender], 50_000],
  [
    "an earlier deposit payment covers the bill",
    { ...bill, total: 30_000 },
    [depositTender, cashTender],
    50_000,
  ],
])("cash that was taken before the app ended is given back as change if %s", async (...row) => {
  const [, changedBill, tenders, change] = row;
  await storeCollected("N1", { voucher: null, tipChoice: "none", tipText: "", tenders });
  await openPay({ ...changedBill, salesNum: "N1" });
  const changeText = screen.getByText(/^Change Rp .* Received Rp 50.000$/);
  expect(changeText).toHaveTextContent(new RegExp(`^Change ${rp(change)} `));
  press(/^(Continue Payment|Close Bill)/);
  await pause(200);
  screen.getByLabelText(`Change ${rp(change)}`);
  const { total } = changedBill;
  expect(await readSaleHead()).toMatchObject({ paidAmount: total, changeAmount: change });
  expect(listOutbox().find(({ kind }) => kind === "order")?.payload).toMatchObject({ change });
});

test("deleting an order shows how much cash was taken for it", async () => {
  await storeBill({ ...bill, title: "A3", salesNum: "N1" });
  const tenders = [cashTender, depositTender];
  await storeCollected("N1", { voucher: null, tipChoice: "none", tipText: "", tenders });
  act(() => openRoute("LoadOrder"));
  await pause();
  press("Delete");
  await screen.findByText(/Rp 50.000 in cash/);
  fireEvent.press(screen.getAllByRole("button", { name: "Delete" }).at(-1) ?? screen.root);
  await pause();
  expect(await loadCollected("N1")).toBeNull();
});

test("a voucher code that one guest has paid with can't be used by the next guest of the bill", async () => {
  const saved = { ...bill, salesNum: "N1" };
  await openPay({ ...saved, total: 40_000, orderTotal: 100_000, splitGroup: true });
  await payWithCode("9.000");
  choose("Cash");
  await payInCash();
  await openPay(saved);
  await payWithCode("9.000");
  screen.getByText(usedNotice);
});

test("a bill can be closed without a payment if a voucher covers all of it, but not if it has no dishes", async () => {
  const voucher = { code: "LEMBAYUNG", amount: 18_900 };
  const tea = { id: "m2", name: "Teh", basePrice: 18_900, qty: 1 };
  await openPay({ total: 0, discount: 18_900, voucher, items: [] });
  screen.getByText("No payment amount");
  await openPay({ total: 0, discount: 18_900, voucher, items: [tea] });
  press("Close Bill ›");
  await pause(200);
  expect(await readSaleHead()).toMatchObject({ grandTotal: 0, paidAmount: 0, status: "paid" });
  expect(await readTenders()).toEqual([]);
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([
    { grandTotal: 0, payments: [], voucherCode: "LEMBAYUNG" },
  ]);
});

test("a bill that discounts reduce to 0 can be closed, but not one whose total is missing", async () => {
  const coffee = { id: "m2", name: "Kopi", basePrice: 18_900, qty: 1 };
  const free = { total: 0, discount: 18_900, items: [{ ...coffee, discount: 18_900 }] };
  for (const unpaid of [
    { total: Number.NaN, items: [coffee] },
    { ...free, packaging: 2000 },
  ]) {
    await openPay(unpaid);
    screen.getByText("No payment amount");
  }
  await openPay(free);
  press("Close Bill ›");
  await pause(200);
  expect(await readSaleHead()).toMatchObject({ grandTotal: 0, paidAmount: 0, status: "paid" });
  expect(await readTenders()).toEqual([]);
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([
    { grandTotal: 0, payments: [], items: [{ name: "Kopi" }] },
  ]);
});

test("pressing Back once doesn't discard cash that was taken", async () => {
  await openPay(bill);
  choose("Rp 110.000");
  press("+ Add");
  act(() => void pressSystemBack());
  press("Stay here");
  press("Back");
  expect(readRouteNames()).toEqual(["Dashboard", "Pay"]);
  screen.getByText(/^Rp 110.000 has been taken/);
  press("Yes, cancel");
  await pause();
  expect(readRouteNames()).toEqual(["Dashboard"]);
});

test("a share that is paid by transfer asks for the bank's reference, and isn't saved as cash", async () => {
  await openPay({ ...bill, method: "Transfer" });
  fireEvent.changeText(screen.getByPlaceholderText("e.g. TRF8F2K19"), "TRF8");
  press("Mark as Paid");
  await pause(200);
  expect(await query("SELECT paymentMethod, refNo FROM tr_salespayment")).toEqual([
    { paymentMethod: "transfer", refNo: "TRF8" },
  ]);
});

test("a typed bank reference survives a rotation of the tablet", async () => {
  await openPay(bill);
  press("Bank Transfer");
  const reference = () => screen.getByPlaceholderText("e.g. TRF8F2K19");
  fireEvent.changeText(reference(), "TRF8");
  const window = { width: 1024, height: 600, scale: 1, fontScale: 1 };
  act(() => Dimensions.set({ window, screen: window }));
  await pause();
  expect(reference().props.value).toBe("TRF8");
});

test("the success screen's button opens the guests' next order with its latest changes", async () => {
  const tea: CartLine = { id: "m2", name: "Teh", basePrice: 20_000, qty: 1 };
  const order = { mode: "DINE IN", table: "A3", salesNum: "N1" };
  await openPay({
    ...order,
    items: [rendang],
    total: 60_000,
    orderTotal: 100_000,
    splitGroup: true,
  });
  await payInCash();
  await storeBill({ ...order, title: "A3", items: [rendang, tea] });
  await pause(1700);
  press(/^Pay \| Rp 40/);
  await pause(400);
  await payInCash();
  await pause(1700);
  press("Pay | Rp 21.000 ›");
  await pause(200);
  act(() => changeOpenBill((open) => ({ ...open, lines: [{ ...tea, qty: 2 }] })));
  act(() => void pressSystemBack());
  await pause(1700);
  press("Pay | Rp 42.000 ›");
  await pause(200);
  expect(getOpenBill()?.lines).toMatchObject([{ ...tea, qty: 2 }]);
});
