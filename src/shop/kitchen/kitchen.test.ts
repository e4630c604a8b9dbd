import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { exec, initDb, query, run } from "../../base/db/database";
import { loadReceiptOfTicket } from "../history/loadReceiptOfTicket";
import { advanceTicketStatus } from "./advanceTicket";
import { cachePushTicket } from "./changeTicket";
import { loadKitchenMenu, NO_MENU, stationOf } from "./kitchenMenu";
import { normalizePushTicket } from "./pushTicket";
import { refreshKitchenTickets } from "./storedTickets";
import type { KitchenTicket } from "./ticket";

let backend: DemoBackend;

beforeAll(initDb);
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  keepOnlyItems([]);
  for (const table of ["kitchenticket", "saleshead", "salesmenu", "salesmenuextra"]) {
    await exec(`DELETE FROM tr_${table}`);
  }
});
afterEach(() => backend.close());

/** Stores a ticket of the backend. Returns whether the kitchen has to cook it. */
const storePushed = async (payload: object) => {
  const pushed = normalizePushTicket({ items: [{ name: "Kopi", qty: 1 }], ...payload });
  if (!pushed) throw new Error("That is no ticket.");
  return (await cachePushTicket(pushed)) === "new";
};

/** Stores a sale with its ticket: a dish with an extra and a note, and a voided dish. */
async function sell(salesNum: string, onlineOrderId: number | null = null): Promise<void> {
  const at = "2026-12-22T03:00:00Z";
  await run(
    `INSERT INTO tr_saleshead (salesNum, tableNo, salesMode, status, createdAt, updatedAt, onlineOrderId)
     VALUES (?, 'A1', 'DINE_IN', 'paid', ?, ?, ?)`,
    [salesNum, at, at, onlineOrderId],
  );
  await run(
    `INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price, note) VALUES
       ('l1', ?1, 'Nasi Goreng', 2, 27500, 'tanpa kacang'), ('l2', ?1, 'Es Teh', 0, 8000, NULL)`,
    [salesNum],
  );
  await run(
    "INSERT INTO tr_salesmenuextra (id, salesNum, salesMenuId, extraName, qty) VALUES ('e', ?, 'l1', 'Telur', 2)",
    [salesNum],
  );
  await run(
    `INSERT INTO tr_kitchenticket (id, ticketNo, salesNum, status, createdAt, updatedAt)
     VALUES ('kt-' || ?1, ?1, ?1, 'Baru', ?2, ?2)`,
    [salesNum, at],
  );
}

const loadTickets = async (before: readonly KitchenTicket[] = []) =>
  (await refreshKitchenTickets(before)).tickets;
const loadStatuses = async () => (await loadTickets()).map(({ no, status }) => [no, status]);

test("the backend's ticket for a sale of this device doesn't become a second ticket", async () => {
  await sell("S-1");
  await storePushed({ ticketId: "501", salesNum: "S-1", orderId: 9, table: "B7" });
  expect(await loadTickets()).toMatchObject([
    {
      id: "kt-S-1",
      table: "A1",
      mode: "DINE_IN",
      orderId: 9,
      time: "10:00",
      items: [{ name: "Nasi Goreng", qty: 2, price: 27_500, note: "tanpa kacang; +Telur" }],
    },
  ]);
  expect(await query("SELECT COUNT(*) AS n FROM tr_salesmenu")).toEqual([{ n: 2 }]);
});

test("a ticket of another till writes nothing to the tables for sales", async () => {
  await storePushed({ ticketId: "501", salesNum: "S-1", orderId: 9, time: "10:05" });
  expect(
    await query("SELECT salesNum FROM tr_saleshead UNION ALL SELECT salesNum FROM tr_salesmenu"),
  ).toEqual([]);
  const shown = await loadTickets();
  expect(shown).toMatchObject([{ id: "501", table: "S-1", time: "10:05", items: [{ qty: 1 }] }]);
  expect(await loadTickets(shown)).toBe(shown);
  await storePushed({ ticketId: "501", salesNum: "S-1", items: [{ name: "Kopi", qty: 3 }] });
  expect(await loadTickets(shown)).toMatchObject([{ items: [{ qty: 3 }] }]);
});

