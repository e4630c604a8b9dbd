import type { DemoBackend } from "../../../demo/backend";
import { changePayment, type DemoOrder } from "../../../demo/orders";
import { findVoucher, undoRedemption } from "../../../demo/vouchers";
import { connectTill } from "../../../tests/unit/device";
import { enqueueSync, keepOnlyItems, queueStoredEntries } from "../../backend/outbox/outbox";
import { setWatermark } from "../../backend/outbox/syncState";
import { exec, initDb, query, queryFirst, run } from "../../base/db/database";
import { loadPaymentsAndRefunds } from "../../shop/history/paymentsAndRefunds";
import { storeBackendStatus } from "../../shop/sales/backendStatus";
import { saveAndQueueSale } from "../../shop/sales/saleWriter";
import { fetchSplitPayments } from "../../shop/sales/splitPayments";
import { calculateExpectedCash, loadShiftCash } from "../../shop/shifts/shiftCash";
import { persistPayChangeDb } from "../../shop/voids/changePayment";
import { planRefunds } from "../../shop/voids/refunds";
import { loadSaleToVoid } from "../../shop/voids/saleToVoid";
import { planVoid } from "../../shop/voids/voidPlan";
import { persistVoid, persistVoidDb } from "../../shop/voids/voidSale";
import { METHODS_FOR_CORRECTION } from "../../shop/voids/writePaymentMethod";
import { pushAll } from "../push/push";
import { pushUntilEmpty } from "../push/pushUntilEmpty";
import { pullMaster } from "./pullMaster";

let backend: DemoBackend;
beforeAll(async () => {
  backend = await connectTill();
  await initDb();
});
afterAll(() => backend.close());

let order: DemoOrder;
let salesNum = "";
let saleCount = 0;

/** Sells for 110,400 in cash. The drawer had 100,000 before. */
beforeEach(async () => {
  saleCount += 1;
  salesNum = `S${saleCount}`;
  keepOnlyItems([]);
  await exec(`DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu; DELETE FROM tr_salespayment;
    DELETE FROM tr_kvoprocessqueue; DELETE FROM tr_cancelmenu; DELETE FROM tr_shiftlog;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn, cashInDrawer)
      VALUES ('shift', 'B001', 'open', '2026-01-01', 100000)`);
  const items = [
    { id: "custom-1", name: "Tumpeng", basePrice: 60_000, qty: 1 },
    { id: "12", name: "Es Teler", basePrice: 25_200, qty: 2 },
  ];
  const clientId = `c${saleCount}`;
  await saveAndQueueSale({ method: "Tunai", salesNum, clientId, grandTotal: 110_400, items });
  await pushAll();
  await pushAll();
  const sold = backend.merchant.orders.find((each) => each.clientId === clientId);
  if (!sold) throw new Error("The merchant has no such order.");
  order = sold;
  expect(await pullAndReadSale()).toEqual(AS_SOLD);
});

const AS_SOLD = ["paid", 110_400, 110_400, "Tunai", "1,2", 210_400];

/**
 * Pulls the sales. Returns the sale's values, the quantities of its dishes, and the cash that
 * should be in the drawer.
 */
async function pullAndReadSale() {
  await pullMaster(["sales"]);
  const [head = {}] = await query(
    "SELECT status, grandTotal, paidAmount, paymentMethod FROM tr_saleshead WHERE salesNum = ?",
    [salesNum],
  );
  const lines = await query("SELECT qty FROM tr_salesmenu WHERE salesNum = ?", [salesNum]);
  const dishes = lines.map(({ qty }) => qty).join();
  return [...Object.values(head), dishes, calculateExpectedCash(await loadShiftCash())];
}

/** Refunds an amount at another till, from that till's drawer. */
function refundAtOtherTill(amount = 110_400): void {
  order.refunds.push({ amount, cash: 0 });
  if (amount === 110_400) order.paymentStatus = "REFUNDED";
}

function refundDishAtOtherTill(id: string, qty: number, amount: number): void {
  const change = { action: "void", no: order.orderNumber, voidLines: [{ id, qty }] };
  backend.merchant.saleChanges.push(change);
  refundAtOtherTill(amount);
}

const correctPaymentAtOtherTill = (method: string) => changePayment(order, method);

