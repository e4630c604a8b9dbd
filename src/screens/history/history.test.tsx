import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { Dimensions } from "react-native";
import type { DemoBackend } from "../../../demo/backend";
import type { DemoOrder } from "../../../demo/orders";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectTill } from "../../../tests/unit/device";
import { waitUntilQuiet } from "../../../tests/unit/waitUntilQuiet";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { exec, initDb, query, withTransaction } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setDeviceRole } from "../../session/device/deviceRole";
import { saveAndQueueSale } from "../../shop/sales/saleWriter";
import { pullMaster } from "../../sync/pull/pullMaster";
import { pushUntilEmpty } from "../../sync/push/pushUntilEmpty";
import { goBack, openRoute } from "../navigation";
import { type ManagerPinRequests, useManagerPin } from "./useManagerPin";

const pause = (ms = 400) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = async (name: string | RegExp) => {
  fireEvent.press(screen.getAllByRole("button", { name }).at(-1) as never);
  await pause();
};

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  setDeviceRole("kasir");
  backend = await connectTill();
});
afterEach(() => backend.close());

async function openHistory(): Promise<void> {
  const window = { width: 1280, height: 800, scale: 1, fontScale: 1 };
  Dimensions.set({ window, screen: window });
  render(
    <DeviceScreen size={window}>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
  act(() => openRoute("History"));
  await pause(800);
}

/**
 * The payment time of all orders that this file adds. With equal times, the list shows the order
 * with the lower id first.
 */
const paidAt = new Date().toISOString();

/** Adds a paid order with this number to the demo backend. */
function addBackendOrder(orderNumber: string, id = 1300): void {
  const { orders } = backend.merchant;
  const payments = [{ method: "CASH_ON_COUNTER", amount: 76_000, tip: 0, paidAt }];
  const sold = { source: "POS", orderNumber, paymentStatus: "PAID", payments } as const;
  orders.push({ ...(orders[0] as DemoOrder), ...sold, id });
}

async function approve(): Promise<void> {
  const ratna = backend.merchant.staff.find(({ username }) => username === "ratna");
  fireEvent.changeText(screen.getByLabelText("Supervisor ID (numeric)"), ratna?.id ?? "");
  fireEvent.changeText(screen.getByLabelText("Supervisor PIN"), ratna?.pin ?? "");
  await press("Approve");
  await pause(800);
}

const storeSale = (no: string, hour: string) =>
  exec(`INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, grandTotal)
    VALUES ('${no}', '${no}', 'B001', '2026-12-23T${hour}:00:00Z', 'paid', 25000)`);

test("a tap opens no sale that has just moved under the finger", async () => {
  await initDb();
  await exec("DELETE FROM tr_saleshead");
  await storeSale("TRX-1", "03");
  backend.answerAlways("GET main/get-sales", { body: [] });
  await openHistory();
  await storeSale("TRX-2", "04");
  act(() => void pullMaster(["sales"]));
  const newSale = { name: /TRX-2/ };
  fireEvent.press(await screen.findByRole("button", newSale));
  expect(screen.getByRole("button", newSale)).not.toBeSelected();
  await pause(600);
  await press(newSale.name);
  expect(screen.getByRole("button", newSale)).toBeSelected();
});

test("Void applies to the sale whose button was pressed, even if a newer one arrives", async () => {
  await initDb();
  await exec(`DELETE FROM tr_saleshead; DELETE FROM tr_shiftlog;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
  await storeSale("TRX-1", "03");
  // The demo backend has so many sales that the two of this test would be far down the list.
  backend.answerAlways("GET main/get-sales", { body: [] });
  await openHistory();
  await press("Void");
  fireEvent.changeText(screen.getByLabelText("Void reason (required)"), " Entered twice ");

  await storeSale("TRX-2", "04");
  act(() => openRoute("Settings"));
  await pause();
  act(() => void goBack());
  await pause();
  screen.getByRole("button", { name: /TRX-2/ });

  await press("Cancel");
  // The dialog still opens for the older sale: the user hasn't chosen the newer one.
  await press("Void");
  fireEvent.changeText(screen.getByLabelText("Void reason (required)"), " Entered twice ");
  await press("Yes, Void");
  await approve();
  expect(await query("SELECT salesNum, status FROM tr_saleshead ORDER BY salesNum")).toEqual([
    { salesNum: "TRX-1", status: "void" },
    { salesNum: "TRX-2", status: "paid" },
  ]);
  expect(screen.queryByLabelText("Void reason (required)")).toBeNull();
});

function readShownRefund(): string {
  const texts = screen
    .getAllByText(/^Back to the guest$|\d\.\d00$|\s0$/)
    .map(({ props }) => [props.children].flat().at(-1));
  const position = texts.indexOf("Back to the guest");
  return position < 0 ? "" : String(texts[position + 1]);
}

test("a dish that another till has refunded since the sale was opened isn't refunded again", async () => {
  await initDb();
  await exec(`DELETE FROM tr_saleshead;
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, grandTotal, paidAmount,
      paymentMethod, updatedAt)
      VALUES ('TRX-3', 'TRX-3', 'B001', '2026-12-23T03:00:00Z', 'paid', 54000, 54000, 'Tunai', '2026');
    INSERT INTO tr_salesmenu (id, salesNum, menuId, menuName, qty, price, subtotal)
      VALUES ('t1', 'TRX-3', '1', 'Soto', 1, 42000, 42000), ('t2', 'TRX-3', '2', 'Teh', 1, 12000, 12000)`);
  await openHistory();
  const items = [{ menuId: "1", name: "Soto", qty: 1, unitPrice: 42_000 }];
  const remainingSale = { salesNum: "TRX-3", grandTotal: 42_000, paidAmount: 42_000, items };
  backend.answerAlways("GET main/get-sales", { body: [remainingSale] });
  await press("Void");
  await waitFor(() => expect(readShownRefund()).toBe("42.000"));
  await press("Cancel");
  const stopAnswering = backend.answerAlways("GET main/get-sales", {
    delayMs: Number.POSITIVE_INFINITY,
  });
  await press("Void");
  expect(screen.queryByText("Back to the guest")).toBeNull();
  await waitFor(() => expect(readShownRefund()).toBe("42.000"), { timeout: 4000 });
  stopAnswering();
});

test.each(["Void", "Void per Item ›"])(
  "%s: a dish that another till refunds during the approval isn't refunded again",
  async (buttonName) => {
    await initDb();
    await exec(`DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu; DELETE FROM tr_salespayment;
      DELETE FROM tr_shiftlog;
      INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
    const items = [
      { id: "11", name: "Soto", basePrice: 61_600, qty: 1 },
      { id: "12", name: "Es Teler", basePrice: 56_000, qty: 1 },
    ];
    const salesNum = buttonName;
    await saveAndQueueSale({
      method: "Tunai",
      salesNum,
      clientId: buttonName,
      grandTotal: 117_600,
      items,
    });
    await pushUntilEmpty();
    await openHistory();
    await press(buttonName);
    await waitFor(() => screen.getAllByText("Back to the guest"));
    if (buttonName === "Void") {
      fireEvent.changeText(screen.getByLabelText("Void reason (required)"), "Cold");
    } else {
      await press("Soto +");
      await press("Es Teler +");
    }
    await waitFor(() => expect(readShownRefund()).toBe("117.600"));
    await press(/^Yes, Void/);

    const { orders, saleChanges } = backend.merchant;
    orders
      .find(({ clientId }) => clientId === buttonName)
      ?.refunds.push({ amount: 56_000, cash: 0 });
    saleChanges.push({ action: "void", no: salesNum, voidLines: [{ id: "12", qty: 1 }] });
    await approve();
    const refunds = () =>
      query("SELECT amount FROM tr_salespayment WHERE amount < 0 AND shiftId = 's'");
    // A busy machine may need several seconds for the approval.
    const longWait = { timeout: 4000 };
    await waitFor(() => expect(screen.queryByLabelText("Supervisor PIN")).toBeNull(), longWait);
    await waitFor(() => expect(readShownRefund()).toBe("61.600"), longWait);
    expect(await refunds()).toEqual([]);

    // The reason is still in the field. A backend that doesn't answer delays the refund by a few
    // seconds at most.
    const stopAnswering = backend.answerAlways("GET main/get-sales", {
      delayMs: Number.POSITIVE_INFINITY,
    });
    await press(/^Yes, Void/);
    await approve();
    await waitFor(async () => expect(await refunds()).toEqual([{ amount: -61_600 }]), {
      timeout: 4000,
    });
    stopAnswering();
    await waitUntilQuiet(backend);
  },
);

/** A sale of another till, as the backend lists it. */
const pulledSale = {
  salesNum: "TRX-B001-K02-20261223-0001-00AB",
  grandTotal: 25_000,
  paidAmount: 25_000,
  paymentMethod: "Tunai",
};

async function openHistoryWithPulledSale(): Promise<void> {
  await initDb();
  await exec("DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu");
  backend.answerAlways("GET main/get-sales", { body: [pulledSale] });
  await pullMaster(["sales"]);
  await openHistory();
}

function answerWithOrder(paymentStatus: string): void {
  const order = { id: 1400, orderNumber: pulledSale.salesNum, paymentStatus };
  backend.answerAlways("GET api/merchant/orders/pos/history", { body: { data: [order] } });
}

test("a sale that another till has refunded can't be voided once the user returns to the history", async () => {
  await openHistoryWithPulledSale();
  const isVoidOffered = () => screen.queryByRole("button", { name: "Void per Item ›" }) !== null;
  expect(isVoidOffered()).toBe(true);
  act(() => openRoute("Settings"));
  await pause();
  answerWithOrder("REFUNDED");
  act(() => void goBack());
  await waitFor(() => expect(isVoidOffered()).toBe(false), { timeout: 4000 });
});

test.each([
  ["the list of sales still has its amounts", { status: "void" }, "PAID"],
  ["only the order history has the refund", {}, "REFUNDED"],
])(
  "a sale that another till voids during the approval isn't voided again, even if %s",
  async (_, change, paymentStatus) => {
    await openHistoryWithPulledSale();
    await press("Void");
    fireEvent.changeText(screen.getByLabelText("Void reason (required)"), "Cold");
    await waitFor(() => expect(readShownRefund()).toBe("25.000"));
    await press("Yes, Void");
    backend.answerAlways("GET main/get-sales", { body: [{ ...pulledSale, ...change }] });
    answerWithOrder(paymentStatus);
    await approve();
    // The dialog stays open: otherwise the cashier would pay out the money.
    await waitFor(() => screen.getByLabelText("Void reason (required)"), { timeout: 4000 });
    await act(() => pullMaster(["sales"]));
    await waitFor(() => expect(readShownRefund()).toBe("0"));
    expect(backend.merchant.saleChanges).toEqual([]);
  },
);

test("an order that isn't stored on this device isn't voided if another till refunds it during the approval", async () => {
  await initDb();
  await exec("DELETE FROM tr_saleshead");
  backend.answerAlways("GET main/get-sales", { body: [] });
  addBackendOrder("TRX-9");
  await openHistory();
  await press("Void");
  fireEvent.changeText(screen.getByLabelText("Void reason (required)"), "Cold");
  await press("Yes, Void");
  Object.assign(backend.merchant.orders.at(-1) ?? {}, { paymentStatus: "REFUNDED" });
  await approve();
  await waitFor(() => screen.getByLabelText("Void reason (required)"), { timeout: 4000 });
  expect(screen.getByRole("button", { name: "Yes, Void" })).toBeDisabled();
  expect(backend.merchant.saleChanges).toEqual([]);
});

test("a void that the backend hasn't accepted is shown, even if the sale isn't stored on this device", async () => {
  await initDb();
  await exec("DELETE FROM tr_saleshead");
  addBackendOrder("TRX-9");
  await openHistory();
  await press("Void");
  fireEvent.changeText(screen.getByLabelText("Void reason (required)"), "Entered twice");
  await press("Yes, Void");
  backend.answerNext("POST api/merchant/orders/{id}/void", { status: 503 });
  await approve();
  screen.getByText(/^The merchant has not taken this void yet/);
  expect(screen.queryByRole("button", { name: /^Void per Item/ })).toBeNull();
  expect(backend.merchant.orders.at(-1)?.paymentStatus).toBe("PAID");
});

test("if two orders have the same number, the one that was tapped is voided", async () => {
  await initDb();
  await exec("DELETE FROM tr_saleshead");
  addBackendOrder("A-12", 1300);
  addBackendOrder("A-12", 1301);
  // Otherwise the device would store one of the two orders itself.
  backend.answerAlways("GET main/get-sales", { body: [] });
  await openHistory();
  for (const position of [1, 0]) {
    fireEvent.press(screen.getAllByRole("button", { name: /A-12/ })[position] as never);
    await pause();
    await press("Void");
    fireEvent.changeText(screen.getByLabelText("Void reason (required)"), "Entered twice");
    await press("Yes, Void");
    await approve();
    const states = () => backend.merchant.orders.slice(-2).map((order) => order.paymentStatus);
    await waitFor(() => expect(states()).toEqual([position === 1 ? "PAID" : "VOIDED", "VOIDED"]), {
      timeout: 5000,
    });
  }
});

test("no dish is voided on another order with the same number", async () => {
  await initDb();
  await exec(`DELETE FROM tr_saleshead;
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, grandTotal)
      VALUES ('A-12', 'c1', 'B001', '${paidAt}', 'paid', 25000);
    INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price) VALUES ('l', 'A-12', 'Soto', 1, 25000)`);
  addBackendOrder("A-12", 1300);
  addBackendOrder("A-12", 1301);
  backend.answerAlways("GET main/get-sales", { body: [] });
  await openHistory();
  fireEvent.press(screen.getAllByRole("button", { name: /A-12/ })[1] as never);
  await pause();
  await press("Void per Item ›");
  await screen.findByText("Order not found");
});

test("a sale is listed with the amount stored on this device, even if its database is slow", async () => {
  await initDb();
  await exec("DELETE FROM tr_saleshead");
  await exec(`INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, grandTotal)
    VALUES ('TRX-7', 'TRX-7', 'B001', '2026-12-23T03:00:00Z', 'paid', 25000)`);
  addBackendOrder("TRX-7");
  await withTransaction(async () => {
    await openHistory();
    expect(screen.queryByRole("button", { name: /TRX-7/ })).toBeNull();
  });
  await pause();
  expect(screen.getByRole("button", { name: /TRX-7/ })).toHaveTextContent(/25\.000/);
});

test("a payment method is changed once a supervisor has approved it", async () => {
  await exec("DELETE FROM tr_saleshead");
  await exec(`INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, grandTotal)
    VALUES ('TRX-5', 'TRX-5', 'B001', '2026-12-23T03:00:00Z', 'paid', 25000)`);
  await openHistory();
  await press("Change Payment");
  fireEvent.press(screen.getByRole("radio", { name: "Debit" }));
  await pause();
  fireEvent.changeText(screen.getByLabelText(/^Approval reason/), "Wrong button");
  await approve();
  const [sale] = await query("SELECT paymentMethod FROM tr_saleshead WHERE salesNum = 'TRX-5'");
  expect(sale).toEqual({ paymentMethod: "Debit" });
});

let pinRequests: ManagerPinRequests | undefined;
function PinRequester() {
  pinRequests = useManagerPin();
  return pinRequests.dialog;
}

test("the manager's PIN is requested for one sale after the other, and closing the screen ends all requests", async () => {
  const { unmount } = render(<PinRequester />);
  const requestPin = (no: string) => pinRequests?.promptFor({ no, total: 0 })();
  let answers: (Promise<string | null> | undefined)[] = [];
  act(() => {
    answers = ["S1", "S2", "S3"].map(requestPin);
  });
  screen.getByText("S1");
  fireEvent.changeText(screen.getByLabelText("Supervisor PIN"), "482913");
  await press("Approve");
  screen.getByText("S2");
  expect(screen.getByLabelText("Supervisor PIN").props.value).toBe("");
  await press("Cancel");
  unmount();
  expect(await Promise.all([...answers, requestPin("S4")])).toEqual(["482913", null, null, null]);
});
