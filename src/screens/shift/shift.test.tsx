import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { DeviceEventEmitter, Keyboard } from "react-native";
import { changePayment } from "../../../demo/orders";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { bindDevice, connectDevice, signIn } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { exec, initDb, query } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setAppActive } from "../../platform/appState.unit";
import { setDeviceRole } from "../../session/device/deviceRole";
import { getSession, getSessionUserId, saveSession } from "../../session/session";
import { setPendingReviewSid } from "../../shop/drawer/cashSession";
import { saveAndQueueSale } from "../../shop/sales/saleWriter";
import { cashCloseBe, cashOpenBe } from "../../shop/shifts/cashRegister";
import { flushPendingCashCloses } from "../../shop/shifts/flushCashCloses";
import { recordPendingCashClose } from "../../shop/shifts/pendingCashCloses";
import { retryVoid } from "../../shop/voids/queuedVoids";
import { persistVoidDb } from "../../shop/voids/voidSale";
import { savePinHash } from "../../staff/pins/pinRecords";
import { pushAll } from "../../sync/push/push";
import { pushUntilEmpty } from "../../sync/push/pushUntilEmpty";
import { currentRoute, goBack, openRoute } from "../navigation";
import { RefusedCashCounts } from "./RefusedCashCounts";
import { useCountReviewCard } from "./useCountReviewCard";

const pause = (ms = 300) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = async (name: string | RegExp, role = "button") => {
  fireEvent.press(screen.getAllByRole(role, { name }).at(-1) as never);
  await pause();
};

let backend: Awaited<ReturnType<typeof connectDevice>>;
beforeEach(async () => {
  setLang("en");
  backend = await connectDevice();
  bindDevice(backend);
  // `bindDevice` signs out the former user. That must have an earlier time than the sign-in below.
  await new Promise((resolve) => setTimeout(resolve, 5));
  signIn(backend);
  await initDb();
  await exec("DELETE FROM tr_shiftlog");
});
afterEach(() => {
  jest.useRealTimers();
  return backend.close();
});

async function startApp(role: string, size = { width: 1280, height: 800 }): Promise<void> {
  setDeviceRole(role);
  render(
    <DeviceScreen size={size}>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
}

test("a user who took over the till must clock in before closing the shift, and their typed count is kept meanwhile", async () => {
  await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn, cashInDrawer)
    VALUES ('s', 'B001', 'open', '2026-12-23T01:00:00.000Z', 300000)`);
  await startApp("kasir");
  act(() => openRoute("Recap"));
  act(() => openRoute("EndShift"));
  await pause();
  for (const key of ["2", "9", "5", "000"])
    fireEvent.press(screen.getByRole("button", { name: key }));
  await press(/^Check first/);
  expect(currentRoute()).toBe("Recap");
  act(() => openRoute("EndShift"));
  await pause();
  await press(/^Closer has no attendance record/);
  expect(currentRoute()).toBe("Attendance");

  await exec(`INSERT INTO tr_shiftlog (id, userId, status, clockIn)
    VALUES ('a', '${getSessionUserId()}', 'absen', '${new Date().toISOString()}')`);
  act(() => void goBack());
  await pause();
  expect(screen.getByDisplayValue("295.000")).toBeTruthy();
  await press("Close Shift");
  screen.getByText("Selisih");
  await press("Continue");

  const approval = backend.holdNext("POST auth/supervisor-approve", {
    body: { success: true, data: { approved: true } },
  });
  for (const key of ["1", "1", "1", "1", "OK"]) await press(key);
  await act(() => approval.arrived);
  await press("Cancel");
  approval.send();
  await pause(600);
  expect(await query("SELECT status FROM tr_shiftlog WHERE id = 's'")).toEqual([
    { status: "open" },
  ]);
  expect(currentRoute()).toBe("EndShift");
});

test("the expected cash at closing includes a payment that another till has corrected", async () => {
  await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn, cashInDrawer)
    VALUES ('s', 'B001', 'open', '2026-01-01', 300000)`);
  const items = [{ id: "custom-1", name: "Tumpeng", basePrice: 60_000, qty: 1 }];
  await saveAndQueueSale({ method: "Tunai", clientId: "corrected", grandTotal: 60_000, items });
  await pushAll();
  await pushAll();
  const order = backend.merchant.orders.find(({ clientId }) => clientId === "corrected");
  if (order) changePayment(order, "Transfer");
  await startApp("kasir");
  act(() => openRoute("EndShift"));
  // 300.000 is shown as the opening cash, and twice as the expected cash.
  await waitFor(() => expect(screen.getAllByText(/300\.000/).length).toBe(3));
});