test("a ticket is new only once, and never goes back to an earlier status", async () => {
  const ticket = { ticketId: "501", orderId: 9, ticketNo: "TO-9" };
  expect(await Promise.all([storePushed(ticket), storePushed(ticket)])).toEqual([true, false]);
  expect(await storePushed({ ...ticket, status: "Diproses" })).toBe(false);
  expect(await storePushed(ticket)).toBe(false);
  expect(await loadStatuses()).toEqual([["TO-9", "Diproses"]]);
  const shown = await loadTickets();
  expect(await storePushed({ ...ticket, status: "Batal" })).toBe(false);
  const voided = [{ no: "TO-9", dishes: shown?.[0]?.items, isServed: false }];
  expect(await refreshKitchenTickets(shown)).toEqual({ tickets: [], voided });
  expect(await storePushed(ticket)).toBe(false);
  expect(await loadStatuses()).toEqual([]);
  // Another kitchen began to cook it before this one got the ticket.
  expect(await storePushed({ ...ticket, ticketId: "502", status: "Diproses" })).toBe(false);
});

test("tickets of the same minute stay in the order in which they arrived", async () => {
  const clock = jest.spyOn(Date, "now");
  for (const [no, receivedAt] of [
    ["0001", "03:00:50"],
    ["0002", "03:01:10"],
  ] as const) {
    clock.mockReturnValue(Date.parse(`2026-12-22T${receivedAt}Z`));
    const salesNum = `TRX-B001-T01-20261222-${no}-3FA2`;
    await storePushed({ ticketId: no, salesNum, time: "10:00" });
  }
  expect((await loadTickets()).map(({ id }) => id)).toEqual(["0002", "0001"]);
  clock.mockRestore();
});

test("the same number is another ticket on the next day, but not a few minutes after midnight", async () => {
  const clock = jest.spyOn(Date, "now");
  const results: boolean[] = [];
  for (const [at, time, status] of [
    ["2026-12-21T05:00Z", "12:00", "Selesai"],
    ["2026-12-22T05:00Z", "12:00", "Baru"],
    ["2026-12-22T16:55Z", "23:55", "Baru"],
    ["2026-12-22T17:05Z", "23:55", "Baru"],
  ] as const) {
    clock.mockReturnValue(Date.parse(at));
    results.push(await storePushed({ no: time === "12:00" ? 12 : 80, time, status }));
  }
  clock.mockRestore();
  expect(results).toEqual([false, true, true, false]);
});

test("all dishes of a large menu have their station", async () => {
  await exec(`DELETE FROM ms_menu;
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 700)
    INSERT INTO ms_menu (id, menuName, stationId) SELECT i, 'Dish ' || i, 'checker' FROM n`);
  const items = [{ name: "Dish 700", qty: 1 }];
  expect(stationOf({ items, mode: "", table: "" }, await loadKitchenMenu())).toBe("Checker");
});

test("the kitchen is told if a dish is removed from a ticket, unless another ticket has got it", async () => {
  const storeTicket = (no: string, ...dishes: [name: string, qty: number][]) =>
    storePushed({ no, items: dishes.map(([name, qty]) => ({ name, qty })) });
  await storeTicket("1", ["Kopi", 2], ["Teh", 1], ["Kopi", 1], ["Roti", 1]);
  await storeTicket("2", ["Roti", 1]);
  const shown = await loadTickets();
  await storeTicket("1", ["Kopi", 1]);
  await storeTicket("2", ["Roti", 2]);
  const dishes = [
    { name: "Kopi", qty: 2 },
    { name: "Teh", qty: 1 },
  ];
  const { tickets, voided } = await refreshKitchenTickets(shown);
  expect(voided).toEqual([{ no: "1", dishes, isServed: false }]);
  expect((await refreshKitchenTickets(tickets)).voided).toEqual([]);
});

async function advance(no: string): Promise<string> {
  const ticket = (await loadTickets()).find((each) => each.no === no);
  return ticket ? advanceTicketStatus(ticket, () => {}) : "There is none.";
}

