import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { waitUntilQuiet } from "../../../tests/unit/waitUntilQuiet";
import { keepOnlyItems } from "../../backend/outbox/outbox";
import { exec, initDb, query, run } from "../../base/db/database";
import type { SaleInput } from "../../shop/sales/saleInput";
import { saveAndQueueSale } from "../../shop/sales/saleWriter";
import { persistVoidDb } from "../../shop/voids/voidSale";
import { pushAll } from "../push/push";
import { pullMaster } from "./pullMaster";

let backend: DemoBackend;
beforeAll(async () => {
  backend = await connectTill();
  await initDb();
});
afterAll(() => backend.close());

let saleCount = 0;
beforeEach(async () => {
  saleCount += 1;
  keepOnlyItems([]);
  await exec("DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu; DELETE FROM tr_kvoprocessqueue");
});

async function sell(sale: Partial<SaleInput>): Promise<void> {
  const items = [{ id: "1", name: "Teh", basePrice: 5000, qty: 2 }];
  const keys = { salesNum: `S${saleCount}`, clientId: `c${saleCount}` };
  await saveAndQueueSale({ method: "cash", ...keys, grandTotal: 10_000, items, ...sale });
  await waitUntilQuiet(backend);
}

test("a dish's stock is updated by pulls although the backend has refused a voided sale of it", async () => {
  const pull = async (stockQty: number) => {
    const menuItems = [{ id: 1, isActive: true, trackStock: true, stockQty }];
    const data = { merchant: {}, categories: [], menuItems };
    backend.answerNext("GET api/merchant/pos/menu", { body: { success: true, data } });
    await pullMaster(["menu"]);
    return query("SELECT qty, flagSoldOut FROM ms_branchmenu WHERE menuId = '1'");
  };
  await pull(5);
  const endRefusal = backend.answerAlways("POST api/merchant/orders/pos", { status: 422 });
  await sell({});
  await pushAll();
  await persistVoidDb(`S${saleCount}`, "Ditolak");
  await waitUntilQuiet(backend);
  for (const _push of [1, 2, 3]) await pushAll();
  const dish = await pull(0);
  endRefusal();
  expect(dish).toEqual([{ qty: 0, flagSoldOut: 1 }]);
});

test("a voucher whose use was refused is updated by pulls although its sale is paid", async () => {
  await pullMaster(["voucher"]);
  const ends = [
    backend.answerAlways("POST api/v1/terminals/{id}/vouchers/burn", { status: 409 }),
    // The backend books the payment, but doesn't count the voucher.
    backend.answerAlways("POST api/merchant/orders/pos/payment", { body: { success: true } }),
  ];
  await sell({ voucherCode: "TEMAN15", voucherAmount: 5000, grandTotal: 5000 });
  for (const _push of [1, 2, 3]) await pushAll();
  for (const end of ends) end();
  await pullMaster(["voucher"]);
  const backendVoucher = backend.merchant.floor.vouchers.find(({ code }) => code === "TEMAN15");
  expect(await query("SELECT quota FROM ms_voucher WHERE id = 'TEMAN15'")).toEqual([
    { quota: backendVoucher?.quota },
  ]);
});

test("a pull ends although its time can't be stored", async () => {
  await pullMaster(["member"]);
  await run("UPDATE ms_member SET syncDate = NULL WHERE id = 'MC101'");
  await exec(`CREATE TRIGGER full BEFORE UPDATE ON tr_sync
    BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  const before = backend.requests.length;
  const pulled = pullMaster(["member"]);
  await Promise.race([pulled, new Promise((resolve) => setTimeout(resolve, 1500))]);
  const requestCount = backend.requests.length - before;
  await run("DROP TRIGGER full");
  await pulled;
  expect(requestCount).toBeLessThan(5);
});
