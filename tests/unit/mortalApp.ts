import type { Session } from "../../src/session/types";

/** Waits for good, as whatever an app was doing when it ended. */
const never = new Promise<never>(() => {});

const real = { fetch: globalThis.fetch, setTimeout: globalThis.setTimeout };

/**
 * Starts the app on what its device has stored, with new modules, which `load` requires. The last one started has to
 * have ended, or to be idle.
 */
function startMortalApp<Modules extends object>(load: () => Modules) {
  let stepsToLive = Number.POSITIVE_INFINITY;
  let end = () => {};
  const hasEnded = new Promise<void>((resolve) => {
    end = resolve;
  });
  const isOver = () => stepsToLive < 0;

  function mortal<Args extends unknown[], Result>(step: (...args: Args) => Promise<Result>) {
    return async (...args: Args): Promise<Result> => {
      stepsToLive -= 1;
      if (isOver()) end();
      const result = isOver() ? never : await step(...args);
      return isOver() ? never : result;
    };
  }
  const allMortal = <Calls extends object>(calls: Calls): Calls =>
    Object.fromEntries(Object.entries(calls).map(([name, call]) => [name, mortal(call)])) as Calls;

  jest.resetModules();
  globalThis.fetch = mortal(real.fetch);
  globalThis.setTimeout = ((task: () => void, ms?: number) =>
    real.setTimeout(() => isOver() || task(), ms).unref()) as typeof setTimeout;
  const { keyValue } =
    require("../../src/platform/keyValue") as typeof import("../../src/platform/keyValue");
  const { secureStore } =
    require("../../src/platform/secureStore") as typeof import("../../src/platform/secureStore");
  Object.assign(keyValue, allMortal(keyValue));
  Object.assign(secureStore, allMortal(secureStore));
  const files =
    require("../../src/platform/database") as typeof import("../../src/platform/database");
  const { openDatabase } = files;
  jest
    .spyOn(files, "openDatabase")
    .mockImplementation(async (name) => allMortal(await openDatabase(name)));

  return {
    ...load(),
    hasEnded,
    /** Lets the app end after so many more steps: requests, statements, and calls of a store. */
    endAfter: (steps: number) => {
      stepsToLive = steps;
    },
  };
}

const loadTill = () => ({
  ...(require("../../src/session/server") as typeof import("../../src/session/server")),
  ...(require("../../src/session/binding") as typeof import("../../src/session/binding")),
  ...(require("../../src/session/session") as typeof import("../../src/session/session")),
  ...(require("../../src/base/db/database") as typeof import("../../src/base/db/database")),
  ...(require("../../src/backend/outbox/outbox") as typeof import("../../src/backend/outbox/outbox")),
  ...(require("../../src/sync/push/pace") as typeof import("../../src/sync/push/pace")),
  ...(require("../../src/sync/push/push") as typeof import("../../src/sync/push/push")),
});

/** The same for a till on which somebody is signed in. */
export async function startMortalTill<Modules extends object>(
  session: Session,
  load: () => Modules,
) {
  const app = startMortalApp(() => ({ ...loadTill(), ...load() }));
  app.pace.betweenItemsMs = 0;
  await Promise.all([app.loadServerState(), app.loadBinding()]);
  app.saveSession(session);
  await app.queueOwed();
  return app;
}

type MortalApp = { endAfter: (steps: number) => void; hasEnded: Promise<void> };

/**
 * Does some work again and again, and lets the app end one step later each time, until the work gets to its end.
 * `check` sees what the next start makes of it.
 */
export async function cutOffAnywhere<App extends MortalApp>(script: {
  start: () => Promise<App>;
  prepare: (app: App) => Promise<unknown>;
  work: (app: App, steps: number) => Promise<unknown>;
  check: (app: App) => Promise<unknown>;
}): Promise<void> {
  const { start, prepare, work, check } = script;
  let app = await start();
  let steps = 0;
  for (let isWhole = false; !isWhole; steps += 1) {
    await prepare(app);
    app.endAfter(steps);
    const whole = work(app, steps).then(() => true);
    isWhole = await Promise.race([whole, app.hasEnded.then(() => false)]);
    // Whatever still goes on behind finished work ends as well.
    app.endAfter(-1);
    app = await start();
    await check(app).catch((error) => {
      throw new Error(`After ${steps} steps: ${error.message}`);
    });
  }
  // Otherwise the work has never begun.
  expect(steps).toBeGreaterThan(5);
}

export function leaveMortalApps(): void {
  Object.assign(globalThis, real);
}
