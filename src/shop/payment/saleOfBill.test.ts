import { openShop } from "../../../tests/unit/shop";
import { failStatement } from "../../../tests/unit/statements";
import { query, queryFirst, run } from "../../base/db/database";
import { getTerminal, setTerminal } from "../../session/binding";
import { createEmptyBill } from "../orders/bill";
import { toBillParams, toNewOrder } from "../orders/billParams";
import { billTotals } from "../orders/billTotals";
import { takePieces } from "../orders/cartPieces";
import { createOpenBillStore } from "../orders/createOpenBillStore";
import { changeQtyByOne, editLine, type LineEdit } from "../orders/lines";
import { nextPartToPay } from "../orders/nextPartToPay";
import { getOpenBill, setOpenBill } from "../orders/openBill";
import type { SuccessParams } from "../orders/params";
import { listSavedBills } from "../orders/savedBills";
import { storeBill } from "../orders/storeBill";
import { listTableOrders } from "../orders/tableOrders";
import { getTillSettings } from "../orders/tillSettings";
import { makeReceipt } from "../receipt/receipt";
import { RECEIPT_PREFS_DEFAULT } from "../receipt/receiptPrefs";
import { storeBackendStatus } from "../sales/backendStatus";
import type { CartLine } from "../sales/cartLine";
import { readVoucherAndFees, type VoucherAndFees } from "../sales/partlyPaidOrder";
import { findOpenSale } from "../sales/storedSales";
import { sumOfRefunds } from "../voids/refunds";
import { findRemovedSoldLines, keepSoldPrices } from "../voids/removedSoldLines";
import { persistVoid, persistVoidDb } from "../voids/voidSale";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import { storeEarlyBurn } from "../vouchers/earlyBurns";
import { buildFinalPayment } from "./buildFinalPayment";
import { commitPayment } from "./commitPayment";
import { deleteEmptyOrder, deleteOrder } from "./deleteOrder";
import { type PayBill, readPayBill } from "./payBill";
import { prepareSaleOfBill, withUnpaidRest } from "./saleOfBill";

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

/** An order with the parameters that the cashier screen passes to the payment. */
function order(lines: readonly CartLine[], voucher: AppliedVoucher | null = null) {
  const bill = {
    ...createEmptyBill({ modes: [] }),
    lines,
    voucher,
    table: "A3",
    salesNum: "S1",
    ongkir: 0,
    guests: { customer: "", memberId: "MC42", customerId: 42 },
  };
  return { bill, params: toBillParams(bill, billTotals(bill, getTillSettings())) };
}

async function pay(bill: PayBill, clientId = "c1"): Promise<SuccessParams> {
  const outcome = await commitPayment(buildFinalPayment(bill, [], clientId, { method: "cash" }));
  if (!outcome.ok) throw new Error(outcome.reason);
  return outcome.success;
}

const payShare = ({ params }: ReturnType<typeof order>, total: number) =>
  pay(readPayBill({ ...params, total, orderTotal: params.total ?? 0, splitGroup: true }));

const reopenOrder = async () => {
  const [saved] = await listSavedBills();
  return order(saved?.items ?? [], saved?.voucher);
};

beforeEach(openShop);

test("an order that has grown since it was saved is paid by one guest after the other", async () => {
  await storeBill(toNewOrder(order([rice, coffee]).bill));
  const grown = order([rice, coffee, tea]);
  expect(grown.params.total).toBe(126_000);
  await payShare(grown, 26_000);
  expect(await listSavedBills()).toMatchObject([{ salesNum: "S1", customerId: 42, table: "A3" }]);

  for (const [rest, total] of [
    [100_000, 40_000],
    [60_000, 60_000],
  ] as const) {
    const bill = readPayBill((await reopenOrder()).params);
    const stored = await prepareSaleOfBill(bill);
    expect(stored).toMatchObject({ state: "open", total: 126_000 });
    expect(withUnpaidRest(bill, stored).total).toBe(rest);
    // The guest's share was typed before another guest paid. By now it is more than what is still
    // due.
    expect(withUnpaidRest({ ...bill, isShare: true }, stored).total).toBe(rest);
    await pay({ ...withUnpaidRest(bill, stored), total });
  }
  expect(await queryFirst("SELECT status, paidAmount, customerId FROM tr_saleshead")).toEqual({
    status: "paid",
    paidAmount: 126_000,
    customerId: 42,
  });
});

