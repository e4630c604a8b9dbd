import type { DemoBackend } from "../../demo/backend";
import { createKitchen } from "../../demo/kitchen";
import { connectTill } from "../../tests/unit/device";
import { initDb, queryFirst } from "../base/db/database";
import { moveSaleItems } from "../shop/moves/moveSaleItems";
import { prepareSaleOfBill } from "../shop/payment/saleOfBill";
import { appendGroupPayment } from "../shop/sales/groupPayment";
import { recordSale } from "../shop/sales/payload";
import { saveSale } from "../shop/sales/saleWriter";
import { pushAll } from "../sync/push/push";
import "./wiring";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectTill();
  await initDb();
});
afterEach(() => backend.close());

const setTrouble = (name: string) =>
  fetch(`${backend.url}/demo/trouble`, { method: "POST", body: JSON.stringify({ name }) });

test("dishes that are moved, partly taken off and partly paid during an outage are cooked only once", async () => {
  const coffee = { id: "1", name: "Es Kopi Susu", basePrice: 22_000, qty: 4 };
  const toast = { id: "3", name: "Roti Bakar", basePrice: 28_000, qty: 2 };
  const payments = [{ method: "Tunai", amount: 10_000 }];
  const sale = { salesNum: "S-1", items: [coffee, toast], method: "Tunai", payments };
  const { clientId } = await saveSale({
    ...sale,
    mode: "DINE IN",
    grandTotal: 144_000,
  });
  recordSale({ ...sale, clientId, mode: "DINE IN", grandTotal: 144_000 });
  await pushAll();

  await setTrouble("unreachable");
  const line = await queryFirst<{ id: string }>("SELECT id FROM tr_salesmenu WHERE menuId = '1'");
  const moves = [{ id: line?.id ?? "", qty: 4 }];
  const { toSalesNum } = await moveSaleItems({ fromSalesNum: "S-1", toTableNo: "B2", moves });
  await prepareSaleOfBill({ salesNum: toSalesNum, items: [{ ...coffee, qty: 3 }] });
  await appendGroupPayment(toSalesNum, {
    method: "Tunai",
    payments: [{ method: "Tunai", amount: 1 }],
  });
  await setTrouble("none");
  const publish = jest.spyOn(backend.merchant.events, "publish");
  await pushAll();

  const tickets = createKitchen(backend.merchant).recentTickets();
  const ticket = tickets.find(({ ticketNo }) => ticketNo === "S-1");
  expect(ticket?.items.map(({ name, qty }) => [name, qty])).toEqual([
    ["Roti Bakar", 2],
    ["Es Kopi Susu", 3],
  ]);
  const numbers = publish.mock.calls
    .map(([{ payload }]) => payload)
    .flatMap((each) => ("ticketNo" in each ? [each.ticketNo] : []));
  expect(new Set(numbers)).toEqual(new Set(["S-1"]));
});
