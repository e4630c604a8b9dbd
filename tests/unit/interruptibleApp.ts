import type { Session } from "../../src/session/types";

/** Never settles, like the calls of an app that has ended. */
const pendingForever = new Promise<never>(() => {});

const real = { fetch: globalThis.fetch, setTimeout: globalThis.setTimeout };

/**
 * Starts the app as after a restart: its modules are loaded anew, and only what the device has
 * stored is still there. `load` loads the modules that the test needs, and returns their functions.
 * The app that was started before must have ended or be idle.
 */
function startInterruptibleApp<Modules extends object>(load: () => Modules) {
  let stepsLeft = Number.POSITIVE_INFINITY;
  let end = () => {};
  const hasEnded = new Promise<void>((resolve) => {
    end = resolve;
  });
  const hasAppEnded = () => stepsLeft < 0;

  function makeInterruptible<Args extends unknown[], Result>(
    step: (...args: Args) => Promise<Result>,
  ) {
    return async (...args: Args): Promise<Result> => {
      stepsLeft -= 1;
      if (hasAppEnded()) end();
      const result = hasAppEnded() ? pendingForever : await step(...args);
      return hasAppEnded() ? pendingForever : result;
    };
  }
  const makeAllInterruptible = <Calls extends object>(calls: Calls): Calls =>
    Object.fromEntries(
      Object.entries(calls).map(([name, call]) => [name, makeInterruptible(call)]),
    ) as Calls;

  jest.resetModules();
  globalThis.fetch = makeInterruptible(real.fetch);
  globalThis.setTimeout = ((task: () => void, ms?: number) =>
    real.setTimeout(() => hasAppEnded() || task(), ms).unref()) as typeof setTimeout;
  const { keyValue } =
    require("../../src/platform/keyValue") as typeof import("../../src/platform/keyValue");
  const { secureStore } =
    require("../../src/platform/secureStore") as typeof import("../../src/platform/secureStore");
  Object.assign(keyValue, makeAllInterruptible(keyValue));
  Object.assign(secureStore, makeAllInterruptible(secureStore));
  const databaseModule =
    require("../../src/platform/database") as typeof import("../../src/platform/database");
  const { openDatabase } = databaseModule;
  jest
    .spyOn(databaseModule, "openDatabase")
    .mockImplementation(async (name) => makeAllInterruptible(await openDatabase(name)));

  return {
    ...load(),
    hasEnded,
    /**
     * Ends the app after this number of steps. A step is a request, a database statement, or a call
     * of a store.
     */
    endAfter: (steps: number) => {
      stepsLeft = steps;
    },
  };
}

const loadTill = () => ({
  ...(require("../../src/session/server") as typeof import("../../src/session/server")),
  ...(require("../../src/session/binding") as typeof import("../../src/session/binding")),
  ...(require("../../src/session/session") as typeof import("../../src/session/session")),
  ...(require("../../src/base/db/database") as typeof import("../../src/base/db/database")),
  ...(require("../../src/backend/outbox/outbox") as typeof import("../../src/backend/outbox/outbox")),
  ...(require("../../src/sync/push/pushTiming") as typeof import("../../src/sync/push/pushTiming")),
  ...(require("../../src/sync/push/push") as typeof import("../../src/sync/push/push")),
});

/** Starts the app on a till with a signed-in user. The test can end it at any step. */
export async function startInterruptibleTill<Modules extends object>(
  session: Session,
  load: () => Modules,
) {
  const app = startInterruptibleApp(() => ({ ...loadTill(), ...load() }));
  app.pushTiming.betweenItemsMs = 0;
  await Promise.all([app.loadServerState(), app.loadBinding()]);
  app.saveSession(session);
  await app.queueStoredEntries();
  return app;
}

type InterruptibleApp = { endAfter: (steps: number) => void; hasEnded: Promise<void> };

/**
 * Checks that the app recovers, at whichever step of `work` it is ended. Repeats the work, and ends
 * the app one step later each time, until the work is complete. After each run, the app starts
 * again and `check` checks the result.
 */
export async function interruptAtEachStep<App extends InterruptibleApp>(script: {
  start: () => Promise<App>;
  prepare: (app: App) => Promise<unknown>;
  work: (app: App, steps: number) => Promise<unknown>;
  check: (app: App) => Promise<unknown>;
}): Promise<void> {
  const { start, prepare, work, check } = script;
  let app = await start();
  let steps = 0;
  for (let isComplete = false; !isComplete; steps += 1) {
    await prepare(app);
    app.endAfter(steps);
    const completion = work(app, steps).then(() => true);
    isComplete = await Promise.race([completion, app.hasEnded.then(() => false)]);
    // Also ends what the app still does in the background.
    app.endAfter(-1);
    app = await start();
    await check(app).catch((error) => {
      throw new Error(`After ${steps} steps: ${error.message}`);
    });
  }
  // With fewer steps, the work has never really begun.
  expect(steps).toBeGreaterThan(5);
}

/** Restores the real `fetch` and `setTimeout`. */
export function restoreRealFunctions(): void {
  Object.assign(globalThis, real);
}
