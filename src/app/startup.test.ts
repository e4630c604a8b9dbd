/*
 * Runs the startup task with fake timers and replaced services, and checks when it ends and what
 * it returns. Time moves only when a test advances it, so the limit of one second can be checked
 * to the millisecond.
 */
import { getDeviceRole } from "../lib/device/deviceRole";
import type { TerminalBinding } from "../session/types";
import { runStateTask } from "./startup";
import { createTestServices } from "./testServices";

const binding = { terminalId: "T1", tag: "dapur" } as TerminalBinding;
const mounted = () => true;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test("a bound device takes the role of its terminal, and waits a second for a session", async () => {
  const task = runStateTask(
    createTestServices({ hydrateTerminalState: async () => ({ binding }) }),
    mounted,
  );
  const done = jest.fn();
  void task.then(done);
  // Stops one millisecond short of the limit, so a shorter wait would fail here and a longer one
  // at the next step.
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
  const services = createTestServices({
    subscribeSession: (listener) => {
      announce(listener);
      return unsubscribe;
    },
  });
  const done = jest.fn();
  void runStateTask(services, mounted).then(done);
  await jest.advanceTimersByTimeAsync(30);
  expect(done).toHaveBeenCalledWith({ bound: false });
  expect(unsubscribe).toHaveBeenCalledTimes(1);
});

test("the app opens whatever fails, and does nothing for a root that has gone", async () => {
  // The failure skips the wait for a session, so no timer has to be advanced. The result then
  // depends on `getBinding` alone.
  const failing = createTestServices({ hydrateTerminalState: () => Promise.reject(new Error()) });
  expect(await runStateTask(failing, mounted)).toEqual({ bound: false });
  const boundDevice = { ...failing, getBinding: () => binding };
  expect(await runStateTask(boundDevice, mounted)).toEqual({ bound: true });
  const flushPendingRevokes = jest.fn(async () => {});
  // The root counts as gone, so the task must end with null after its wait, before it starts
  // sending revokes.
  const task = runStateTask(createTestServices({ flushPendingRevokes }), () => false);
  await jest.advanceTimersByTimeAsync(1000);
  expect(await task).toBeNull();
  expect(flushPendingRevokes).not.toHaveBeenCalled();
});
