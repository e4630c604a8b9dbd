/*
 * Takes a sale linked to an online order through the kitchen and checks that the backend hears it
 * is served even if no cook finishes the last dish. One rice is moved from S1 to S2 while the tea
 * of S2 is being cooked, and is then voided or moved back. In both cases the backend's order must
 * go from IN_PROGRESS to READY.
 */
import { connectDevice, signIn } from "../../../tests/unit/device";
import { openShop } from "../../../tests/unit/shop";
import { listOutbox } from "../../backend/outbox/outbox";
import { query, run } from "../../base/db/database";
import { moveSaleItems } from "../moves/moveItems";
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

/**
 * Moves one piece of each rice line. The target table has the same text as the sale, because
 * `sell` uses the sales number as table id.
 */
async function move(from: string, to: string): Promise<void> {
  const lines = await query<{ id: string }>(
    "SELECT id FROM tr_salesmenu WHERE salesNum = ? AND menuId = 'm2'",
    [from],
  );
  const moves = lines.map(({ id }) => ({ id, qty: 1 }));
  await moveSaleItems({ fromSalesNum: from, toTableNo: to, toSalesNum: to, moves });
}

test.each([
  ["was voided", () => persistVoid("S2", [{ id: "m2", qty: 1 }], "")],
  ["has moved away", () => move("S2", "S1")],
])("an order is served when the last dish that was to be made %s", async (_, takeAway) => {
  await openShop();
  jest.useRealTimers();
  const backend = await connectDevice();
  signIn(backend);
  const order = backend.merchant.orders.find(({ id }) => id === 1201);
  // The first call starts the tea of S2 and the second serves it. The rice ticket is never
  // advanced, so it alone holds the order at IN_PROGRESS.
  const cook = async () => {
    const { tickets } = await refreshKitchenTickets();
    const own = tickets.find(({ no, items }) => no === "S2" && items[0]?.name === "Teh");
    if (own) await advanceTicketStatus(own, () => {});
  };
  await sell("S1", [rice, tea]);
  await sell("S2", [tea]);
  await run("UPDATE tr_saleshead SET onlineOrderId = 1201 WHERE salesNum = 'S2'");
  await cook();
  await move("S1", "S2");
  await cook();
  expect(order?.status).toBe("IN_PROGRESS");
  await takeAway();
  // Polls up to 50 times, 20 ms apart, so about a second. This needs the real timers set above.
  for (let wait = 0; wait < 50 && order?.status !== "READY"; wait += 1) {
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  expect(order?.status).toBe("READY");
  expect(listOutbox().filter(({ payload }) => payload.op === "pos-status")).toEqual([]);
  await backend.close();
});
