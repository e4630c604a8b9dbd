import { openShop } from "../../tests/unit/shop";
import { listScannedTables } from "../../tests/unit/statements";
import { SALE_TABLES } from "../base/db/schema";
import { loadStoredQueue } from "../shop/kitchen/storedQueue";
import { createEmptyBill } from "../shop/orders/bill";
import { toNewOrder } from "../shop/orders/billParams";
import { storeBill } from "../shop/orders/storeBill";
import { buildFinalPayment } from "../shop/payment/buildFinalPayment";
import { commitPayment } from "../shop/payment/commitPayment";
import { readPayBill } from "../shop/payment/payBill";
import { saveSale } from "../shop/sales/saleWriter";
import { persistVoid } from "../shop/voids/voidSale";

const items = [{ id: "m2", name: "Nasi", basePrice: 50_000, qty: 4 }];

/** Stores an order of 200,000. One of its guests has paid 50,000. */
async function storePartlyPaidOrder(): Promise<void> {
  const bill = { ...createEmptyBill({ modes: [] }), lines: items, table: "A3", salesNum: "S1" };
  await storeBill(toNewOrder(bill));
  const payments = [{ method: "cash", amount: 50_000 }];
  const sale = { salesNum: "S1", clientId: "c1", tableId: "A3", method: "cash" };
  await saveSale({ ...sale, items, grandTotal: 200_000, payments });
}

test.each<[string, () => Promise<unknown>]>([
  [
    "the next guest's payment of a split bill",
    () => {
      const share = { total: 50_000, splitGroup: true, orderTotal: 200_000 };
      const bill = readPayBill({ items, mode: "DINE IN", salesNum: "S1", table: "A3", ...share });
      return commitPayment(buildFinalPayment(bill, [], "c1", { method: "cash" }));
    },
  ],
  ["the void of a dish", () => persistVoid("S1", [{ id: "m2", qty: 1 }], "Salah")],
  ["the queue board", () => loadStoredQueue("B001", 12)],
])("%s doesn't take longer with years of stored sales", async (_, work) => {
  await openShop();
  await storePartlyPaidOrder();
  const scanned = await listScannedTables(work);
  expect(SALE_TABLES.filter((table) => scanned.includes(table))).toEqual([]);
});
