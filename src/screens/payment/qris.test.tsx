/*
 * Runs the QRIS payment screen inside the app's real navigation and checks what ends up in the
 * sales tables. Each test starts with the cashier, payment and QRIS routes opened in turn for the
 * same bill, then moves the timers or presses buttons and compares the route, the booked sales and
 * the saved bills. Tests that need a particular backend answer connect a demo backend first and
 * prepare the answer before pressing.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectDevice } from "../../../tests/unit/device";
import { openShop } from "../../../tests/unit/shop";
import { watchStatements } from "../../../tests/unit/statements";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { query } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { pressSystemBack } from "../../platform/systemBack.unit";
import { setDeviceRole } from "../../session/device/deviceRole";
import { setServerEnv } from "../../session/server";
import type { TenderParams } from "../../shop/orders/params";
import { listSavedBills } from "../../shop/orders/savedBills";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { navigationRef, openRoute, startNewOrder } from "../navigation";

const items = [{ id: "m1", name: "Kopi", basePrice: 123_457, qty: 1 }];
const bill: TenderParams = { total: 123_457, items, clientId: "c-1" };

const press = (name: string) => fireEvent.press(screen.getByRole("button", { name }));
const routeName = () => navigationRef.getCurrentRoute()?.name;
const readSales = () => query("SELECT status, grandTotal, client_id FROM tr_saleshead");
const paidSale = { status: "paid", grandTotal: 123_457, client_id: "c-1" };
/**
 * Taken when the module loads, so that realPause can wait in real time while the tests advance
 * jest's timers by hand.
 */
const { setTimeout: setRealTimeout } = globalThis;
const realPause = () => new Promise((resolve) => setRealTimeout(resolve, 300));
const waitForAnswer = ({ requests }: DemoBackend) =>
  act(async () => {
    const isAnswered = () => requests.some(({ path, status }) => path === "order/view" && status);
    while (!isAnswered()) await realPause();
    // Gives the screen another 300 ms to work on the answer, since the request list only shows
    // that it was sent.
    await realPause();
  });
/** Advances the timers second by second, and lets the work that they start finish. */
async function wait(seconds: number) {
  for (let second = 0; second < seconds; second += 1) {
    await act(() => jest.advanceTimersByTimeAsync(1000));
  }
}

beforeEach(async () => {
  await openShop();
  setLang("en");
  setServerEnv("prod");
  setDeviceRole("kasir");
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
      <AppAlertHost />
    </DeviceScreen>,
  );
  await wait(1);
  act(() => openRoute("Cashier", { customItem: { name: "Kopi", price: 123_457, qty: 1 } }));
  await wait(1);
  // Pay has to be opened before Qris, because a cancelled QRIS payment is expected to lead back to
  // it.
  act(() => openRoute("Pay", bill));
  await wait(1);
  act(() => openRoute("Qris", bill));
});

test("the third automatic check finds the bill paid", async () => {
  await wait(29);
  // Two checks have run after 29 seconds. The third falls within the next two, so the sale must be
  // there by second 31.
  screen.getByText(/Auto-checked 2x$/);
  expect(await readSales()).toEqual([]);
  await wait(2);
  expect(await readSales()).toEqual([paidSale]);
  expect(await query("SELECT amount, refNo FROM tr_salespayment")).toEqual([
    { amount: 123_457, refNo: null },
  ]);
  expect(navigationRef.getCurrentRoute()).toMatchObject({
    name: "Success",
    params: { approvalCode: "QRIS-987655", total: 123_457 },
  });
});

test("a payment that was received but couldn't be saved is saved with the next press", async () => {
  // Only the insert of the sale's head fails. The status check itself still works, so the payment
  // is known but not booked.
  watchStatements((sql) => {
    if (sql.includes("tr_saleshead") && sql.startsWith("INSERT")) throw new Error("disk I/O error");
  });
  for (let attempt = 0; attempt < 3; attempt += 1) {
    press("Check Status");
    await wait(1);
  }
  // Removes the failing watcher, so that the next attempt to save can succeed.
  watchStatements();
  press("Close");
  expect(await readSales()).toEqual([]);
  press("Save Payment");
  await wait(1);
  expect(await readSales()).toEqual([paidSale]);
  expect([routeName(), await listSavedBills()]).toEqual(["Success", []]);
});

test("without an answer the screen says that there is no connection, until an answer arrives", async () => {
  const cutOff = /^No connection/;
  const backend = await connectDevice();
  // A web page instead of data, as a Wi-Fi login page would send. Something answers, but the
  // screen must still treat it as no connection.
  backend.answerNext("POST order/view", { body: "<title>Wi-Fi</title>" });
  press("Check Status");
  await waitForAnswer(backend);
  await wait(1);
  screen.getByText(cutOff);
  press("Check Status");
  await waitForAnswer(backend);
  await wait(1);
  expect(screen.queryByText(cutOff)).toBeNull();
  await backend.close();
});

// Leaving the screen must not lose money: PAID books the sale whichever way the cashier leaves,
// and OPEN books nothing. Beginning anew keeps the cashier on the new order even after PAID, and
// with OPEN it puts the unpaid bill among the saved ones.
test.each([
  ["goes back", "PAID", { route: "Success", sold: [paidSale], saved: 0 }],
  ["goes back", "OPEN", { route: "Pay", sold: [], saved: 0 }],
  ["begins anew", "PAID", { route: "Cashier", sold: [paidSale], saved: 0 }],
  ["begins anew", "OPEN", { route: "Cashier", sold: [], saved: 1 }],
])(
  "if the cashier %s during a status check that answers %s, only a received payment is booked",
  async (action, status, expected) => {
    const backend = await connectDevice();
    // The delay keeps the check unanswered while the cashier leaves, which is the case under test.
    backend.answerNext("POST order/view", { body: { status }, delayMs: 200 });
    press("Check Status");
    if (action === "begins anew") act(startNewOrder);
    else {
      act(() => void pressSystemBack());
      press("Yes, cancel");
      // Confirming doesn't leave at once: the screen stays until the running check has told
      // whether money arrived.
      expect(routeName()).toBe("Qris");
    }
    await waitForAnswer(backend);
    await wait(2);
    expect({
      route: routeName(),
      sold: await readSales(),
      saved: (await listSavedBills()).length,
    }).toEqual(expected);
    await backend.close();
  },
);
