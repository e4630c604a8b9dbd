import type { DemoBackend } from "../../../demo/backend";
import { type DemoCashSession, expectedCash } from "../../../demo/cashRegister";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { waitUntilQuiet } from "../../../tests/unit/waitUntilQuiet";
import { isUnsent, keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { initDb, queryFirst, run } from "../../base/db/database";
import { setCashSessionId } from "../../shop/drawer/cashSession";
import { getSettleMemberView } from "../../shop/members/settleMemberView";
import { persistDeposit } from "../../shop/members/topUp";
import { appendGroupPayment } from "../../shop/sales/groupPayment";
import type { SaleInput } from "../../shop/sales/saleInput";
import { saveAndQueueSale } from "../../shop/sales/saleWriter";
import { createOpeningEntries, sendShiftOpening } from "../../shop/shifts/sendShiftChanges";
import { persistPayChangeDb } from "../../shop/voids/changePayment";
import { persistVoid } from "../../shop/voids/voidSale";
import { pushAll } from "./push";

const drawer: DemoCashSession = {
  id: 9,
  branchId: "B001",
  terminalId: "11",
  status: "OPEN",
  openedBy: "",
  openingCash: 200_000,
  openedAt: "2026-12-23T00:00:00.000Z",
  movements: [],
  notes: [],
};
const createPhotoUrl = (name: string) => `https://files.example.com/${name}.jpg`;

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  backend.merchant.cashRegister.sessions.push(drawer);
  keepOnlyItems([]);
  await Promise.all([initDb(), setCashSessionId("9")]);
  for (const table of ["saleshead", "salespayment", "salesinfo", "shiftlog"]) {
    await run(`DELETE FROM tr_${table}`);
  }
  await run(
    "INSERT INTO tr_shiftlog (id, branchId, status, cashSessionId) VALUES ('s', 'B001', 'open', '9')",
  );
});
afterEach(() => backend.close());

/** Sells a dish for 100,000. */
async function sell(sale: Partial<SaleInput>): Promise<void> {
  const items = [{ id: "custom-1", name: "Tumpeng", basePrice: 100_000, qty: 1 }];
  const whole = { method: "cash", salesNum: "S1", clientId: "c1", grandTotal: 100_000, items };
  const input = { ...whole, ...sale };
  await saveAndQueueSale(input);
}

async function pushTwice(): Promise<void> {
  await pushAll();
  await pushAll();
}

const findOrder = () => backend.merchant.orders.find(({ clientId }) => clientId === "c1");

test("the payment of a sale includes the drawer, the photo and the member", async () => {
  await sell({ customerId: 101, proofUrl: createPhotoUrl("1") });
  await pushTwice();
  expect(findOrder()?.payments).toMatchObject([
    { method: "CASH_ON_COUNTER", amount: 100_000, cashSessionId: 9, proofUrl: createPhotoUrl("1") },
  ]);
  const view = { name: "Dewi A***", points: 350, vouchers: 2 };
  expect(await getSettleMemberView("S1")).toEqual(view);
});

const qris = { method: "qris", amount: 60_000 };
const cash = { method: "cash", amount: 40_000 };
const twoCakes = [{ id: "custom-1", name: "Tumpeng", basePrice: 50_000, qty: 2 }];
const [member, friend] = [101, 102];

test.each<[string, () => Promise<unknown>]>([
  [
    "at once",
    () => sell({ payments: [qris, cash], customerId: member, proofUrl: createPhotoUrl("2") }),
  ],
  [
    "by two guests",
    async () => {
      await sell({ method: "qris", payments: [qris], proofUrl: createPhotoUrl("1") });
      const rest = {
        method: "cash",
        payments: [cash],
        customerId: member,
        proofUrl: createPhotoUrl("2"),
      };
      await appendGroupPayment("S1", rest);
    },
  ],
  [
    "by two guests, with a push between them",
    async () => {
      await sell({ payments: [cash], customerId: member, proofUrl: createPhotoUrl("2") });
      await pushAll();
      await appendGroupPayment("S1", { method: "qris", payments: [qris], customerId: friend });
    },
  ],
])("only the cash of a payment in two ways is counted in the drawer: %s", async (_, pay) => {
  await pay();
  await pushTwice();
  expect(findOrder()).toMatchObject({
    total: 100_000,
    payments: [{ method: "SPLIT", amount: 100_000, proofUrl: createPhotoUrl("2") }],
  });
  expect(expectedCash(drawer, backend.merchant)).toBe(240_000);
  expect(await getSettleMemberView("S1")).toMatchObject({ points: 350 });
});