test("a sale that another till has voided has a total of 0 here, and its cash stays in this drawer", async () => {
  refundAtOtherTill();
  for (const _pull of [1, 2]) {
    expect(await pullAndReadSale()).toEqual(["void", 0, 0, "Tunai", "1,2", 210_400]);
  }
});

test.each<[string, () => Promise<unknown>, isReturned: boolean]>([
  ["a pull", pullAndReadSale, false],
  ["a live message", () => storeBackendStatus(salesNum, "void"), false],
  ["a pull, and the merchant has returned it already", pullAndReadSale, true],
])(
  "the voucher of a sale that another till has voided comes back once, also if the app ends after %s",
  async (_, hearOfVoid, isReturned) => {
    const { vouchers } = backend.merchant.floor;
    const readQuotas = async () => [
      (await queryFirst("SELECT quota FROM ms_voucher WHERE voucherCode = 'TEMAN15'"))?.quota,
      vouchers.find(({ code }) => code === "TEMAN15")?.quota,
    ];
    await pullMaster(["voucher"]);
    salesNum = `V${saleCount}`;
    const items = [{ id: "custom-1", name: "Tumpeng", basePrice: 15_000, qty: 1 }];
    const clientId = `v${saleCount}`;
    const voucher = { voucherCode: "TEMAN15", discountTotal: 15_000 };
    await saveAndQueueSale({
      method: "Tunai",
      salesNum,
      clientId,
      grandTotal: 0,
      items,
      ...voucher,
    });
    await pushUntilEmpty();
    expect(await readQuotas()).toEqual([19, 19]);
    const sold = backend.merchant.orders.find((each) => each.clientId === clientId);
    if (sold) sold.paymentStatus = "REFUNDED";
    const voucherThere = findVoucher(backend.merchant.floor, "TEMAN15");
    if (isReturned && voucherThere) undoRedemption(backend.merchant.floor, voucherThere);
    if (isReturned) await pullMaster(["voucher"]);

    await hearOfVoid();
    keepOnlyItems([]);
    await queueStoredEntries();
    for (const _pull of [1, 2]) {
      await pushUntilEmpty();
      await storeBackendStatus(salesNum, "void");
      expect((await pullAndReadSale())[0]).toBe("void");
      await pullMaster(["voucher"]);
      expect(await readQuotas()).toEqual([20, 20]);
    }
  },
);

test("dishes that another till has refunded are removed from the sale here, and aren't refunded again", async () => {
  refundDishAtOtherTill("12", 1, 25_200);
  for (const _pull of [1, 2]) {
    expect(await pullAndReadSale()).toEqual(["paid", 85_200, 85_200, "Tunai", "1,1", 210_400]);
  }
  await persistVoidDb(salesNum, "x");
  expect(await pullAndReadSale()).toEqual(["void", 0, 0, "Tunai", "1,1", 125_200]);
});

test("if several tills refund dishes of one sale, each piece is refunded only once", async () => {
  await persistVoid(salesNum, [{ id: "12", qty: 1 }], "x");
  await pushAll();
  refundDishAtOtherTill("12", 1, 25_200);
  for (const _pull of [1, 2]) {
    expect(await pullAndReadSale()).toEqual(["paid", 60_000, 60_000, "Tunai", "1,0", 185_200]);
  }
});

test("a refund of one custom dish doesn't remove another one", async () => {
  salesNum = "own";
  const items = [
    { id: "custom-1", name: "Tumpeng", basePrice: 60_000, qty: 1 },
    { id: "custom-2", name: "Rendang", basePrice: 40_000, qty: 1 },
  ];
  await saveAndQueueSale({
    method: "Tunai",
    salesNum,
    clientId: "own",
    grandTotal: 100_000,
    items,
  });
  await pushUntilEmpty();
  await persistVoid(salesNum, [{ id: "custom-2", qty: 1 }], "x");
  await pushUntilEmpty();
  expect(await pullAndReadSale()).toEqual(["paid", 60_000, 60_000, "Tunai", "1,0", 270_400]);
});

test("the kitchen's ticket is void if another till has refunded all its dishes", async () => {
  await run("UPDATE tr_salesmenu SET ticketId = 'kt-moved-1' WHERE menuId = 'custom-1'");
  await run(
    "INSERT INTO tr_kitchenticket (id, salesNum, status) VALUES ('kt-moved-1', ?, 'Diproses')",
    [salesNum],
  );
  refundDishAtOtherTill("custom-1", 1, 60_000);
  await pullAndReadSale();
  const tickets = "SELECT status FROM tr_kitchenticket WHERE salesNum = ? ORDER BY rowid";
  expect(await query(tickets, [salesNum])).toEqual([{ status: "Baru" }, { status: "Batal" }]);
});