test.each([
  ["the push", () => pushUntilEmpty()],
  ["a manager's PIN", (salesNum: string) => retryVoid(salesNum, async () => "111222")],
])(
  "the screen for closing a shift names a void that the backend hasn't accepted, until %s has sent it",
  async (_, send) => {
    await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn, cashInDrawer)
    VALUES ('s', 'B001', 'open', '2026-01-01', 300000)`);
    const items = [{ id: "custom-1", name: "Tumpeng", basePrice: 60_000, qty: 1 }];
    const { salesNum } = await saveAndQueueSale({ method: "Tunai", grandTotal: 60_000, items });
    await pushUntilEmpty();
    await startApp("kasir");
    act(() => openRoute("EndShift"));
    backend.answerAlways("POST order/finish", { status: 503 });
    const endOutage = backend.answerAlways("POST api/merchant/orders/{id}/cancel", { status: 503 });
    await persistVoidDb(salesNum, "Entered twice");
    await waitFor(() => screen.getByText(/^Voids that the merchant has not taken yet/));
    endOutage();
    backend.answerAlways("POST api/merchant/orders/{id}/cancel", { body: { success: true } });
    await act(async () => void (await send(salesNum)));
    await pause();
    expect(screen.queryByText(/^Voids that the merchant has not taken yet/)).toBeNull();
  },
);

test("a kitchen device can open its own screen without a shift, but not the cashier screen", async () => {
  await exec(`INSERT INTO tr_shiftlog (id, branchId, terminalId, status, clockIn, clockOut, syncDate)
    VALUES ('s', 'B001', 'T09', 'CLOSED', '2026-12-23T01:00:00.000Z', '2026-12-23T09:00:00.000Z', 'x')`);
  await startApp("dapur");
  expect(currentRoute()).toBe("Kitchen");
  act(() => openRoute("Settings"));
  await pause();
  await press("Open menu");
  await press("Kitchen", "menuitem");
  expect(currentRoute()).toBe("Kitchen");
  await press("Open menu");
  await press("Orders", "menuitem");
  expect(currentRoute()).toBe("Shift");
});

test("a count that is refused because of unpaid orders is shown until the backend accepts it", async () => {
  await cashOpenBe(0);
  const at = "2026-12-23T09:00:00.000Z";
  await recordPendingCashClose({ sessionId: "501", actualCash: 0, note: null, at });
  render(<RefusedCashCounts />);
  const route = "POST api/merchant/cash-registers/sessions/{sessionId}/close";
  backend.answerNext(route, { status: 409, body: { error: "OPEN_POS_ORDERS" } });
  await act(flushPendingCashCloses);
  await screen.findByText(/drawer count of 23 Dec 2026.* unpaid orders in that drawer/);
  await act(flushPendingCashCloses);
  await waitFor(() => expect(screen.queryByText(/unpaid orders/)).toBeNull());
});

test("after clocking out past midnight, the screen shows the clock-out until the next evening", async () => {
  const setClock = (time: string) =>
    jest.useFakeTimers({
      now: Date.parse(time),
      doNotFake: ["setTimeout", "clearTimeout", "setImmediate", "nextTick"],
    });
  setClock("2026-12-24T00:30:00Z");
  saveSession({ ...getSession(), name: "Bima" });
  await savePinHash("2", "222333");
  await exec(`INSERT OR REPLACE INTO ms_posuser (id, username) VALUES ('2', 'bima');
    INSERT INTO tr_shiftlog (id, userId, status, clockIn)
    VALUES ('a', '2', 'absen', '2026-12-23T17:00:00.000Z')`);
  await startApp("kasir");
  act(() => openRoute("Attendance"));
  await pause();
  const clock = async (button: string) => {
    for (const key of "222333") fireEvent.press(screen.getByRole("button", { name: key }));
    await press(button);
  };
  await clock("Clock Out ›");
  screen.getByText("Clocked Out");
  screen.getByText(/Recorded/);

  setClock("2026-12-24T17:00:00Z");
  act(() => setAppActive(false));
  act(() => setAppActive(true));
  await pause();
  screen.getByText("Not Clocked In");
  // The button ignores a press right after it has changed.
  await pause(400);
  await clock("Clock In ›");
  screen.getByText("Clocked In");
});

test("on a phone, closing a shift without a count hides the keyboard, so that the message can be seen", async () => {
  await exec(`INSERT INTO tr_shiftlog (id, branchId, status, clockIn, cashInDrawer)
    VALUES ('s', 'B001', 'open', '2026-12-23T01:00:00.000Z', 300000);
    INSERT INTO tr_shiftlog (id, userId, status, clockIn)
    VALUES ('a', '${getSessionUserId()}', 'absen', '${new Date().toISOString()}')`);
  await startApp("kasir", { width: 390, height: 844 });
  act(() => openRoute("EndShift"));
  await pause();
  const send = (event: string) =>
    act(() => DeviceEventEmitter.emit(event, { endCoordinates: { height: 300 } }));
  jest.spyOn(Keyboard, "dismiss").mockImplementation(() => send("keyboardDidHide"));
  send("keyboardDidShow");
  await press("Close Shift");
  screen.getByText(/Enter the physical cash/);
});

const Review = () => useCountReviewCard();

test("a manager approves one count after the other, each with its own note", async () => {
  signIn(backend, "ratna");
  for (const id of ["501", "502"]) {
    await cashOpenBe(0);
    await cashCloseBe(id, 90_000);
    await setPendingReviewSid(id);
  }
  await exec(`INSERT INTO tr_shiftlog (id, status, cashSessionId, cashActual, cashDiff)
    VALUES ('far off', 'closed', '501', 90000, 5000)`);
  render(<Review />);
  await pause();
  screen.getByText(/501/);
  screen.getByText("+Rp 5.000");
  fireEvent.changeText(screen.getByLabelText("Review note (required)"), "Ya");
  await press("Approve Cash Session");
  screen.getByText(/502/);
  screen.getByText("Cash session approved.");
  expect(screen.getByLabelText("Review note (required)").props.value).toBe("");
  const counts = backend.merchant.cashRegister.sessions.map(({ status }) => status);
  expect(counts).toEqual(["CLOSED", "PENDING_REVIEW"]);
});
