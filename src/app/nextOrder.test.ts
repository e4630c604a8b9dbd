import { openShop } from "../../tests/unit/shop";
import { query, run } from "../base/db/database";
import { createEmptyBill, withLines } from "../shop/orders/bill";
import { toNewOrder } from "../shop/orders/billParams";
import { createOpenBillStore } from "../shop/orders/createOpenBillStore";
import { getOpenBill, setOpenBill } from "../shop/orders/openBill";
import { listSavedBills } from "../shop/orders/savedBills";
import { storeBill } from "../shop/orders/storeBill";
import { buildFinalPayment } from "../shop/payment/buildFinalPayment";
import { commitPayment } from "../shop/payment/commitPayment";
import { readPayBill } from "../shop/payment/payBill";
import { prepareSaleOfBill } from "../shop/payment/saleOfBill";
import { saveSale } from "../shop/sales/saleWriter";
import { persistVoidDb } from "../shop/voids/voidSale";
import { storeEarlyBurn } from "../shop/vouchers/earlyBurns";
import { handleLiveMessage } from "./notices";

const rice = { id: "m2", name: "Nasi", basePrice: 50_000, qty: 2 };
const tea = { id: "m3", name: "Teh", basePrice: 20_000, qty: 1 };
const receiveStatus = (status: string) => () => {
  handleLiveMessage({ type: "ORDER_STATUS", payload: { salesNum: "S1", status } });
  return jest.advanceTimersByTimeAsync(50);
};

/** Stores an order of which a part is paid, at the only table. Returns its bill. */
async function storePartlyPaidOrder() {
  await openShop();
  await run("INSERT INTO ms_table (id, tableNo, status) VALUES ('T3', 'A3', 'kosong')");
  const bill = { ...createEmptyBill({ modes: [] }), lines: [rice], table: "A3", salesNum: "S1" };
  await storeBill(toNewOrder(bill));
  const payments = [{ method: "cash", amount: 40_000 }];
  const sale = { salesNum: "S1", clientId: "c1", tableId: "A3", method: "cash" };
  await saveSale({ ...sale, items: [rice], grandTotal: 100_000, payments });
  return bill;
}

test.each<[string, () => Promise<unknown>]>([
  ["voiding the whole sale", () => persistVoidDb("S1", "Salah")],
  ['the status "paid" from the backend', receiveStatus("paid")],
  ['the status "void" from the backend', receiveStatus("void")],
])("%s keeps the dishes that were ordered after the first part payment", async (_, end) => {
  for (const isSaved of [true, false]) {
    const bill = await storePartlyPaidOrder();
    const open = createOpenBillStore(bill);
    const close = setOpenBill(open);
    open.change((now) => withLines(now, [rice, tea]));
    if (isSaved) await open.save();
    await end();
    expect(getOpenBill()).toMatchObject({ lines: [tea], table: "A3" });
    close();
    await jest.advanceTimersByTimeAsync(50);
    const { salesNum } = open.get();
    expect(await listSavedBills()).toMatchObject([{ salesNum, items: [tea], table: "A3" }]);
    expect(salesNum).not.toBe("S1");
  }
});

test.each([0, 100])(
  "if the backend reports a payment %i ms before the till stores it, the till still leads to the guests' next order",
  async (lead) => {
    const bill = await storePartlyPaidOrder();
    await storeBill(toNewOrder(withLines(bill, [rice, tea])));
    handleLiveMessage({ type: "ORDER_STATUS", payload: { salesNum: "S1", status: "PAID" } });
    await jest.advanceTimersByTimeAsync(lead);
    const share = { total: 60_000, splitGroup: true, orderTotal: 100_000 };
    const rest = readPayBill({ items: [rice], mode: "DINE IN", salesNum: "S1", ...share });
    const outcome = await commitPayment(buildFinalPayment(rest, [], "c2", { method: "qris" }));
    const [next] = await listSavedBills();
    expect(next?.items).toMatchObject([tea]);
    expect(outcome).toMatchObject({ success: { nextNum: next?.salesNum } });
  },
);

test.each(["paid", "void"])(
  "a table is free after the backend has reported its order as %s",
  async (status) => {
    await storePartlyPaidOrder();
    const tables = () => query("SELECT status FROM ms_table");
    expect(await tables()).toEqual([{ status: "terisi" }]);
    await receiveStatus(status)();
    expect(await tables()).toEqual([{ status: "kosong" }]);
  },
);

test("a payment that the backend reports first isn't listed as an earlier payment, too", async () => {
  await storePartlyPaidOrder();
  await movePaymentsAway();
  await receiveStatus("PAID")();
  const share = { total: 100_000, splitGroup: true, orderTotal: 100_000 };
  const bill = readPayBill({ items: [rice], mode: "DINE IN", salesNum: "S1", ...share });
  const outcome = await commitPayment(buildFinalPayment(bill, [], "c2", { method: "qris" }));
  expect(outcome).toMatchObject({ success: { paidWith: [], splitPaid: { amount: 100_000 } } });
});

/** Leaves the sale open and unpaid, as after a move of its payments to another table. */
async function movePaymentsAway(): Promise<void> {
  await run("UPDATE tr_saleshead SET status = 'open', paidAmount = 0");
  await run("DELETE FROM tr_salespayment");
}

test.each([
  ["paid", 1],
  ["void", 0],
])(
  "a voucher of an order that the backend reports as %s is stored as used %i times",
  async (status, uses) => {
    await openShop();
    await storeEarlyBurn("TEN");
    const voucher = { code: "TEN", amount: 5000 };
    const bill = {
      ...createEmptyBill({ modes: [] }),
      lines: [rice],
      table: "A3",
      salesNum: "S1",
      voucher,
    };
    await storeBill(toNewOrder(bill));
    await saveSale({
      salesNum: "S1",
      clientId: "c1",
      method: "cash",
      items: [rice],
      grandTotal: 1,
    });
    await movePaymentsAway();
    await prepareSaleOfBill({ salesNum: "S1", items: [rice], orderVoucher: voucher });
    await receiveStatus(status)();
    expect(await query("SELECT id FROM tr_salesvoucherusage")).toHaveLength(uses);
  },
);
