import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import {
  interruptAtEachStep,
  restoreRealFunctions,
  startInterruptibleTill,
} from "../../../tests/unit/interruptibleApp";
import type { EnqueueUntyped } from "../../../tests/unit/queue";
import type { SalePayload } from "../../backend/outbox/entries";

let backend: DemoBackend;
let session: ReturnType<typeof signIn>;
beforeAll(async () => {
  backend = await connectDevice();
  session = signIn(backend);
});
afterAll(async () => {
  restoreRealFunctions();
  await backend.close();
});

const start = () =>
  startInterruptibleTill(session, () => ({
    ...(require("../../backend/outbox/changedRows") as typeof import("../../backend/outbox/changedRows")),
    ...(require("../../backend/outbox/storedEntries") as typeof import("../../backend/outbox/storedEntries")),
    ...(require("../../backend/outbox/outbox") as { enqueueSync: EnqueueUntyped }),
  }));

type App = Awaited<ReturnType<typeof start>>;

/** Saves a sale that is partly paid from a member's deposit, in one transaction. */
async function saveSale(app: App, id: string): Promise<SalePayload> {
  const salesNum = `S-${id}`;
  const items = [{ menuId: "custom-1", name: "Jus", qty: 1, price: 68500 }];
  const sale: object = { salesNum, client_id: id, method: "Tunai", grandTotal: 68500, items };
  const payload = sale as SalePayload;
  await app.withTransaction(async (tx) => {
    await tx.run(
      "INSERT INTO tr_saleshead (salesNum, client_id, status, grandTotal) VALUES (?, ?, 'paid', 68500)",
      [salesNum, id],
    );
    await tx.run("INSERT OR REPLACE INTO ms_member (id, syncDate) VALUES (?, NULL)", [`M-${id}`]);
    await tx.run(
      "INSERT INTO tr_memberdeposit (id, memberId, trxType, amount) VALUES (?, ?, 'withdraw', 500)",
      [`R-${id}`, `M-${id}`],
    );
    await app.enqueueOutboxPhysical("tr_memberdeposit", `R-${id}`, "insert", tx);
    await app.storeEntry({ id: `order-${id}`, kind: "order", payload }, tx);
  });
  return payload;
}

test("wherever a push is interrupted by the end of the app, the backend books everything once", async () => {
  const { merchant } = backend;
  let count = 0;
  let id = "";
  let payload: SalePayload;
  let sessionsBefore = 0;
  await interruptAtEachStep({
    start,
    prepare: async (app) => {
      count += 1;
      id = `c${count}`;
      sessionsBefore = merchant.cashRegister.sessions.length;
      payload = await saveSale(app, id);
      const move = { op: "be-cash-move", type: "PAID_IN", amount: 5, reason: "x" };
      app.enqueueSync("other", { op: "be-cash-open", openingCash: 0 }, `open-${id}`);
      app.enqueueSync("other", move, `move-${id}`);
      await app.persistOutbox();
    },
    work: async (app) => {
      app.enqueueSync("order", payload, `order-${id}`);
      app.enqueueSync("other", { table: "tr_memberdeposit", rowId: `R-${id}`, op: "insert" });
      await app.pushAll();
      await app.pushAll();
    },
    check: async (app) => {
      for (const _run of [1, 2, 3]) await app.pushAll();
      const orders = merchant.orders.filter(({ clientId }) => clientId === id);
      const member = merchant.customers.find(({ tillKey }) => tillKey === `M-${id}`);
      const drawers = merchant.cashRegister.sessions.slice(sessionsBefore);
      const head = await app.queryFirst(
        `SELECT onlineOrderId, ms_member.syncDate IS NULL AS isMemberDirty
         FROM tr_saleshead JOIN ms_member ON ms_member.id = ? WHERE salesNum = ?`,
        [`M-${id}`, `S-${id}`],
      );
      expect({ orders, member, drawers, head }).toMatchObject({
        orders: [{ payments: [{ amount: 68500 }] }],
        member: { depositBalance: -500 },
        drawers: [{ movements: [{ amount: 5 }] }],
        head: { onlineOrderId: String(orders[0]?.id), isMemberDirty: 0 },
      });
      expect(app.pendingCount()).toBe(0);
      expect(await app.listStoredEntries()).toEqual([]);
    },
  });
  expect(count).toBeGreaterThan(30);
}, 120_000);
