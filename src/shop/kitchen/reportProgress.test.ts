import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { openShop } from "../../../tests/unit/shop";
import { listOutbox } from "../../backend/outbox/outbox";
import { query, run } from "../../base/db/database";
import { moveSaleItems } from "../moves/moveSaleItems";
import { saveSale } from "../sales/saleWriter";
import { persistVoid } from "../voids/voidSale";
import { advanceTicketStatus } from "./advanceTicket";
import { refreshKitchenTickets } from "./storedTickets";

const tea = { id: "m3", name: "Teh", basePrice: 12_000, qty: 1 };
const rice = { id: "m2", name: "Nasi", basePrice: 28_000, qty: 2 };

const sell = (salesNum: string, items: (typeof tea)[]) =>
  saveSale({
    salesNum,
    clientId: `c-${salesNum}`,
    tableId: salesNum,
    items,
    method: "cash",
    grandTotal: 90_000,
    payments: [{ method: "cash", amount: 1 }],
  });

async function move(from: string, to: string): Promise<void> {
  const lines = await query<{ id: string }>(
    "SELECT id FROM tr_salesmenu WHERE salesNum = ? AND menuId = 'm2'",
    [from],
  );
  const moves = lines.map(({ id }) => ({ id, qty: 1 }));
  await moveSaleItems({ fromSalesNum: from, toTableNo: to, toSalesNum: to, moves });
}

let backend: DemoBackend;
const findOrder = () => backend.merchant.orders.find(({ id }) => id === 1201);
const listQueuedStatuses = () => listOutbox().filter(({ payload }) => payload.op === "pos-status");

async function cook(dish: string): Promise<void> {
  const { tickets } = await refreshKitchenTickets();
  const own = tickets.find(({ no, items }) => no === "S2" && items[0]?.name === dish);
  if (own) await advanceTicketStatus(own, () => {});
}

/** The kitchen has begun to make the tea of sale S2. */
beforeEach(async () => {
  await openShop();
  jest.useRealTimers();
  backend = await connectDevice();
  signIn(backend);
  await sell("S1", [rice, tea]);
  await sell("S2", [tea]);
  await run("UPDATE tr_saleshead SET onlineOrderId = 1201 WHERE salesNum = 'S2'");
  await cook("Teh");
});
afterEach(() => backend.close());

test.each([
  ["was voided", () => persistVoid("S2", [{ id: "m2", qty: 1 }], "")],
  ["has moved away", () => move("S2", "S1")],
])(
  "an order is reported as served when the last dish that was still to be cooked %s",
  async (_, removeLastDish) => {
    await move("S1", "S2");
    await cook("Teh");
    expect(findOrder()?.status).toBe("IN_PROGRESS");
    await removeLastDish();
    for (let wait = 0; wait < 50 && findOrder()?.status !== "READY"; wait += 1) {
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
    expect(findOrder()?.status).toBe("READY");
    expect(listQueuedStatuses()).toEqual([]);
  },
);

test("after a dish has joined a served order, no status is queued that the backend would refuse", async () => {
  await cook("Teh");
  await move("S1", "S2");
  await cook("Nasi");
  await cook("Nasi");
  const { tickets } = await refreshKitchenTickets();
  expect(tickets.filter(({ no }) => no === "S2").map(({ status }) => status)).toEqual([
    "Selesai",
    "Selesai",
  ]);
  expect(listQueuedStatuses()).toEqual([]);
});
