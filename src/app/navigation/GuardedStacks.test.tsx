import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceEventEmitter, StyleSheet } from "react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { exec, initDb } from "../../base/db/database";
import { pressSystemBack } from "../../platform/systemBack.unit";
import { navigationRef, openRoute, startNewOrder } from "../../screens/navigation";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { peekPostLoginRoute, setPostLoginRoute } from "../../session/postLoginRoute";
import { notifyShiftChanged } from "../../shop/shifts/shiftChanges";
import { AboveKeyboard } from "../../ui/AboveKeyboard";
import { GuardedStacks } from "./GuardedStacks";

const stacks = (loggedIn: boolean, bound = true) => (
  <DeviceScreen size={{ width: 1280, height: 800 }}>
    <GuardedStacks loggedIn={loggedIn} bound={bound} />
  </DeviceScreen>
);

const listOpenRoutes = () => navigationRef.getRootState()?.routes.map(({ name }) => name);
const pause = (ms: number) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));

beforeAll(initDb);
beforeEach(async () => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await exec("DELETE FROM tr_shiftlog");
  setDeviceRole("kasir");
});

test("binding the device or signing in opens a new stack without the old screens", async () => {
  const { rerender } = render(stacks(false, false));
  await pause(60);
  expect(listOpenRoutes()).toEqual(["BranchPicker"]);
  act(() => openRoute("Install"));
  rerender(stacks(false, true));
  await pause(60);
  expect(listOpenRoutes()).toEqual(["Login"]);
  rerender(stacks(true));
  await pause(60);
  expect(listOpenRoutes()).toEqual(["Dashboard"]);
});

test("closing the last shift opens the shift screen, and opening a shift opens the home screen", async () => {
  render(stacks(true));
  await pause(60);
  act(() => openRoute("History"));
  await exec("INSERT INTO tr_shiftlog (id, status, clockOut) VALUES ('s', 'closed', 't')");
  act(notifyShiftChanged);
  await pause(60);
  expect(listOpenRoutes()).toEqual(["Shift"]);
  await exec("UPDATE tr_shiftlog SET status = 'open', clockOut = NULL");
  act(notifyShiftChanged);
  await pause(60);
  expect(listOpenRoutes()).toEqual(["Dashboard"]);
});

test.each([
  ["first", "DELETE FROM tr_shiftlog"],
  ["second", "INSERT INTO tr_shiftlog (id, status, clockOut) VALUES ('s', 'closed', 't')"],
])(
  "opening the shift on the %s day shows the cashier screen, with the home screen below it",
  async (_day, log) => {
    await exec(log);
    render(stacks(true));
    await pause(60);
    act(() => openRoute("Shift"));
    await exec("INSERT INTO tr_shiftlog (id, status) VALUES ('t', 'open')");
    act(() => {
      notifyShiftChanged();
      startNewOrder();
    });
    await pause(60);
    expect(listOpenRoutes()).toEqual(["Dashboard", "Cashier"]);
  },
);

test("the kitchen starts with its tickets although a cook has clocked in, until a shift was closed there", async () => {
  setDeviceRole("dapur");
  await exec(`INSERT INTO tr_shiftlog (id, status, terminalId, clockOut) VALUES
    ('cook', 'absen', 'T01', NULL), ('former', 'closed', 'T02', 't')`);
  render(stacks(true));
  await pause(60);
  expect(listOpenRoutes()).toEqual(["Kitchen"]);
  act(() => setDeviceRole("kasir"));
  await pause(60);
  expect(listOpenRoutes()).toEqual(["Shift"]);
  act(() => setDeviceRole("dapur"));
  await pause(60);
  expect(listOpenRoutes()).toEqual(["Kitchen"]);
  await exec("UPDATE tr_shiftlog SET terminalId = 'T01'");
  act(notifyShiftChanged);
  await pause(60);
  expect(listOpenRoutes()).toEqual(["Shift"]);
});

test("a customer display returns to its only screen", async () => {
  setDeviceRole("view_pelanggan");
  render(stacks(true));
  await pause(60);
  act(() => openRoute("Settings"));
  expect(listOpenRoutes()).toEqual(["CustomerDisplay", "Settings"]);
  await pause(80);
  expect(listOpenRoutes()).toEqual(["CustomerDisplay"]);
});

test("the route stored for after the sign-in opens once", async () => {
  setPostLoginRoute("Shift");
  render(stacks(true));
  expect(peekPostLoginRoute()).toBeNull();
  await pause(140);
  expect(listOpenRoutes()).toEqual(["Dashboard", "Shift"]);
});

test("opening a route that is already open shows it with the new parameters, and a new order closes other screens", async () => {
  render(stacks(true));
  await pause(60);
  act(() => openRoute("TerminalPicker", { branchId: "B1", branchName: "Menteng" }));
  act(() => openRoute("Settings"));
  act(() => openRoute("TerminalPicker", { branchId: "B2", branchName: "Dago" }));
  expect(listOpenRoutes()).toEqual(["Dashboard", "TerminalPicker"]);
  expect(navigationRef.getCurrentRoute()?.params).toMatchObject({ branchId: "B2" });
  act(startNewOrder);
  expect(listOpenRoutes()).toEqual(["Dashboard", "Cashier"]);
});

test("the open cashier screen stays open below other screens, and opening the cashier returns to it", async () => {
  render(stacks(true));
  await pause(60);
  act(startNewOrder);
  const cashier = navigationRef.getCurrentRoute()?.key;
  act(() => openRoute("Dashboard"));
  expect(listOpenRoutes()).toEqual(["Dashboard", "Cashier", "Dashboard"]);
  act(() => openRoute("Cashier"));
  expect(listOpenRoutes()).toEqual(["Dashboard", "Cashier"]);
  expect(navigationRef.getCurrentRoute()?.key).toBe(cashier);
});

test("the front screen ends above the keyboard, unless an overlay is open", async () => {
  const emitKeyboardEvent = (event: string) =>
    act(() => DeviceEventEmitter.emit(event, { endCoordinates: { height: 300 } }));
  const listKeyboardPaddings = () =>
    screen
      .UNSAFE_getAllByType(AboveKeyboard)
      .map(({ children: [view] }) =>
        typeof view === "object" ? StyleSheet.flatten(view.props.style).paddingBottom : null,
      );
  render(stacks(true));
  await pause(60);
  act(() => openRoute("History"));
  await pause(60);
  emitKeyboardEvent("keyboardDidShow");
  expect(listKeyboardPaddings()).toEqual([0, 300]);
  emitKeyboardEvent("keyboardDidHide");
  expect(listKeyboardPaddings()).toEqual([0, 0]);
  fireEvent.press(screen.getByRole("button", { name: "Open menu" }));
  emitKeyboardEvent("keyboardDidShow");
  expect(listKeyboardPaddings()).toEqual([0, 0, 300]);
  emitKeyboardEvent("keyboardDidHide");
  await pause(60);
});

test("the system's back button returns to the previous screen, and leaves the app on the first one", async () => {
  render(stacks(true));
  await pause(60);
  act(() => openRoute("History"));
  act(() => expect(pressSystemBack()).toBe(true));
  expect(listOpenRoutes()).toEqual(["Dashboard"]);
  expect(pressSystemBack()).toBe(false);
});
