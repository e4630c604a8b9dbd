import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import type { QueueAnything } from "../../../tests/unit/queue";
import type { SalePayload } from "../../backend/outbox/entries";
import type { Database } from "../../platform/database.types";

/** Waits for good, as whatever an app was doing when it ended. */
const never = new Promise<never>(() => {});

const real = { fetch: globalThis.fetch, setTimeout: globalThis.setTimeout };
let backend: DemoBackend;
beforeAll(async () => {
  backend = await connectDevice();
});
afterAll(async () => {
  Object.assign(globalThis, real);
  await backend.close();
});

/** Starts the app on what is stored. */
function startApp() {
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
  const { pace } = require("./pace") as typeof import("./pace");
  pace.betweenItemsMs = 0;
  const { keyValue } =
    require("../../platform/keyValue") as typeof import("../../platform/keyValue");
  const { secureStore } =
    require("../../platform/secureStore") as typeof import("../../platform/secureStore");
  Object.assign(keyValue, allMortal(keyValue));
  Object.assign(secureStore, allMortal(secureStore));
  const platform = require("../../platform/database") as typeof import("../../platform/database");
  const { openDatabase } = platform;
  jest
    .spyOn(platform, "openDatabase")
    .mockImplementation(async (name): Promise<Database> => allMortal(await openDatabase(name)));

  return {
    hasEnded,
    /** Lets the app end after so many more steps: requests, statements, and calls of a store. */
    endAfter: (steps: number) => {
      stepsToLive = steps;
    },
    server: require("../../session/server") as typeof import("../../session/server"),
    binding: require("../../session/binding") as typeof import("../../session/binding"),
    session: require("../../session/session") as typeof import("../../session/session"),
    database: require("../../base/db/database") as typeof import("../../base/db/database"),
    outbox:
      require("../../backend/outbox/outbox") as typeof import("../../backend/outbox/outbox") & {
        enqueueSync: QueueAnything;
      },
    rows: require("../../backend/outbox/changedRows") as typeof import("../../backend/outbox/changedRows"),
    owed: require("../../backend/outbox/owedItems") as typeof import("../../backend/outbox/owedItems"),
    push: require("./push") as typeof import("./push"),
  };
}

type App = ReturnType<typeof startApp>;

/** A sale that is partly paid from a member's deposit, as it is saved: all in one transaction. */
async function saveSale({ database, rows, owed }: App, id: string): Promise<SalePayload> {
  const salesNum = `S-${id}`;
  const items = [{ menuId: "custom-1", name: "Jus", qty: 1, price: 68500 }];
  const sale: object = { salesNum, client_id: id, method: "Tunai", grandTotal: 68500, items };
  const payload = sale as SalePayload;
  await database.withTransaction(async (tx) => {
    await tx.run(
      "INSERT INTO tr_saleshead (salesNum, client_id, status, grandTotal) VALUES (?, ?, 'paid', 68500)",
      [salesNum, id],
    );
    await tx.run("INSERT OR REPLACE INTO ms_member (id, syncDate) VALUES (?, NULL)", [`M-${id}`]);
    await tx.run(
      "INSERT INTO tr_memberdeposit (id, memberId, trxType, amount) VALUES (?, ?, 'withdraw', 500)",
      [`R-${id}`, `M-${id}`],
    );
    await rows.enqueueOutboxPhysical("tr_memberdeposit", `R-${id}`, "insert", tx);
    await owed.keepOwedItem({ id: `order-${id}`, kind: "order", payload }, tx);
  });
  return payload;
}

test("wherever a push is cut off by the app's end, the backend books everything once", async () => {
  const { merchant } = backend;
  const session = signIn(backend);

  async function start(): Promise<App> {
    const app = startApp();
    await Promise.all([app.server.loadServerState(), app.binding.loadBinding()]);
    app.session.saveSession(session);
    await app.outbox.queueOwed();
    return app;
  }

  let app = await start();
  let steps = 0;
  for (let isWhole = false; !isWhole; steps += 1) {
    const id = `c${steps}`;
    const sessionsBefore = merchant.cashRegister.sessions.length;
    const payload = await saveSale(app, id);
    const move = { op: "be-cash-move", type: "PAID_IN", amount: 5, reason: "x" };
    app.outbox.enqueueSync("other", { op: "be-cash-open", openingCash: 0 }, `open-${id}`);
    app.outbox.enqueueSync("other", move, `move-${id}`);
    await app.outbox.persistOutbox();

    app.endAfter(steps);
    const work = async ({ outbox, push }: App) => {
      outbox.enqueueSync("order", payload, `order-${id}`);
      outbox.enqueueSync("other", { table: "tr_memberdeposit", rowId: `R-${id}`, op: "insert" });
      await push.pushAll();
      await push.pushAll();
      isWhole = true;
    };
    await Promise.race([work(app), app.hasEnded]);
    app = await start();
    for (const _run of [1, 2, 3]) await app.push.pushAll();

    const orders = merchant.orders.filter(({ clientId }) => clientId === id);
    const member = merchant.customers.find(({ tillKey }) => tillKey === `M-${id}`);
    const drawers = merchant.cashRegister.sessions.slice(sessionsBefore);
    const head = await app.database.queryFirst(
      `SELECT onlineOrderId, ms_member.syncDate IS NULL AS isMemberDirty
       FROM tr_saleshead JOIN ms_member ON ms_member.id = ? WHERE salesNum = ?`,
      [`M-${id}`, `S-${id}`],
    );
    expect({ steps, orders, member, drawers, head }).toMatchObject({
      steps,
      orders: [{ payments: [{ amount: 68500 }] }],
      member: { depositBalance: -500 },
      drawers: [{ movements: [{ amount: 5 }] }],
      head: { onlineOrderId: String(orders[0]?.id), isMemberDirty: 0 },
    });
    expect(app.outbox.pendingCount()).toBe(0);
    expect(await app.owed.listOwedItems()).toEqual([]);
  }
  expect(steps).toBeGreaterThan(30);
}, 120_000);