test.each<[string, string, CartLine[]]>([
  ["another dish of the same price", "changed", [rice, coffee, juice]],
  ["one dish less", "open", [rice, coffee]],
  ["another discount", "changed", [rice, coffee, { ...tea, discount: 1000 }]],
  ["a free extra", "changed", [rice, coffee, withExtra(tea)]],
  [
    "the same dishes in other lines",
    "open",
    [tea, dish("Kopi", 25_000), rice, dish("Kopi", 25_000)],
  ],
  ["a voided dish", "open", [rice, coffee, tea, { ...juice, voided: true }]],
])("if a bill has %s since the first share, its state is %s", async (_, state, lines) => {
  await payShare(order([rice, coffee, tea]), 26_000);
  expect(await prepareSaleOfBill({ salesNum: "S1", items: lines })).toMatchObject({ state });
});

test("a bill doesn't count as paid if another till has voided its sale", async () => {
  const { params } = order([rice, coffee]);
  const bill = readPayBill(params);
  await pay(bill);
  expect(await prepareSaleOfBill(bill)).toMatchObject({ state: "paid" });
  await persistVoidDb("S1", "Dobel");
  expect(await prepareSaleOfBill(bill)).toEqual({ state: "changed" });
});

test("dishes that a bill lacks of its sale are still due, on the table map and at the payment", async () => {
  await payShare(order([rice, coffee, tea]), 26_000);
  // The backend reports the progress of the order. This doesn't close the sale.
  await storeBackendStatus("S1", "READY");
  const { bill, params } = order([rice, coffee]);
  await storeBill(toNewOrder(bill));
  expect(await listTableOrders()).toMatchObject([{ total: 100_000 }]);
  const billToPay = readPayBill(params);
  expect(withUnpaidRest(billToPay, await prepareSaleOfBill(billToPay)).total).toBe(100_000);
});

test.each<[string, CartLine[], CartLine[], [string, number][] | null, number]>([
  ["a sold dish", [rice, coffee], [coffee], [["Nasi", 1]], 47_500],
  [
    "one of two sold dishes while another dish is added",
    [rice, coffee],
    [rice, tea],
    [["Kopi", 2]],
    47_500,
  ],
  ["a dish that was ordered later", [rice, coffee, tea], [rice, coffee], null, 0],
])("taking %s off a partly paid bill asks for a void only if the dish was sold", async (...row) => {
  const [, before, after, pieces, back] = row;
  await payShare(order([rice, coffee]), 100_000);
  const sold = await findRemovedSoldLines("S1", before, after);
  expect(sold?.pieces.map(({ id, qty }) => [id, qty]) ?? null).toEqual(pieces);
  expect(sumOfRefunds(sold?.back ?? [])).toBe(back);
});

test("after a void has completed a bill, the next order has neither its dishes nor its table", async () => {
  await payShare(order([rice, coffee]), 100_000);
  const { bill } = await reopenOrder();
  const close = setOpenBill(createOpenBillStore(bill));
  await persistVoid("S1", [{ id: rice.id, qty: 1 }], "Salah input", "9");
  expect(getOpenBill()).toMatchObject({ lines: [], table: "", salesNum: "" });
  close();
});

test("a void removes the chosen one of two lines of a dish, even if more of the other was ordered", async () => {
  const [hot, iced] = [
    { ...tea, note: "Panas" },
    { ...tea, note: "Es", discount: 6000 },
  ] as const;
  await payShare(order([hot, iced, rice]), 20_000);
  const twoHot = { ...hot, qty: 2 };
  const sold = await findRemovedSoldLines("S1", [twoHot, iced, rice], [twoHot, rice]);
  await persistVoid("S1", sold?.pieces ?? [], "Salah input", "9");
  expect((await reopenOrder()).bill.lines).toMatchObject([hot, rice]);
});

test("after a void of a dish with a discount, a partly paid bill can still be paid", async () => {
  await payShare(order([{ ...coffee, discount: 2001 }]), 24_000);
  const { bill } = await reopenOrder();
  const close = setOpenBill(createOpenBillStore(bill));
  const sold = await findRemovedSoldLines("S1", bill.lines, [
    { ...coffee, qty: 1, discount: 2001 },
  ]);
  await persistVoid("S1", sold?.pieces ?? [], "Salah input", "9");
  const billToPay = readPayBill((await reopenOrder()).params);
  expect(await prepareSaleOfBill(billToPay)).toMatchObject({ state: "open" });
  expect(getOpenBill()?.lines).toEqual(billToPay.items);
  close();
});

