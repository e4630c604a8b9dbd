import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceEventEmitter, Dimensions } from "react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { keepOnlyItems, whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb, query, queryFirst } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setDeviceRole } from "../../session/device/deviceRole";
import type { PayParams } from "../../shop/orders/params";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { openRoute } from "../navigation";

const pause = (ms = 300) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = async (name: string | RegExp) => {
  fireEvent.press(await screen.findByRole("button", { name }, { timeout: 4000 }));
  await pause();
};
const choose = async (name: string | RegExp) => {
  fireEvent.press(await screen.findByRole("radio", { name }, { timeout: 4000 }));
  await pause();
};
const openPay = async (params: PayParams) => {
  act(() => openRoute("Pay", params));
  await pause();
};

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  setLang("en");
  setDeviceRole("kasir");
  await Promise.all([initDb(), whenRestored()]);
  keepOnlyItems([]);
  await exec(`
    DELETE FROM tr_shiftlog; DELETE FROM ms_member; DELETE FROM tr_saleshead;
    DELETE FROM tr_kvoprocessqueue;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026');
    INSERT INTO ms_member (id, memberName, depositBalance, syncDate) VALUES
      ('MC101', 'Dewi Anggraini', 150000, '2026-01-01'), ('MC9', 'Citra', 40000, '2026-01-01')`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
      <AppAlertHost />
    </DeviceScreen>,
  );
  await pause();
});
afterEach(() => backend.close());

const soto = { id: "m1", name: "Soto", basePrice: 89_200, qty: 1 };

test("a share keeps its cash during a member's top-up, and that member's deposit pays the rest", async () => {
  await openPay({
    total: 29_734,
    orderTotal: 89_200,
    splitGroup: true,
    salesNum: "N1",
    items: [soto],
    memberId: "MC101",
    customerId: 101,
    orderCharges: { tax: 8840 },
  });
  await choose(/^Other amount/);
  fireEvent.changeText(screen.getByLabelText("Custom amount payment"), "10.000");
  await press("+ Add");
  await choose("Deposit");
  await choose(/Citra/);
  await press(/^Find \/ add member/);
  await choose(/Dewi/);
  await press("Deposit / Top Up");
  await press(/^Full Top Up Form/);
  await choose("50.000");
  await press(/^Pay and Top Up/);
  await press("Yes, Top Up");
  await press("Back to Member");
  await press("Apply Member");
  await press("Deduct Rp 19.734 from Dewi Anggraini ›");
  expect(await query("SELECT salesNum, grandTotal, paidAmount FROM tr_saleshead")).toEqual([
    { salesNum: "N1", grandTotal: 89_200, paidAmount: 29_734 },
  ]);
  expect(await queryFirst("SELECT depositBalance FROM ms_member WHERE id = 'MC101'")).toEqual({
    depositBalance: 180_266,
  });
});

test("a deposit that another till has used is shown with its new balance", async () => {
  const dewi = backend.merchant.customers.find(({ id }) => id === 101);
  if (dewi) dewi.depositBalance = 52_300;
  await openPay({ total: 89_200, items: [soto] });
  await choose("Deposit");
  await choose(/Dewi/);
  await screen.findByRole("button", { name: /^Deduct Rp 52.300/ });
});

test("if another till uses the deposit just before the payment, only the balance that is left is taken", async () => {
  await openPay({ total: 89_200, items: [soto] });
  await choose("Deposit");
  await choose(/Dewi/);
  await screen.findByRole("button", { name: /^Deduct Rp 89.200/ });
  const dewi = backend.merchant.customers.find(({ id }) => id === 101);
  if (dewi) dewi.depositBalance = 52_300;
  await press(/^Deduct Rp 89.200/);
  await screen.findByRole("button", { name: "Select a member - Rp 36.900" });
  expect(await query("SELECT salesNum FROM tr_saleshead")).toEqual([]);
});

test("on a tablet, the open keyboard leaves the room of the other ways to pay to the members found", async () => {
  const phone = Dimensions.get("window");
  const tablet = { width: 1280, height: 800, scale: 1, fontScale: 1 };
  const moveKeyboard = (event: string) =>
    act(() => DeviceEventEmitter.emit(event, { endCoordinates: { height: 300 } }));
  act(() => Dimensions.set({ window: tablet }));
  await openPay({ total: 89_200, items: [soto] });
  await choose(/^Member Deposit/);
  moveKeyboard("keyboardDidShow");
  fireEvent.changeText(screen.getByLabelText(/^Search member/), "dewi");
  screen.getByRole("radio", { name: /Dewi/ });
  expect(screen.queryByText("Other Methods")).toBeNull();
  moveKeyboard("keyboardDidHide");
  screen.getByText("Other Methods");
  act(() => Dimensions.set({ window: phone }));
});