test("the drawer's cash follows a payment method that another till has corrected, for one payment or two", async () => {
  for (const parts of [1, 2]) {
    if (parts === 2) {
      await run("UPDATE tr_salespayment SET amount = 60400 WHERE salesNum = ?", [salesNum]);
      await run(
        `INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount, shiftId)
         VALUES ('part', ?, 'Tunai', 50000, 'shift')`,
        [salesNum],
      );
    }
    for (const method of METHODS_FOR_CORRECTION) {
      correctPaymentAtOtherTill(method);
      expect((await pullAndReadSale()).at(-1)).toBe(method === "Tunai" ? 210_400 : 100_000);
      correctPaymentAtOtherTill("Tunai");
      expect(await pullAndReadSale()).toEqual(AS_SOLD);
    }
  }
});

test("the last correction of a payment method counts, even on the till that made the sale or refunded a dish", async () => {
  await persistVoid(salesNum, [{ id: "12", qty: 1 }], "x");
  await persistPayChangeDb(salesNum, "Transfer");
  await pushAll();
  // The refund of the dish was paid in cash, so it still reduces this drawer.
  expect((await pullAndReadSale()).at(-1)).toBe(74_800);
  expect(await loadPaymentsAndRefunds(salesNum)).toMatchObject({
    refunds: [{ method: "Tunai", amount: 25_200 }],
  });
  correctPaymentAtOtherTill("Tunai");
  expect((await pullAndReadSale()).at(-1)).toBe(185_200);
});

test("a correction that another till makes later also counts for a sale that was pulled", async () => {
  await run("DELETE FROM tr_salespayment WHERE salesNum = ?", [salesNum]);
  await persistPayChangeDb(salesNum, "QRIS");
  await pushAll();
  await pullAndReadSale();
  correctPaymentAtOtherTill("Tunai");
  expect((await pullAndReadSale())[3]).toBe("Tunai");
});

test("a backend that ignores the corrections of this till doesn't undo them", async () => {
  const endFailure = backend.answerAlways("POST order/finish", { body: { success: true } });
  await persistPayChangeDb(salesNum, "QRIS");
  await persistVoid(salesNum, [{ id: "12", qty: 1 }], "x");
  await pushAll();
  const changed = ["paid", 85_200, 85_200, "QRIS", "1,1", 100_000];
  expect(await pullAndReadSale()).toEqual(changed);
  endFailure();

  keepOnlyItems([]);
  const note = { action: "change-payment", no: salesNum, method: "QRIS" } as const;
  enqueueSync("order", { ...note, salesNum, client_id: "x" }, "x");
  refundAtOtherTill(85_200);
  order.paymentStatus = "REFUNDED";
  expect(await pullAndReadSale()).toEqual(changed);
  keepOnlyItems([]);
  expect((await pullAndReadSale())[0]).toBe("void");
});

test.each(["before", "after"])(
  "a bank transfer that this till corrects twice isn't counted as cash if the backend ignores corrections (sale sent %s the first one)",
  async (sent) => {
    salesNum = `T${saleCount}`;
    const items = [{ id: "custom-1", name: "Tumpeng", basePrice: 60_000, qty: 1 }];
    const sale = { method: "Transfer", salesNum, clientId: `t${saleCount}`, grandTotal: 60_000 };
    await saveAndQueueSale({ ...sale, items });
    if (sent === "before") await pushAll();
    const endFailure = backend.answerAlways("POST order/finish", { body: { success: true } });
    for (const method of ["Tunai", "Debit"]) {
      await persistPayChangeDb(salesNum, method);
      await pushUntilEmpty();
    }
    expect(await pullAndReadSale()).toEqual(["paid", 60_000, 60_000, "Debit", "1", 210_400]);
    endFailure();
  },
);

test("a correction from before an app update stays, and later corrections by other tills are taken over", async () => {
  await run("UPDATE tr_salespayment SET paymentMethod = 'QRIS'");
  await run("UPDATE tr_saleshead SET paymentMethod = 'QRIS', methodThere = ''");
  correctPaymentAtOtherTill("EDC");
  expect((await pullAndReadSale())[3]).toBe("QRIS");
  correctPaymentAtOtherTill("Transfer");
  expect((await pullAndReadSale())[3]).toBe("Transfer");
});