test.each<[string, string, number, boolean]>([
  ["is paid", "Kopi", 60_000, true],
  ["has no dish left", "", 20_000, true],
  ["has no dish left and the order isn't saved", "", 20_000, false],
])("dishes that were ordered later stay and are paid once when the sale %s", async (...row) => {
  const [, voidedDish, paid, isSaved] = row;
  const sold = voidedDish ? [rice, { ...coffee, qty: 1 }] : [rice];
  await payShare(order(sold), paid);
  const { bill } = order([...sold, tea]);
  const open = createOpenBillStore(bill);
  const close = setOpenBill(open);
  if (isSaved) await open.save();
  await persistVoid("S1", [{ id: voidedDish || "Nasi", qty: 1 }], "Salah input", "9");
  const saved = await listSavedBills();
  expect(saved).toHaveLength(1);
  const rest = { ...bill, salesNum: saved[0]?.salesNum ?? "", lines: saved[0]?.items ?? [] };
  expect(rest.lines).toEqual([tea]);
  await pay(readPayBill(toBillParams(rest, billTotals(rest, getTillSettings()))), "c2");
  expect(await listSavedBills()).toEqual([]);
  close();
});

test("dishes that are ordered after the first payment are paid separately, and no dish twice", async () => {
  await payShare(order([rice, coffee]), 26_000);
  const open = createOpenBillStore(order([rice, { ...coffee, qty: 3 }, tea]).bill);
  const close = setOpenBill(open);
  const readOrders = async () =>
    (await listTableOrders()).map(({ salesNum, total }) => [salesNum, total]);
  // Saving the order or coming back from the payment doesn't change the order on the cashier
  // screen.
  const before = open.get().lines;
  await open.save();
  expect(await readOrders()).toEqual([["S1", 126_300]]);
  for (let visit = 0; visit < 2; visit += 1) {
    const billToPay = readPayBill(toBillParams(...(await nextPartToPay(open.get()))));
    const stored = await prepareSaleOfBill(billToPay);
    expect(stored).toMatchObject({ state: "open", paid: 26_000 });
    expect(open.get().lines).toBe(before);
    if (visit === 0) continue;
    const { nextNum } = await pay(withUnpaidRest(billToPay, stored));
    expect(await readOrders()).toEqual([[nextNum, 47_300]]);
  }
  close();
});

test("closing the cashier screen while its order is being saved doesn't save any dish twice", async () => {
  await payShare(order([rice]), 26_000);
  // Another device has taken over the terminal, so no sales number can be issued.
  setTerminal({ ...getTerminal(), terminalCode: "" });
  const open = createOpenBillStore(order([rice, tea]).bill);
  const close = setOpenBill(open);
  const saved = open.save();
  close();
  await saved;
  await jest.advanceTimersByTimeAsync(10);
  const orders = (await listSavedBills()).map(({ items }) => items.map(({ name }) => name));
  expect(orders).toEqual([["Nasi", "Teh"]]);
});

function withExtra(line: CartLine): CartLine {
  return { ...line, modifiers: [{ name: "Tanpa gula", price: 0 }] };
}

const voucher = { code: "LEMBAYUNG", amount: 30_000 };

test.each<[string, AppliedVoucher | null, AppliedVoucher | null, number]>([
  ["added", null, voucher, 126_000],
  ["removed", voucher, null, 94_500],
])("a voucher that is %s after the first share doesn't change the sale", async (...row) => {
  const [, before, after, total] = row;
  const lines = [rice, coffee, tea];
  await payShare(order(lines, before), 26_000);
  const { params } = order(lines, after);
  expect(params.total).not.toBe(total);
  const bill = readPayBill(params);
  const stored = await prepareSaleOfBill(bill);
  if (stored.state !== "open") throw new Error(stored.state);
  const rest = withUnpaidRest(bill, stored);
  expect(rest).toMatchObject({ total: total - 26_000, discount: before?.amount ?? 0 });
  expect(rest.voucher?.code).toBe(before?.code);

  const receipt = makeReceipt(await pay(rest), RECEIPT_PREFS_DEFAULT);
  const { discount = 0, service = 0, rounding = 0 } = receipt.charges;
  expect(receipt.subtotal - discount + service + rounding).toBe(total);
  expect(receipt.total).toBe(total);
});

const noVoucherOrFee = { voucher: null, ongkir: 0 };
const voucherAndFees = { voucher, ongkir: 8000 };
const tenVoucher = { code: "TEN", amount: 5000 };

const createOrderWith = (lines: CartLine[], putOn: VoucherAndFees) => {
  const bill = { ...order(lines).bill, ...putOn };
  return { bill, params: toBillParams(bill, billTotals(bill, getTillSettings())) };
};

