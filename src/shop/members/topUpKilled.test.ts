import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import {
  interruptAtEachStep,
  restoreRealFunctions,
  startInterruptibleTill,
} from "../../../tests/unit/interruptibleApp";

const TOPUP = "POST member-deposit-withdrawal/topup";

const pause = () => new Promise((resolve) => setTimeout(resolve, 10));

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
    ...(require("./topUp") as typeof import("./topUp")),
    ...(require("./registration") as typeof import("./registration")),
  }));

const findCustomer = () => backend.merchant.customers.find(({ id }) => id === 101);
const readBackendBalance = () => Number(findCustomer()?.depositBalance);

test.each(["persistDeposit", "persistTopup"] as const)(
  "wherever the app ends during %s, the drawer, the member and the backend agree",
  async (topUp) => {
    let before = 0;
    let reconnect = () => {};
    await interruptAtEachStep({
      start,
      prepare: async (app) => {
        before = readBackendBalance();
        await app.exec(`DELETE FROM tr_memberdeposit; DELETE FROM ms_member;
        INSERT INTO ms_member (id, depositBalance, syncDate) VALUES ('MC101', ${before}, '2026')`);
      },
      work: async (app, steps) => {
        // Every second answer is lost.
        if (steps % 2) reconnect = backend.answerAlways(TOPUP, { drop: "after" });
        await app[topUp]({ memberId: "MC101", amount: 10_000, method: "Tunai" });
        await app.pushAll();
      },
      check: async (app) => {
        reconnect();
        await app.pushAll();
        await app.pushAll();
        const read = () =>
          app.queryFirst<{ cash: number; balance: number }>(
            `SELECT (SELECT IFNULL(SUM(amount), 0) FROM tr_memberdeposit) AS cash,
             depositBalance AS balance FROM ms_member`,
          );
        // The push doesn't wait until the member's balance is fetched.
        const isBalanceFetched = async () => (await read())?.balance === readBackendBalance();
        for (let tries = 0; tries < 50 && !(await isBalanceFetched()); tries += 1) await pause();
        const cash = readBackendBalance() - before;
        expect([0, 10_000]).toContain(cash);
        expect(await read()).toEqual({ cash, balance: before + cash });
        expect(app.pendingCount()).toBe(0);
      },
    });
  },
  60_000,
);

test("wherever the app ends during a registration, each member on the till is also in the backend", async () => {
  await interruptAtEachStep({
    start,
    prepare: (app) =>
      app.exec(`DELETE FROM ms_member; INSERT OR REPLACE INTO tr_shiftlog (id, branchId, status, clockIn)
        VALUES ('s', 'B001', 'open', '2026')`),
    work: (app) => app.saveMember("Ani", "0811222333", ""),
    check: async (app) => {
      await app.pushAll();
      const members = await app.query<{ id: string }>("SELECT id FROM ms_member");
      const keys = backend.merchant.customers.map(({ tillKey }) => tillKey);
      for (const { id } of members) expect(keys).toContain(id);
    },
  });
}, 60_000);
