import { contentOf, openShop } from "../../../tests/unit/shop";
import { failStatement } from "../../../tests/unit/statements";
import { keepOnlyItems, listOutbox, queueStoredEntries } from "../../backend/outbox/outbox";
import { query, queryFirst, run } from "../../base/db/database";
import type { JsonRecord } from "../../base/reading";
import { subscribeLocalSale } from "../displays/localSales";
import { getGroupPaid } from "./groupPaid";
import { appendGroupPayment, type SharePayment } from "./groupPayment";
import { saveSale } from "./saleWriter";

/** Saves a sale of 100,000 of which 60,000 are paid. The backend has it as order 57. */
async function savePartlyPaidSale(): Promise<void> {
  await openShop();
  await saveSale({
    method: "cash",
    salesNum: "S1",
    clientId: "c1",
    grandTotal: 100_000,
    payments: [{ method: "cash", amount: 60_000 }],
    items: [{ id: "m1", name: "Kopi", basePrice: 50_000, qty: 2 }],
  });
  await run("UPDATE tr_saleshead SET onlineOrderId = '57'");
}

beforeEach(savePartlyPaidSale);

const createShare = (...payments: [method: string, amount: number][]): SharePayment => ({
  method: payments.at(-1)?.[0] ?? "",
  payments: payments.map(([method, amount]) => ({ method, amount })),
});

const readHead = () => queryFirst("SELECT * FROM tr_saleshead");
const listSettlements = (): JsonRecord[] =>
  listOutbox().flatMap(({ id, payload }) =>
    payload.op === "pos-settle" ? [{ id, ...payload }] : [],
  );

test("the last share settles the bill once", async () => {
  const announced = jest.fn();
  subscribeLocalSale(announced);
  const last = { ...createShare(["cash", 25_000], ["qris", 15_000]), change: 5000 };
  jest.setSystemTime(Date.now() + 60_000);
  await appendGroupPayment(" S1 ", last);
  expect(await readHead()).toMatchObject({
    paidAmount: 100_000,
    changeAmount: 5000,
    paymentMethod: "QRIS",
    status: "paid",
  });
  expect(await query("SELECT amount, tendered, changeAmount FROM tr_salespayment")).toEqual([
    { amount: 60_000, tendered: 60_000, changeAmount: 0 },
    { amount: 25_000, tendered: 25_000, changeAmount: 0 },
    { amount: 15_000, tendered: 15_000, changeAmount: 0 },
  ]);
  expect(await getGroupPaid("S1")).toEqual({
    paidTotal: 100_000,
    grandTotal: 100_000,
    fullyPaid: true,
    payCount: 3,
    amounts: [60_000, 25_000, 15_000],
    visits: [60_000, 40_000],
  });
  expect(announced).toHaveBeenCalledWith(
    expect.objectContaining({ salesNum: "S1", clientId: "c1", total: 100_000, itemCount: 2 }),
  );
  expect(listOutbox()[0]).toMatchObject({
    kind: "order",
    payload: { op: "group-payment", method: "qris", paidTotal: 100_000, fullyPaid: true },
  });
  const settlement = {
    id: "pos-settle-group-S1",
    serverId: 57,
    method: "SPLIT",
    amountPaid: 100_000,
    clientId: "c1",
  };
  expect(listSettlements()).toMatchObject([settlement]);
  await appendGroupPayment("S1", last);
  expect(listSettlements()).toHaveLength(1);

  // Simulates an app that ended before it could store the outbox.
  keepOnlyItems([]);
  await queueStoredEntries();
  expect(listSettlements()).toMatchObject([settlement]);
});

test.each<[string, SharePayment, string[]]>([
  ["a share that doesn't complete the bill settles nothing", createShare(["cash", 39_999]), []],
  [
    "a method that the backend doesn't have is settled as one part of several",
    createShare(["cash", 25_000], ["Transfer Bank", 15_000]),
    ["SPLIT"],
  ],
  [
    "a share that is paid by another method than the earlier ones is settled as SPLIT",
    createShare(["EDC BCA", 40_000]),
    ["SPLIT"],
  ],
  [
    "a payment that the backend already has isn't settled again",
    { ...createShare(["cash", 40_000]), isSettled: true },
    [],
  ],
  [
    "a tip that isn't paid yet keeps the bill open",
    { ...createShare(["cash", 40_000]), tip: 1000 },
    [],
  ],
  [
    "a discount at the payment can complete the bill",
    { ...createShare(["cash", 39_000]), discount: 1000 },
    ["CASH_ON_COUNTER"],
  ],
])("%s", async (_, share, methods) => {
  await appendGroupPayment("S1", share);
  expect(listSettlements().map((settlement) => settlement.method)).toEqual(methods);
});