test.each<[string, VoucherAndFees, VoucherAndFees, VoucherAndFees]>([
  ["no change", voucherAndFees, voucherAndFees, noVoucherOrFee],
  [
    "a first voucher and a delivery fee",
    noVoucherOrFee,
    { voucher: tenVoucher, ongkir: 8000 },
    { voucher: tenVoucher, ongkir: 8000 },
  ],
  [
    "another voucher and a higher delivery fee",
    voucherAndFees,
    { voucher: tenVoucher, ongkir: 9000 },
    { voucher: tenVoucher, ongkir: 1000 },
  ],
  [
    "no voucher and a lower delivery fee",
    voucherAndFees,
    { voucher: null, ongkir: 5000 },
    noVoucherOrFee,
  ],
])("%s after the first payment only counts for dishes that were ordered later", async (...row) => {
  const [, sold, now, added] = row;
  const first = createOrderWith([rice, coffee], sold);
  await payShare(first, 26_000);
  await storeEarlyBurn("TEN");
  const open = createOpenBillStore(createOrderWith([rice, coffee, tea], now).bill);
  const close = setOpenBill(open);
  const [rest, totals] = await nextPartToPay(open.get());
  expect(totals.total).toBe(first.params.total);
  expect(open.get()).toMatchObject(now);
  const billToPay = readPayBill(toBillParams(rest, totals));
  const { nextNum } = await pay(withUnpaidRest(billToPay, await prepareSaleOfBill(billToPay)));
  const [next, ...others] = await listSavedBills();
  if (!next) throw new Error("what was ordered since has gone");
  expect([next.salesNum, others]).toEqual([nextNum, []]);
  expect([next, rest].map(readVoucherAndFees)).toEqual([added, sold]);
  // The voucher counts as used until the order is deleted.
  const readBurns = () =>
    query("SELECT id FROM tr_salesvoucherusage WHERE voucherCode = 'TEN' AND status = 'early'");
  expect(await readBurns()).toHaveLength(1);
  await deleteOrder(next);
  await jest.advanceTimersByTimeAsync(10);
  expect(await readBurns()).toHaveLength(added.voucher ? 0 : 1);
  close();
});

test("a sale that is completed by a void keeps its voucher and delivery fee", async () => {
  await payShare(createOrderWith([rice, coffee], voucherAndFees), 60_000);
  const open = createOpenBillStore(createOrderWith([rice, coffee, tea], voucherAndFees).bill);
  const close = setOpenBill(open);
  await persistVoid("S1", [{ id: "Kopi", qty: 2 }], "Salah input", "9");
  expect(open.get()).toMatchObject({ lines: [tea], ...noVoucherOrFee });
  close();
});

test.each<[string, AppliedVoucher | null, CartLine[], CartLine, boolean]>([
  ["that was added later to an unsaved order is released once", null, [rice], rice, false],
  ["that was used for the sale isn't released", tenVoucher, [rice, coffee, tea], coffee, true],
])("when a void completes a sale, a voucher %s", async (...row) => {
  const [, before, lines, voidedDish, isSaved] = row;
  // Another table has the same voucher.
  for (let order = 0; order < 2; order += 1) await storeEarlyBurn("TEN");
  await payShare(
    createOrderWith(before ? [rice, coffee] : [rice], { ...noVoucherOrFee, voucher: before }),
    50_000,
  );
  const open = createOpenBillStore(order(lines, before).bill);
  const close = setOpenBill(open);
  if (isSaved) await open.save();
  open.change((bill) => ({ ...bill, voucher: tenVoucher }));
  await persistVoid("S1", [voidedDish], "Salah input", "9");
  await jest.advanceTimersByTimeAsync(10);
  expect(open.get()).toMatchObject({ lines: before ? [tea] : [], voucher: null });
  expect(await query("SELECT id FROM tr_salesvoucherusage WHERE status = 'early'")).toHaveLength(1);
  close();
});

test("a dish that was ordered once more is kept after two simultaneous voids", async () => {
  await payShare(order([rice, coffee]), 26_000);
  await storeBill(toNewOrder(order([{ ...rice, qty: 2 }, coffee]).bill));
  await Promise.all(
    [rice, coffee].map((voidedDish) => persistVoid("S1", [voidedDish], "Salah input", "9")),
  );
  expect(await listSavedBills()).toMatchObject([{ items: [rice] }]);
});

