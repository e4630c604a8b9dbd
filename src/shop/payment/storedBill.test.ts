import { contentOf, openShop } from "../../../tests/unit/shop";
import { query, queryFirst } from "../../base/db/database";
import { emptyBill } from "../orders/bill";
import { billTotals } from "../orders/billTotals";
import { toNewOrder, toWholeBill } from "../orders/handOn";
import type { SuccessParams } from "../orders/params";
import { listSavedBills } from "../orders/savedBills";
import { storeBill } from "../orders/storeBill";
import { listTableOrders } from "../orders/tableOrders";
import { getTillSettings } from "../orders/tillSettings";
import { readReceipt } from "../receipt/receipt";
import { RECEIPT_PREFS_DEFAULT } from "../receipt/receiptPrefs";
import type { CartLine } from "../sales/cartLine";
import { keepHeardStatus } from "../sales/heardStatus";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import { commitPayment } from "./commitPayment";
import { type PayBill, readPayBill } from "./payBill";
import { restPayment } from "./restPayment";
import { findStoredBill, matchSavedOrder, withRest } from "./storedBill";

const dish = (id: string, basePrice: number, qty = 1): CartLine => ({
  id,
  name: id,
  basePrice,
  qty,
  modifiers: [],
  discount: 0,
});
const [rice, coffee, tea, juice] = [
  dish("Nasi", 50_000),
  dish("Kopi", 25_000, 2),
  dish("Teh", 20_000),
  dish("Jus", 20_000),
] as const;

/** As the cashier hands it to the payment. */
function order(lines: readonly CartLine[], voucher: AppliedVoucher | null = null) {
  const bill = {
    ...emptyBill({ modes: [] }),
    lines,
    voucher,
    table: "A3",
    salesNum: "S1",
    ongkir: 0,
    guests: { customer: "", memberId: "MC42", customerId: 42 },
  };
  return { bill, params: toWholeBill(bill, billTotals(bill, getTillSettings())) };
}

async function pay(bill: PayBill): Promise<SuccessParams> {
  const outcome = await commitPayment(restPayment(bill, [], "c1", { method: "cash" }));
  if (!outcome.ok) throw new Error(outcome.reason);
  return outcome.success;
}

const payShare = ({ params }: ReturnType<typeof order>, total: number) =>
  pay(readPayBill({ ...params, total, orderTotal: params.total ?? 0, splitGroup: true }));

const reopened = async () => {
  const [saved] = await listSavedBills();
  return order(saved?.items ?? [], saved?.voucher);
};

beforeEach(openShop);

test("an order that grew since it was saved is paid by one guest after the other", async () => {
  await storeBill(toNewOrder(order([rice, coffee]).bill));
  const grown = order([rice, coffee, tea]);
  expect(grown.params.total).toBe(126_000);
  await payShare(grown, 26_000);
  expect(await listSavedBills()).toMatchObject([{ salesNum: "S1", customerId: 42, table: "A3" }]);

  for (const [rest, total] of [
    [100_000, 40_000],
    [60_000, 60_000],
  ] as const) {
    const bill = readPayBill((await reopened()).params);
    const stored = await findStoredBill(bill);
    expect(stored).toMatchObject({ state: "open", total: 126_000 });
    expect(withRest(bill, stored).total).toBe(rest);
    await pay({ ...withRest(bill, stored), total });
  }
  expect(await queryFirst("SELECT status, paidAmount, customerId FROM tr_saleshead")).toEqual({
    status: "paid",
    paidAmount: 126_000,
    customerId: 42,
  });
});

test.each<[string, string, CartLine[]]>([
  ["another dish of the same price", "changed", [rice, coffee, juice]],
  ["one dish less", "fewer", [rice, coffee]],
  ["another discount", "changed", [rice, coffee, { ...tea, discount: 1000 }]],
  ["an extra that costs nothing", "changed", [rice, coffee, withExtra(tea)]],
  ["the same in other lines", "open", [tea, dish("Kopi", 25_000), rice, dish("Kopi", 25_000)]],
  ["a dish that was voided", "open", [rice, coffee, tea, { ...juice, voided: true }]],
])("with %s since the first share, a bill is %s", async (_, state, lines) => {
  await payShare(order([rice, coffee, tea]), 26_000);
  expect(await findStoredBill({ salesNum: "S1", items: lines })).toMatchObject({ state });
});

test("a dish that a supervisor has taken off since the first share is voided, and the rest can be paid", async () => {
  await payShare(order([rice, coffee, tea]), 26_000);
  // The backend tells how far the order is, which closes nothing.
  await keepHeardStatus("S1", "READY");
  const { bill, params } = order([rice, coffee, { ...tea, voided: true }]);
  await storeBill(toNewOrder(bill));
  const [asked] = await listTableOrders();
  expect(asked?.total).toBe(80_000);
  const stored = await findStoredBill(readPayBill(params));
  expect(stored).toMatchObject({ state: "open", total: 106_000, paid: 26_000 });
  expect(await queryFirst("SELECT menuName, qty FROM tr_cancelmenu")).toEqual({
    menuName: "Teh",
    qty: 1,
  });
  await pay(withRest(readPayBill(params), stored));
  expect(await queryFirst("SELECT status, paidAmount FROM tr_saleshead")).toEqual({
    status: "paid",
    paidAmount: 106_000,
  });
});