test.each([
  { who: "the only named guest", own: null, payers: [42, 0], id: 42 },
  { who: "the last named guest", own: null, payers: [42, 43], id: 43 },
  { who: "the bill's own member", own: 7, payers: [42, 0], id: 7 },
])("of guests who share a bill, $who gets the points", async ({ own, payers, id }) => {
  await run("UPDATE tr_saleshead SET memberId = 'MC' || ?, customerId = ?", [own, own]);
  for (const customerId of payers) {
    await appendGroupPayment("S1", { ...createShare(["cash", 20_000]), customerId });
  }
  expect(listSettlements()).toMatchObject([{ customerId: id }]);
});

test("the first payment reports the whole sale, with its delivery fee, if the backend doesn't have it", async () => {
  await run("UPDATE tr_saleshead SET onlineOrderId = NULL, paidAmount = 0, ongkir = 9000");
  await run("DELETE FROM tr_kvoprocessqueue");
  await run(`INSERT INTO tr_salesinfo (id, salesNum, infoKey, infoValue)
    VALUES ('i1', 'S1', 'ongkirCut', '4000')`);
  await appendGroupPayment("S1", createShare(["cash", 50_000]));
  const sent = listOutbox().filter(({ kind }) => kind === "order");
  expect(sent.at(-1)?.payload).toMatchObject({ salesNum: "S1", ongkir: 9000, ongkirCut: 4000 });
});

test("shares that are paid at the same time all count", async () => {
  const shares = [10_000, 11_000, 12_000].map((amount) => createShare(["cash", amount]));
  await Promise.all(shares.map((share) => appendGroupPayment("S1", share)));
  expect(await readHead()).toMatchObject({ paidAmount: 93_000, status: "open" });
});

test("a share can be paid from a deposit, up to its balance, and with a voucher", async () => {
  const booked = await appendGroupPayment("S1", {
    method: "deposit",
    payments: [
      { method: "deposit", amount: 30_000, memberId: "M222222" },
      { method: "voucher", amount: 5000, voucherCode: "once" },
      { method: "voucher", amount: 5000, voucherCode: "UNKNOWN" },
    ],
  });
  expect(booked).toMatchObject({
    payments: [{ amount: 20_000 }, { amount: 5000 }, { amount: 5000 }],
    paidTotal: 90_000,
    grandTotal: 100_000,
    fullyPaid: false,
  });
  expect(await readHead()).toMatchObject({ paidAmount: 90_000, status: "open" });
  expect(await queryFirst("SELECT * FROM ms_member WHERE id = 'M222222'")).toMatchObject({
    depositBalance: 0,
  });
  expect(await query("SELECT infoKey, infoValue FROM tr_salesinfo")).toEqual([
    { infoKey: "deposit:M222222", infoValue: "20000" },
  ]);
  expect(await query("SELECT voucherCode, status FROM tr_salesvoucherusage")).toEqual([
    { voucherCode: "once", status: "burn" },
    { voucherCode: "UNKNOWN", status: "rejected" },
  ]);
  expect(await query("SELECT refNo FROM tr_salespayment WHERE amount = 5000")).toEqual([
    { refNo: "once" },
    { refNo: null },
  ]);
});

test.each([
  ["S2", createShare(["cash", 1]), "Head S2 tidak ada"],
  ["GONE", createShare(["cash", 1]), "Head GONE tidak ada"],
  [" ", createShare(["cash", 1]), "salesNum kosong"],
  ["S1", createShare(["cash", 0.4]), "nominal kosong"],
  ["S1", createShare(["deposit", 1]), "Deposit butuh member"],
  ["S1", { ...createShare(["deposit", 1]), memberId: "M9" }, "nominal kosong"],
])("a payment for the sale %j is refused and changes nothing", async (salesNum, share, message) => {
  await run(`INSERT INTO tr_saleshead (salesNum, client_id, status) VALUES ('GONE', 'c9', 'void')`);
  const before = await contentOf();
  await expect(appendGroupPayment(salesNum, share)).rejects.toThrow(message);
  expect(await contentOf()).toEqual(before);
});

test("a failed statement undoes the whole share, unless the share can do without it", async () => {
  const share = { ...createShare(["deposit", 10_000], ["cash", 30_000]), memberId: "M1" };
  const pay = () => appendGroupPayment("S1", share);
  const readOutcome = async () => {
    const { tr_saleshead, tr_kvoprocessqueue, ms_member, ...rows } = await contentOf();
    return { ms_member, counts: Object.values(rows).map(({ length }) => length) };
  };
  await pay();
  const whole = await readOutcome();
  let before = {};
  for (let nth = 1, result = ""; result !== "has none"; nth += 1) {
    if (result !== "gave up") {
      await savePartlyPaidSale();
      before = await contentOf();
    }
    result = await failStatement(nth, pay);
    if (result === "gave up") expect(await contentOf()).toEqual(before);
    else expect(await readOutcome()).toEqual(whole);
  }
});