const findOrder = (id: number) => backend.merchant.orders.find((order) => order.id === id);
const listQueuedStatuses = () =>
  listOutbox().flatMap(({ payload }) => (payload.target ? [payload.target] : []));

test("the status of an online order is reported until the order can be picked up", async () => {
  await storePushed({ ticketId: "T1201", orderId: 1201, ticketNo: "TO-1201" });
  expect(await advance("TO-1201")).toBe("");
  // Other kitchens see that the order is being cooked.
  expect(findOrder(1201)?.status).toBe("IN_PROGRESS");
  expect(await advance("TO-1201")).toBe("");
  expect(findOrder(1201)?.status).toBe("READY");
  expect(await loadStatuses()).toEqual([["TO-1201", "Selesai"]]);
  expect(await advance("TO-1201")).toBe("");
  expect(listQueuedStatuses()).toEqual([]);
});

test("without a network, the statuses are queued in their order", async () => {
  await storePushed({ ticketId: "T1201", orderId: 1201, ticketNo: "TO-1201" });
  await advance("TO-1201");
  backend.answerNext("PUT api/merchant/orders/1201/status", { drop: "before" });
  await advance("TO-1201");
  expect(listQueuedStatuses()).toEqual(["IN_PROGRESS", "READY"]);
  expect(await loadStatuses()).toEqual([["TO-1201", "Selesai"]]);
});

test.each([
  // The backend may finish an order when it is paid. The kitchen still has to cook it.
  ["COMPLETED", ["", ""], "Selesai"],
  ["CANCELLED", ["Server rejected: Order masih CANCELLED."], "Baru"],
])(
  "if the order is %s in the backend, the cook's taps return %j, and the ticket is %s",
  async (status, messages, shown) => {
    await sell("S-1", 1201);
    Object.assign(findOrder(1201) ?? {}, { status });
    for (const message of messages) expect(await advance("S-1")).toBe(message);
    expect(await loadStatuses()).toEqual([["S-1", shown]]);
    expect(listQueuedStatuses()).toEqual(status === "COMPLETED" ? [] : ["IN_PROGRESS"]);
  },
);

test("a receipt shows the stored sale, or the ticket if there is no sale", async () => {
  await sell("S-1");
  await run("UPDATE tr_saleshead SET grandTotal = 64000, serviceCharge = 3000");
  await storePushed({
    ticketId: "9",
    ticketNo: "TO-9",
    items: [{ name: "Kopi", qty: 2, price: 18_000 }],
  });
  const receipts = async () =>
    Promise.all((await loadTickets()).map((ticket) => loadReceiptOfTicket(ticket, NO_MENU)));
  expect(await receipts()).toMatchObject([
    { no: "TO-9", total: 36_000, items: [{ name: "Kopi", qty: 2, basePrice: 18_000 }] },
    { no: "S-1", total: 64_000, service: 3000, items: [{ modifiers: [{ name: "Telur" }] }] },
  ]);
  await run("UPDATE tr_saleshead SET status = 'void'");
  expect((await receipts())[1]).toBeNull();
});

test("after a device has moved to another branch, the tickets of the old branch aren't listed", async () => {
  await storePushed({ ticketId: "1", orderId: 1, branchId: "B004" });
  await storePushed({ ticketId: "2", orderId: 2 });
  expect(await loadStatuses()).toEqual([["2", "Baru"]]);
});

test("served tickets are listed last, and of 210 tickets the oldest served ones are left out", async () => {
  await run(`
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 210)
    INSERT INTO tr_kitchenticket (id, ticketNo, status, createdAt)
    SELECT i, i, CASE WHEN i % 10 = 0 AND i <= 200 THEN 'Selesai' ELSE 'Baru' END,
      strftime('%Y-%m-%dT%H:%M:%fZ', 'now', (i - 300) || ' seconds') FROM n`);
  const tickets = await loadTickets();
  expect(tickets).toHaveLength(200);
  expect(tickets[0]?.no).toBe("210");
  const last = tickets.slice(-10).map(({ no }) => no);
  expect(last).toEqual(["200", "190", "180", "170", "160", "150", "140", "130", "120", "110"]);
});