const struck = { ...coffee, voided: true };
test.each<[string, CartLine[], number | null]>([
  ["no more than a supervisor has voided", [rice, { ...struck, qty: 1 }], null],
  ["a voided dish of which one was ordered again", [rice, struck, { ...coffee, qty: 1 }], 80_000],
])("a sale that is paid in part loses %s", async (_, lines, total) => {
  await payShare(order([rice, coffee]), 26_000);
  const { bill, params } = order(lines);
  await storeBill(toNewOrder(bill));
  const asked = readPayBill(params);
  expect(await findStoredBill(asked)).toMatchObject(
    total ? { state: "open", total } : { state: "fewer" },
  );
  // The map says what the payment will ask for once the rest is approved.
  const [{ total: owed } = { total: 0 }] = await listTableOrders();
  const approved = await findStoredBill(asked, true);
  expect(approved).toMatchObject({ state: "open", total: owed + 26_000 });
});

const voided = (line: CartLine): CartLine => ({ ...line, voided: true });

test("a payment that is opened while its order is being saved voids nothing twice", async () => {
  await payShare(order([rice, coffee, tea]), 26_000);
  const { bill, params } = order([rice, coffee, voided(tea)]);
  await storeBill(toNewOrder(bill));
  const asked = readPayBill(params);
  const [, stored] = await Promise.all([
    matchSavedOrder(bill),
    findStoredBill(asked),
    matchSavedOrder(bill),
  ]);
  expect(await query("SELECT menuName, qty FROM tr_cancelmenu")).toEqual([
    { menuName: "Teh", qty: 1 },
  ]);
  expect(stored).toMatchObject({ state: "open", total: 106_000, paid: 26_000 });
  expect(withRest(asked, stored).total).toBe(80_000);
});

test("one consent takes off no second piece", async () => {
  await payShare(order([rice, coffee]), 26_000);
  const { bill } = order([rice, { ...coffee, qty: 1 }, { ...voided(coffee), qty: 1 }]);
  await storeBill(toNewOrder(bill));
  await matchSavedOrder(bill);
  const [saved] = await listSavedBills();
  // Somebody takes the other one off without asking.
  const fewer = order((saved?.items ?? []).filter((line) => line.id !== coffee.id || line.voided));
  await storeBill(toNewOrder(fewer.bill));
  expect(await findStoredBill(readPayBill(fewer.params))).toEqual({ state: "fewer" });
});

test.each<[string, number, CartLine[]]>([
  ["money would go back", 110_000, [rice, coffee, voided(tea)]],
  ["nothing is left of it", 26_000, [rice, coffee, tea].map(voided)],
  ["nobody has agreed to all of it", 26_000, [rice, voided(tea)]],
  ["nothing was voided", 26_000, [rice, coffee]],
])("the save leaves a sale that is paid in part as it is when %s", async (_, paid, lines) => {
  await payShare(order([rice, coffee, tea]), paid);
  const { bill } = order(lines);
  await storeBill(toNewOrder(bill));
  const before = await contentOf();
  await matchSavedOrder(bill);
  expect(await contentOf()).toEqual(before);
});

function withExtra(line: CartLine): CartLine {
  return { ...line, modifiers: [{ name: "Tanpa gula", price: 0 }] };
}

const voucher = { code: "LEMBAYUNG", amount: 30_000 };

test.each<[string, AppliedVoucher | null, AppliedVoucher | null, number]>([
  ["put on", null, voucher, 126_000],
  ["taken off", voucher, null, 94_500],
])("a voucher that is %s after the first share changes nothing of it", async (...row) => {
  const [, before, after, total] = row;
  const lines = [rice, coffee, tea];
  await payShare(order(lines, before), 26_000);
  const { params } = order(lines, after);
  expect(params.total).not.toBe(total);
  const bill = readPayBill(params);
  const stored = await findStoredBill(bill);
  if (stored.state !== "open") throw new Error(stored.state);
  const rest = withRest(bill, stored);
  expect(rest).toMatchObject({ total: total - 26_000, discount: before?.amount ?? 0 });
  expect(rest.voucher?.code).toBe(before?.code);

  const receipt = readReceipt(await pay(rest), RECEIPT_PREFS_DEFAULT);
  const { discount = 0, service = 0, rounding = 0 } = receipt.charges;
  expect(receipt.subtotal - discount + service + rounding).toBe(total);
  expect(receipt.total).toBe(total);
});