test("cash that is taken before the backend could open the drawer is booked in that drawer", async () => {
  await sell({ method: "qris", payments: [qris] });
  const endFailure = backend.answerAlways("POST api/merchant/cash-registers/sessions", {
    status: 503,
  });
  await run("UPDATE tr_shiftlog SET status = 'closed'");
  await run("INSERT INTO tr_shiftlog (id, branchId, status) VALUES ('next', 'B001', 'open')");
  await sendShiftOpening(createOpeningEntries({ shiftId: "next", cash: 0, note: "" }));
  await appendGroupPayment("S1", { method: "cash", payments: [cash] });
  await persistDeposit({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  await pushTwice();
  endFailure();
  while (listOutbox().some(isUnsent)) await pushAll();
  const drawers = backend.merchant.cashRegister.sessions;
  expect(drawers.map((each) => expectedCash(each, backend.merchant))).toEqual([200_000, 90_000]);
});

test("cash that is corrected to QRIS isn't counted in the drawer any more", async () => {
  await sell({});
  await pushTwice();
  expect(expectedCash(drawer, backend.merchant)).toBe(300_000);
  expect(await persistPayChangeDb("S1", "QRIS")).toEqual({ ok: true });
  while (listOutbox().some(isUnsent)) await pushAll();
  expect(expectedCash(drawer, backend.merchant)).toBe(200_000);
});

test.each<[string, () => Promise<unknown>]>([
  ["one guest", () => sell({ items: twoCakes })],
  [
    "two guests",
    async () => {
      await sell({ items: twoCakes, payments: [cash] });
      await appendGroupPayment("S1", { method: "cash", payments: [{ ...cash, amount: 60_000 }] });
    },
  ],
])(
  "after an outage, the drawer lacks a cash refund to %s although the rest was corrected to QRIS",
  async (_, pay) => {
    const endFailure = backend.answerAlways("*", { drop: "before" });
    await pay();
    await persistVoid("S1", [{ id: "custom-1", qty: 1 }], "Salah input");
    await persistPayChangeDb("S1", "QRIS");
    await waitUntilQuiet(backend);
    endFailure();
    while (listOutbox().some(isUnsent)) await pushAll();
    expect(findOrder()?.payments).toMatchObject([{ method: "QRIS" }]);
    expect(expectedCash(drawer, backend.merchant)).toBe(150_000);
  },
);

test("an order that costs nothing counts as paid in the backend, and the kitchen gets it", async () => {
  const items = [{ id: "custom-1", name: "Kopi", basePrice: 25_000, qty: 1, discount: 25_000 }];
  await sell({ method: "", grandTotal: 0, discountTotal: 25_000, items });
  await pushTwice();
  expect(findOrder()).toMatchObject({ paymentStatus: "PAID", payments: [{ amount: 0 }] });
  expect(listOutbox().filter(isUnsent)).toEqual([]);
  expect(expectedCash(drawer, backend.merchant)).toBe(200_000);
  expect(await queryFirst("SELECT status FROM tr_kitchenticket WHERE salesNum = 'S1'")).toEqual({
    status: "Baru",
  });
});

const discounted = { id: "custom-1", name: "Tumpeng", basePrice: 105_000, qty: 1, discount: 5000 };

test.each<[string, Partial<SaleInput>, string, number]>([
  ["of a bill that is too low for it", {}, "MAKANBERDUA", 0],
  ["beside a dish's own discount", { items: [discounted], discountTotal: 5000 }, "MAKANBERDUA", 0],
  ["that has lowered the bill", { discountTotal: 25_000 }, "MAKANBERDUA", 1],
  ["that has paid the delivery", { ongkir: 9000, ongkirCut: 9000 }, "GRATISONGKIR", 1],
])(
  "a promotion is counted as used only if it has reduced the bill: one %s",
  async (_, sale, voucherCode, uses) => {
    const quotaOf = () =>
      backend.merchant.floor.vouchers.find(({ code }) => code === voucherCode)?.quota ?? 0;
    const before = quotaOf();
    await sell({ ...sale, voucherCode });
    await pushTwice();
    expect(findOrder()).toMatchObject({ paymentStatus: "PAID" });
    expect(before - quotaOf()).toBe(uses);
  },
);

test("the status of a dish that was cooked before the backend had its order is sent with the sale", async () => {
  await sell({});
  await run("UPDATE tr_kitchenticket SET status = 'Selesai' WHERE salesNum = 'S1'");
  await pushTwice();
  expect(findOrder()).toMatchObject({ paymentStatus: "PAID" });
  expect(backend.requests).toContainEqual(
    expect.objectContaining({ method: "PUT", body: { status: "READY" } }),
  );
});