test("if one of two custom dishes with the same name is refunded elsewhere, one is left", async () => {
  const tumpeng = { name: "Tumpeng", basePrice: 60_000, qty: 1 };
  const items = ["custom-1", "custom-2"].map((id) => ({ id, ...tumpeng }));
  salesNum = "two";
  await saveAndQueueSale({
    method: "Tunai",
    salesNum,
    clientId: "two",
    grandTotal: 120_000,
    items,
  });
  await pushAll();
  await pushAll();
  const sold = backend.merchant.orders.find(({ clientId }) => clientId === "two");
  const voidLines = [{ id: "custom-1", qty: 1 }];
  backend.merchant.saleChanges.push({ action: "void", no: sold?.orderNumber, voidLines });
  sold?.refunds.push({ amount: 60_000, cash: 0 });
  expect(await pullAndReadSale()).toEqual(["paid", 60_000, 60_000, "Tunai", "1,0", 330_400]);
});

test("refunded dishes are removed even if the backend doesn't reduce the paid amount", async () => {
  const dish = { menuId: "12", name: "Es Teler", qty: 2, unitPrice: 25_200 };
  const row = { salesNum, client_id: `c${saleCount}`, grandTotal: 50_400, paidAmount: 110_400 };
  backend.answerNext("GET main/get-sales", { body: [{ ...row, items: [dish] }] });
  expect(await pullAndReadSale()).toEqual(["paid", 50_400, 50_400, "Tunai", "0,2", 210_400]);
});

test("a dish that was moved from another table stays in the sale as long as the backend has its payment", async () => {
  await run("UPDATE tr_salesmenu SET ticketId = 'kt-moved-1' WHERE menuId = '12'");
  const [dish] = [{ menuId: "custom-1", name: "Tumpeng", qty: 1, unitPrice: 60_000 }];
  const row = { salesNum, client_id: `c${saleCount}`, grandTotal: 60_000, items: [dish] };
  for (const paid of [{ paidAmount: 110_400 }, { paidAmount: 120_000, changeAmount: 9600 }]) {
    backend.answerNext("GET main/get-sales", { body: [{ ...row, ...paid }] });
    expect(await pullAndReadSale()).toEqual(AS_SOLD);
  }
});

test("an answer without dishes removes none", async () => {
  const row = { salesNum, client_id: `c${saleCount}`, status: "PAID", paymentMethod: "Tunai" };
  backend.answerNext("GET main/get-sales", { body: [{ ...row, grandTotal: 110_000 }] });
  expect(await pullAndReadSale()).toEqual(AS_SOLD);
});

test("a refund of another till's split payment takes the cash from this drawer and returns the deposit", async () => {
  await pullMaster(["member"]);
  const readBalance = () => queryFirst("SELECT depositBalance FROM ms_member WHERE id = 'MC101'");
  const before = await readBalance();
  await saveAndQueueSale({
    method: "Tunai",
    salesNum: "split",
    clientId: "split",
    grandTotal: 72_500,
    memberId: "MC101",
    customerId: 101,
    payments: [
      { method: "Deposit", amount: 58_000, memberId: "MC101" },
      { method: "Tunai", amount: 14_500 },
    ],
    items: [{ id: "custom-1", name: "Tumpeng", basePrice: 72_500, qty: 1 }],
  });
  await pushUntilEmpty();
  // Deletes the sale here, so that this device becomes another till.
  await exec(`DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu; DELETE FROM tr_salespayment;
    DELETE FROM tr_salesinfo`);
  await setWatermark("sales", { pull: "" });
  await pullMaster(["sales"]);
  const planSplitRefunds = async () => {
    const sale = await loadSaleToVoid("split");
    return sale && planRefunds(sale, planVoid(sale));
  };
  expect(await planSplitRefunds()).toEqual([{ method: "Split", amount: 72_500 }]);
  await fetchSplitPayments("split", 2000);
  expect(await planSplitRefunds()).toMatchObject([
    { method: "Deposit", amount: 58_000 },
    { method: "Tunai", amount: 14_500 },
  ]);
  await persistVoidDb("split", "x");
  expect(await readBalance()).toEqual(before);
  expect(calculateExpectedCash(await loadShiftCash())).toBe(85_500);
});
