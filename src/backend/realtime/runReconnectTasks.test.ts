/*
 * Checks when `runReconnectTasks` repeats its tasks. `createTask` registers tasks that the tests
 * end by hand, so calls can be placed exactly while a round is running.
 */
import { cancelReconnectTaskRetry, runOnReconnect, runReconnectTasks } from "./runReconnectTasks";

// Some versions of Android's JavaScript engine don't have `allSettled`.
Reflect.deleteProperty(Promise, "allSettled");

/** Registers a task whose runs end when the test resolves or rejects them. */
function createTask() {
  const runs: { resolve: () => void; reject: () => void }[] = [];
  const run = () => new Promise<void>((resolve, reject) => runs.push({ resolve, reject }));
  return { runs, unsubscribe: runOnReconnect(run) };
}

/**
 * A real timer fires only after the pending promise callbacks have run. It would hang under fake
 * timers.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

afterEach(() => jest.useRealTimers());

test("a second call runs the tasks again only if one of them has failed", async () => {
  const pull = createTask();
  const drain = createTask();
  void runReconnectTasks();
  void runReconnectTasks();
  drain.runs[0]?.resolve();
  await settle();
  // One task is still running, so the round isn't over and nothing is repeated yet.
  expect([pull.runs.length, drain.runs.length]).toEqual([1, 1]);

  pull.runs[0]?.reject();
  await settle();
  expect([pull.runs.length, drain.runs.length]).toEqual([2, 2]);
  drain.runs[1]?.resolve();
  pull.runs[1]?.reject();
  await settle();
  // This failure leads to no third round, because nobody has called again since the second one
  // began.
  expect(pull.runs).toHaveLength(2);

  drain.unsubscribe();
  void runReconnectTasks();
  void runReconnectTasks();
  // Withdraws the repetition that the second call has requested, so the failure below stays
  // without effect.
  cancelReconnectTaskRetry();
  pull.runs[2]?.reject();
  await settle();
  expect([pull.runs.length, drain.runs.length]).toEqual([3, 2]);
  // The set of tasks is shared by the whole module, so a task left in it would run in the next
  // test too.
  pull.unsubscribe();
});

test("a task that throws or never ends doesn't keep the tasks from being run again", async () => {
  jest.useFakeTimers();
  const hanging = createTask();
  const stop = runOnReconnect(() => {
    // Thrown before any promise exists. The async wrapper in `runOnReconnect` turns it into a
    // rejection, so the hanging task is still started.
    throw new Error("at once");
  });
  const first = runReconnectTasks();
  void runReconnectTasks();
  expect(hanging.runs).toHaveLength(1);
  // The second call starts the tasks again only when the hanging task has timed out.
  await jest.advanceTimersByTimeAsync(300_000);
  expect(hanging.runs).toHaveLength(2);
  hanging.runs[1]?.resolve();
  await first;
  void runReconnectTasks();
  // A third run shows that the earlier rounds have released the lock.
  expect(hanging.runs).toHaveLength(3);
  hanging.runs[2]?.resolve();
  hanging.unsubscribe();
  stop();
});