test.each([10_000, 26_500])(
  "after any failed statement while Rp %d is paid, dishes that were ordered later are kept",
  async (total) => {
    for (let nth = 1, result = ""; result !== "has none"; nth += 1) {
      await openShop();
      await payShare(order([rice]), 26_000);
      await storeBill(toNewOrder(order([rice, tea]).bill));
      const billToPay = readPayBill(order([rice]).params);
      const rest = withUnpaidRest(billToPay, await prepareSaleOfBill(billToPay));
      result = await failStatement(nth, () => pay({ ...rest, total }));
      const dishes = (await listSavedBills()).flatMap(({ items }) => items.map(({ name }) => name));
      expect(dishes).toContain("Teh");
    }
  },
);

test.each<[string, CartLine[], CartLine[]]>([
  ["that was removed before", [rice, tea], [rice]],
  ["that is removed with it", [{ ...rice, qty: 2 }], [{ ...rice, qty: 2 }]],
])("voiding the last sold dish doesn't bring back a dish %s", async (_, stored, lines) => {
  await payShare(order([rice]), 20_000);
  const open = createOpenBillStore(order(stored).bill);
  const close = setOpenBill(open);
  await open.save();
  const sold = await findRemovedSoldLines("S1", lines, []);
  open.change((bill) => ({ ...bill, lines: takePieces(lines, sold?.added ?? []).left }));
  await persistVoid("S1", sold?.pieces ?? [], "Salah input", "9");
  close();
  expect([open.get().lines, await listSavedBills()]).toEqual([[], []]);
});

test.each<[string, CartLine[], string]>([
  [
    "for a sold dish is refused, even if more was ordered",
    [{ ...rice, discount: 5000 }, tea],
    "changed",
  ],
  [
    "for both pieces of a dish is refused if it is more than the new piece costs",
    [{ ...rice, discount: 100_000, qty: 2 }],
    "changed",
  ],
  [
    "for one more piece of a sold dish counts for the new piece",
    [{ ...rice, basePrice: 60_000, qty: 2 }],
    "open",
  ],
])("another price or discount %s", async (_, lines, state) => {
  await payShare(order([rice]), 20_000);
  const { bill } = order(lines);
  const billToPay = readPayBill(toBillParams(...(await nextPartToPay(bill))));
  expect(await prepareSaleOfBill(billToPay)).toMatchObject({ state });
});

test.each<[string, LineEdit]>([
  ["price", { basePrice: 60_000 }],
  ["discount", { discount: 10_000 }],
])(
  "removing the second piece of a sold dish also removes the %s that was typed for it",
  async (_, edit) => {
    await payShare(order([rice]), 20_000);
    const sale = await findOpenSale("S1");
    const two = editLine([{ ...rice, qty: 2 }], rice.id, edit);
    const one = keepSoldPrices(two, changeQtyByOne(two, rice.id, -1), sale?.sold?.lines ?? []);
    const billToPay = readPayBill(toBillParams(...(await nextPartToPay(order(one).bill))));
    expect(await prepareSaleOfBill(billToPay)).toMatchObject({ state: "open" });
  },
);

test("a line keeps its price if another line of the same dish was sold at its own price", () => {
  const dear = { ...rice, basePrice: 60_000 };
  const two = [rice, { ...dear, qty: 2 }];
  expect(keepSoldPrices(two, changeQtyByOne(two, `${rice.id} 2`, -1), [rice, dear])).toEqual([
    rice,
    dear,
  ]);
});

test("a void keeps an order open if nobody has paid, even if a voucher covers the rest", async () => {
  await payShare(order([rice, tea]), 20_000);
  // Simulates a sale that was made by moving dishes.
  await run("UPDATE tr_saleshead SET paidAmount = 0");
  await run("DELETE FROM tr_salespayment");
  await prepareSaleOfBill({ salesNum: "S1", items: [rice, tea], orderVoucher: voucher });
  await persistVoid("S1", [rice], "Salah input", "9");
  expect(await queryFirst("SELECT status FROM tr_saleshead")).toEqual({ status: "open" });
  expect(await listSavedBills()).toMatchObject([{ items: [tea] }]);
});

test.each([false, true])(
  "a follow-up order that only the till has saved is deleted when its last dish is removed (former order saved: %p)",
  async (isSaved) => {
    if (isSaved) await storeBill(toNewOrder(order([rice, juice]).bill));
    await payShare(order([rice, juice]), 10_000);
    const close = setOpenBill(createOpenBillStore(order([rice, juice, tea]).bill));
    for (const voidedDish of [rice, juice])
      await persistVoid("S1", [voidedDish], "Salah input", "9");
    close();
    const [next] = await listSavedBills();
    expect(next?.items).toEqual([tea]);
    await deleteEmptyOrder(next?.salesNum ?? "");
    expect(await listSavedBills()).toEqual([]);
  },
);
