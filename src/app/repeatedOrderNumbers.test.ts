import type { DemoBackend } from "../../demo/backend";
import type { DemoOrder } from "../../demo/orders";
import { connectTill } from "../../tests/unit/device";
import { waitUntil } from "../../tests/unit/stoppedTime";
import { exec, initDb } from "../base/db/database";
import { DAY_MS } from "../base/time/days";
import { isRefundUnchanged } from "../screens/history/usePullBeforeRefund";
import { mergeHistoryTxns } from "../shop/history/historyList";
import { storedTimeOf } from "../shop/history/historyTxn";
import { pullServerHistoryTxns } from "../shop/history/serverHistory";
import { loadHistory, loadStoredSale } from "../shop/history/storedHistory";
import { persistPayChangeDb } from "../shop/voids/changePayment";
import { loadSaleForDishVoid } from "../shop/voids/loadSaleForDishVoid";
import { persistVoid, persistVoidDb } from "../shop/voids/voidSale";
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

test("if a pull replaces yesterday's sale by another one with its number, the new one isn't voided or corrected", async () => {
  const pullSale = async (salesDate: string) => {
    const sale = { salesNum: "A-12", salesDate, grandTotal: 25_000, paidAmount: 25_000 };
    const items = [{ menuId: "1", name: "Soto", qty: 1, unitPrice: 25_000 }];
    const stopAnswering = backend.answerAlways("GET main/get-sales", {
      body: [{ ...sale, items }],
    });
    await pullMaster(["sales"]);
    stopAnswering();
    return (await loadStoredSale("A-12"))?.soldAt;
  };
  const yesterday = await pullSale("2026-12-22 10:00:00");
  const today = await pullSale("2026-12-23 10:00:00");
  const soup = [{ id: "1", qty: 1 }];
  expect(await persistVoid("A-12", soup, "Cold", "", yesterday)).toEqual({ ok: false });
  expect(await persistVoidDb("A-12", "Cold", "", undefined, undefined, yesterday)).toEqual({
    ok: false,
  });
  expect(await persistPayChangeDb("A-12", "QRIS", undefined, yesterday)).toEqual({ ok: false });
  expect(await isRefundUnchanged([], { salesNum: "A-12", soldAt: yesterday })).toBe(false);
  expect((await loadSaleForDishVoid("A-12", yesterday)).sale).toBeNull();
  expect(await persistVoid("A-12", soup, "Cold", "", today)).toEqual({ ok: true });
});

test("another till's sale can be voided although the backend has changed its time since it was chosen", async () => {
  const salesNum = "TRX-B001-K02-20261223-0001-00AB";
  const pullSale = async (salesDate: string) => {
    const sale = { salesNum, salesDate, grandTotal: 25_000, paidAmount: 25_000 };
    const stopAnswering = backend.answerAlways("GET main/get-sales", { body: [sale] });
    await pullMaster(["sales"]);
    stopAnswering();
  };
  await pullSale("2026-12-23T10:00:00.512Z");
  const chosen = await loadStoredSale(salesNum);
  await pullSale("2026-12-23T10:00:00Z");
  const soldAt = chosen ? storedTimeOf(chosen) : 0;
  expect(await persistVoidDb(salesNum, "Cold", "", undefined, undefined, soldAt)).toEqual({
    ok: true,
  });
});

test("an order with the number of an earlier sale on this device is recognised as another one by its id", async () => {
  await exec(`INSERT INTO tr_saleshead (salesNum, client_id, branchId, status, onlineOrderId, updatedAt)
    VALUES ('A-12', 'a', 'B001', 'paid', '900', '2026'), ('A-13', 'b', 'B001', 'paid', '901', '2026')`);
  const data = [
    { id: 1301, orderNumber: "A-12", totalAmount: 25_000 },
    { id: 901, orderNumber: "A-13", totalAmount: 25_000 },
  ];
  backend.answerAlways("GET api/merchant/orders/pos/history", { body: { data } });
  const orders = await pullServerHistoryTxns();
  expect(orders.map(({ orderId }) => orderId)).toEqual([1301, undefined]);
  expect(mergeHistoryTxns(await loadHistory(), orders)).toHaveLength(3);
});
