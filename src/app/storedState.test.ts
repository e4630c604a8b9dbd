import { getDeviceRole } from "../session/device/deviceRole";
import type { TerminalBinding } from "../session/types";
import { restoreState, stateServices } from "./storedState";

const binding = { terminalId: "T1", tag: "dapur" } as TerminalBinding;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test("a bound device takes the role of its terminal, and waits a second for a session", async () => {
  const task = restoreState({ ...stateServices, hydrateTerminalState: async () => ({ binding }) });
  const done = jest.fn();
  void task.then(done);
  await jest.advanceTimersByTimeAsync(999);
  expect(done).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(1);
  expect(done).toHaveBeenCalledWith({ bound: true });
  expect(getDeviceRole()).toBe("dapur");
});

test.each([
  ["known already", (listener: () => void) => listener()],
  ["restored meanwhile", (listener: () => void) => void setTimeout(listener, 30)],
])("a session that is %s ends the wait", async (_when, announce) => {
  const unsubscribe = jest.fn();
  const subscribeSession = (listener: () => void) => {
    announce(listener);
    return unsubscribe;
  };
  const done = jest.fn();
  void restoreState({ ...stateServices, subscribeSession }).then(done);
  await jest.advanceTimersByTimeAsync(30);
  expect(done).toHaveBeenCalledWith({ bound: false });
  expect(unsubscribe).toHaveBeenCalledTimes(1);
});

test("the app opens whatever fails", async () => {
  const failing = {
    ...stateServices,
    hydrateTerminalState: () => Promise.reject(new Error()),
  };
  expect(await restoreState(failing)).toEqual({ bound: false });
  expect(await restoreState({ ...failing, getBinding: () => binding })).toEqual({ bound: true });
});
