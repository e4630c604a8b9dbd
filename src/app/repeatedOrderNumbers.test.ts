import type { DemoBackend } from "../../demo/backend";
import type { DemoOrder } from "../../demo/orders";
import { connectTill } from "../../tests/unit/device";
import { waitUntil } from "../../tests/unit/stoppedTime";
import { exec, initDb } from "../base/db/database";
import { DAY_MS } from "../base/time/days";
import { mergeHistoryTxns } from "../shop/history/historyList";
import { pullServerHistoryTxns } from "../shop/history/serverHistory";
import { loadHistory } from "../shop/history/storedHistory";
import { persistVoidDb } from "../shop/voids/voidSale";
import { pullMaster } from "../sync/pull/pullMaster";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectTill();
  await initDb();
  await exec("DELETE FROM tr_saleshead");
});
afterEach(() => backend.close());

test("if orders of two days have the same number, only the chosen one is voided", async () => {
  const { orders } = backend.merchant;
  const [sample] = orders;
  if (!sample) throw new Error("Nobody has ordered.");
  const sell = (id: number, daysAgo: number) => {
    const paidAt = new Date(Date.now() - daysAgo * DAY_MS).toISOString();
    const payments: DemoOrder["payments"] = [
      { method: "CASH_ON_COUNTER", amount: id, tip: 0, paidAt },
    ];
    const sold = { source: "POS", orderNumber: "A-12", paymentStatus: "PAID" } as const;
    const order = { ...sample, ...sold, id, payments, total: id, createdAt: paidAt };
    orders.push({ ...order, clientId: `c${id}`, answers: new Map(), refunds: [] });
  };
  sell(1301, 0);
  sell(1300, 1);
  await pullMaster(["sales"]);

  const shown = mergeHistoryTxns(await loadHistory(), await pullServerHistoryTxns());
  const today = shown.filter(({ no }) => no === "A-12").find(({ total }) => total === 1301);
  expect(shown.filter(({ no }) => no === "A-12")).toHaveLength(2);
  await persistVoidDb("A-12", "Entered twice", undefined, async () => "111222", today?.orderId);
  const isVoid = (id: number) => orders.find((each) => each.id === id)?.paymentStatus === "VOIDED";
  await waitUntil(() => isVoid(1300) || isVoid(1301));
  expect(isVoid(1300)).toBe(false);
});
