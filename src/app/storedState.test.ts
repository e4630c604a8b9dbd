/*
 * Checks how long `restoreState` waits for a session and what it returns, using the real session
 * and terminal modules on a key-value store for tests. Binding and session outlast a test, so
 * later tests first remove what they don't want.
 */
import { unitStore } from "../platform/keyValue.unit";
import { getDeviceRole } from "../session/device/deviceRole";
import { logout, saveSession } from "../session/session";
import { adoptTerminalBinding, exitBranchAll } from "../session/terminal";
import { restoreState } from "./storedState";

const terminal = { terminalId: "T1", terminalCode: "K01", branchId: "B1", branchName: "Menteng" };

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test("a bound device gets the role of its terminal, and waits up to a second for a session", async () => {
  adoptTerminalBinding({ ...terminal, deviceId: "d1", tag: "dapur" });
  const done = jest.fn();
  void restoreState().then(done);
  await jest.advanceTimersByTimeAsync(999);
  expect(done).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(1);
  expect(done).toHaveBeenCalledWith({ bound: true });
  expect(getDeviceRole()).toBe("dapur");
});

test.each([
  ["known already", 0],
  ["restored meanwhile", 30],
])("a session that is %s ends the wait", async (_when, ms) => {
  // A session left from before would end the wait by itself.
  logout();
  const done = jest.fn();
  void restoreState().then(done);
  setTimeout(() => saveSession({ username: "sari" }), ms);
  // Far less than the full second, so only the session can have ended the wait.
  await jest.advanceTimersByTimeAsync(30);
  expect(done).toHaveBeenCalledTimes(1);
});

test("the app opens although its stored values can't be read", async () => {
  // If reading fails, the result comes from the binding still in memory, so the one from the first
  // test has to go.
  exitBranchAll();
  unitStore.refuses = true;
  const state = restoreState();
  await jest.advanceTimersByTimeAsync(1000);
  expect(await state).toEqual({ bound: false });
  // The store is shared, so it must accept reads again.
  unitStore.refuses = false;
});
