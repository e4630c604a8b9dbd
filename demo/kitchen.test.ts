/*
 * Tests what a branch's kitchen and its queue board are told about orders. Requests sent as a till
 * change the orders, while websockets collect tickets in `received` and an event stream collects
 * the states of the board. As messages arrive after the requests have been answered, tests wait
 * with `until` for an expected number before they compare. The backend is new for each test, so
 * the first order that a test adds has the id 1206.
 */
import { WebSocket } from "ws";
import { fmtTimeInTz } from "../src/base/time/format";
import { buildPayChainId } from "../src/shop/sales/payChain";
import { type DemoBackend, startDemoBackend } from "./backend";
import { createKitchen, type DemoTicket, type QueueBoard } from "./kitchen";

let backend: DemoBackend;
let token: string;
let received: { type: string; payload: DemoTicket }[];

beforeEach(async () => {
  backend = await startDemoBackend();
  // Takes a token straight from the backend, without binding a device first.
  token = backend.signIn("bima").accessToken;
  received = [];
});
afterEach(() => backend.close());

/**
 * Looks every 5 ms and never gives up by itself, so a missing message fails the test by Jest's
 * time limit. With `===` a surplus message that has already come does the same.
 */
const until = async (isSo: () => boolean) => {
  while (!isSo()) await new Promise((resolve) => setTimeout(resolve, 5));
};

async function send(method: string, path: string, body: object): Promise<number> {
  const headers = { authorization: `Bearer ${token}`, "x-branch-id": "B001" };
  const init = { method, headers, body: JSON.stringify(body) };
  return (await fetch(`${backend.url}/${path}`, init)).status;
}

const move = (id: number, status: string) =>
  send("PUT", `api/merchant/orders/${id}/status`, { status });

/**
 * Sells two coffees and one toast. The same dishes are sold each time, so tests with several
 * orders can tell which order's ticket has which dish.
 */
const sell = (displayNo: string, clientId = displayNo, tableNumber = "A1") =>
  send("POST", "api/merchant/orders/pos", {
    displayNo,
    clientId,
    orderType: "DINE_IN",
    tableNumber,
    items: [
      { menuId: 1, quantity: 2, notes: "less ice" },
      { menuId: 3, quantity: 1 },
    ],
  });

/**
 * Opens a websocket as a kitchen's device does. The tickets that it gets are added to `received`.
 */
async function connect(path = ""): Promise<WebSocket> {
  const socket = new WebSocket(`${backend.url}${path}`);
  // Set before the connection opens, because the backend sends the current tickets right away.
  socket.on("message", (data) => {
    const message = JSON.parse(String(data));
    if (message.type === "KITCHEN_TICKET") received.push(message);
  });
  await new Promise((resolve, reject) => {
    socket.on("open", resolve);
    // Makes `connect` reject when the backend refuses the connection, which the test of an
    // unreachable backend relies on.
    socket.on("error", reject);
  });
  return socket;
}

const listTicketStatuses = () => received.map(({ payload }) => [payload.ticketNo, payload.status]);

test("the kitchen gets a ticket for each sale, and again after each change", async () => {
  await connect();
  await until(() => received.length === 3);
  expect(listTicketStatuses()).toEqual([
    ["TO-1202", "Baru"],
    ["TO-1203", "Diproses"],
    ["TO-1205", "Selesai"],
  ]);
  // The open socket pushes to whatever array the variable holds, so new tickets land in the new
  // one.
  received = [];
  await sell("S-7");
  await until(() => received.length === 1);
  const { createdAt = "" } = backend.merchant.orders.at(-1) ?? {};
  // The full ticket of a sale. The second dish has no note, and the time is the order's creation
  // time on the branch's clock.
  expect(received[0]).toEqual({
    type: "KITCHEN_TICKET",
    payload: {
      ticketId: "T1206",
      branchId: "B001",
      orderId: 1206,
      salesNum: "S-7",
      ticketNo: "S-7",
      table: "A1",
      mode: "DINE_IN",
      time: fmtTimeInTz(new Date(createdAt), "Asia/Jakarta"),
      status: "Baru",
      items: [
        { name: "Es Kopi Susu", qty: 2, note: "less ice" },
        { name: "Roti Bakar", qty: 1 },
      ],
    },
  });

  // For a sale from a till, accepting means that preparation starts: "Baru" becomes "Diproses".
  await move(1206, "ACCEPTED");
  // Voids one of the two coffees, so the following tickets show 1 and 1 where the first showed 2
  // and 1.
  const dish = { action: "void", no: "S-7", voidLines: [{ id: "1", qty: 1 }] };
  await send("POST", "order/finish", dish);
  await send("POST", "api/merchant/orders/1206/move-table", { tableNumber: "A2" });
  await send("POST", "api/merchant/orders/1206/void", { reason: "Cold" });
  await until(() => received.length === 5);
  const dishes = received.map(({ payload }) => [
    payload.status,
    payload.table,
    ...payload.items.map(({ qty }) => qty),
  ]);
  // The first ticket was checked above. The others follow the four requests in turn, and the
  // cancelled one still lists its dishes.
  expect(dishes.slice(1)).toEqual([
    ["Diproses", "A1", 2, 1],
    ["Diproses", "A1", 1, 1],
    ["Diproses", "A2", 1, 1],
    ["Batal", "A2", 1, 1],
  ]);
});

test("the kitchen can go on with the dishes of a paid sale", async () => {
  await connect();
  await sell("S-7");
  const payment = { orderId: 1206, paymentMethod: "QRIS", amountPaid: 80_000 };
  expect(await send("POST", "api/merchant/orders/pos/payment", payment)).toBe(200);
  expect(backend.merchant.orders.at(-1)?.status).toBe("COMPLETED");
  // The second connection gets the three older tickets and the paid sale, which the kitchen still
  // sees as new.
  received = [];
  await connect();
  await until(() => received.length === 4);
  expect(listTicketStatuses()).toContainEqual(["S-7", "Baru"]);
  for (const status of ["ACCEPTED", "IN_PROGRESS", "READY"]) await move(1206, status);
  await until(() => listTicketStatuses().at(-1)?.[1] === "Selesai");
  // The kitchen's progress is kept apart from the order's status, so "READY" doesn't reopen a paid
  // order.
  expect(backend.merchant.orders.at(-1)?.status).toBe("COMPLETED");
});

test("moved dishes stay on the ticket of their first order until it is cancelled", async () => {
  await sell("S-7");
  // S-8 has no order id yet, because it is only sold further down.
  const move = { fromSalesNum: "S-7", fromOrderId: 1206, toSalesNum: "S-8", toTableNo: "B2" };
  const moveLines = [{ id: "1", name: "Es Kopi Susu", qty: 2, left: 0, joined: 2 }];
  await send("POST", "order/move-items", { ...move, moveLines });
  await connect();
  // Three older tickets and that of S-7.
  await until(() => received.length === 4);
  const listTicketContents = () =>
    received.map(({ payload }) => [payload.status, ...payload.items]);
  const rest = { name: "Roti Bakar", qty: 1 };
  // The target table is put before the guest's own note.
  const moved = { name: "Es Kopi Susu", qty: 2, note: "-> B2; less ice" };
  expect(listTicketContents()[3]).toEqual(["Baru", rest, moved]);

  received = [];
  await sell("S-8", "c8", "B2");
  await until(() => received.length === 1);
  // S-8 was sold with two coffees as well, but these are already on the ticket of S-7, so its own
  // ticket has just the toast.
  expect(listTicketContents()).toEqual([["Baru", rest]]);
  const voidOne = { action: "void", no: "S-8", voidLines: [{ id: "1", qty: 1 }] };
  await send("POST", "order/finish", voidOne);
  await until(() => received.length === 2);
  // The coffee is voided on S-8, but the ticket that changes is that of S-7, where it is prepared.
  expect(listTicketContents()[1]).toEqual(["Baru", rest, { ...moved, qty: 1 }]);
  // Nobody can prepare the ticket of a cancelled order any more, so the moved dishes get a ticket
  // of their own.
  await send("POST", "api/merchant/orders/1206/void", { reason: "Late" });
  await until(() => received.length === 4);
  expect(received.slice(2).map(({ payload }) => [payload.ticketNo, payload.status])).toEqual([
    ["S-7", "Batal"],
    ["S-8", "Baru"],
  ]);
});

/**
 * `left` is the count that stays on the first order, `joined` the count on the new order after the
 * move. The cases below change them to show whether a reported order already includes the move.
 */
const COFFEE = { id: "1", name: "Es Kopi Susu", qty: 2, left: 0, joined: 2 };
const S7_TO_S8 = { fromSalesNum: "S-7", fromOrderId: 1206, toSalesNum: "S-8", toTableNo: "B2" };
/**
 * Only S-7 has a known id, so it is given as the target here and as the source above.
 */
const S8_TO_S7 = { fromSalesNum: "S-8", toSalesNum: "S-7", toOrderId: 1206, toTableNo: "A1" };
const S8_TO_S9 = { fromSalesNum: "S-8", toSalesNum: "S-9", toTableNo: "C3" };
const moveCoffee = (move: object, counts = {}) =>
  send("POST", "order/move-items", { ...move, moveLines: [{ ...COFFEE, ...counts }] });
const voidDish = (no: string, id: string) =>
  send("POST", "order/finish", { action: "void", no, voidLines: [{ id, qty: 1 }] });

// Each case has a name, the requests to send after S-7 was sold, and the expected tickets. The
// requests are functions so that they run in the test and not while the table is built. "S-7: 1, 2
// -> B2" means one toast, then two coffees moved to table B2. "2, 1" means that the coffees are
// still in their first place, and "1, 2" that they left and were added again at the end.
test.each<[string, (() => Promise<number>)[], string[]]>([
  ["moved away and back", [() => moveCoffee(S7_TO_S8), () => moveCoffee(S8_TO_S7)], ["S-7: 1, 2"]],
  [
    "the move is reported after the new order",
    [() => sell("S-8", "c8", "B2"), () => moveCoffee(S7_TO_S8)],
    ["S-7: 1, 2 -> B2", "S-8: 1"],
  ],
  [
    "moved before the backend has answered the first order",
    [() => moveCoffee({ ...S7_TO_S8, fromOrderId: undefined }), () => sell("S-8", "c8", "B2")],
    ["S-7: 1, 2 -> B2", "S-8: 1"],
  ],
  [
    "moved again with their whole table",
    [
      () => moveCoffee(S7_TO_S8),
      () => send("POST", "order/move-table", { from: "B2", to: "C3", branchId: "B001" }),
    ],
    ["S-7: 1, 2 -> C3"],
  ],
  [
    "moved before the first order was reported",
    [() => moveCoffee(S7_TO_S8, { left: 2 })],
    ["S-7: 2, 1"],
  ],
  [
    "the move is reported after the new order, and one dish was voided in between",
    [() => sell("S-8", "c8", "B2"), () => moveCoffee(S7_TO_S8, { joined: 3 })],
    ["S-7: 1, 2 -> B2", "S-8: 1"],
  ],
  [
    "the move is reported after the first order, and one dish was voided in between",
    [() => moveCoffee(S7_TO_S8, { left: 3 })],
    ["S-7: 2, 1"],
  ],
  [
    "partly voided before the new order is reported",
    [() => moveCoffee(S7_TO_S8), () => voidDish("S-8", "1"), () => sell("S-8", "c8", "B2")],
    ["S-7: 1, 2 -> B2", "S-8: 1"],
  ],
  [
    "moved again after the first order was cancelled",
    [
      () => moveCoffee(S7_TO_S8),
      () => send("POST", "api/merchant/orders/1206/void", {}),
      () => moveCoffee(S8_TO_S9),
      () => sell("S-9", "c9", "C3"),
    ],
    ["S-9: 1, 2"],
  ],
  [
    "another till cancels the new order",
    [
      () => moveCoffee(S7_TO_S8),
      () => sell("S-8", "c8", "B2"),
      () => send("POST", "api/merchant/orders/1207/cancel", {}),
    ],
    ["S-7: 1"],
  ],
])("each dish is on one ticket: %s", async (_name, steps, tickets) => {
  await sell("S-7");
  // One at a time, because the cases differ in the order in which the backend hears of things.
  for (const step of steps) await step();
  // Reads the tickets from the merchant's data without a socket. The filter drops the orders that
  // were there before the test.
  const shown = createKitchen(backend.merchant)
    .recentTickets()
    .filter(({ orderId }) => orderId >= 1206)
    .map(({ ticketNo, items }) => {
      // Keeps just the arrow and the table: "-> B2; less ice" becomes "-> B2", and "less ice"
      // alone adds nothing.
      const dishes = items.map(({ qty, note = "" }) => [qty, ...(/-> \w+/.exec(note) ?? [])]);
      return `${ticketNo}: ${dishes.map((dish) => dish.join(" ")).join(", ")}`;
    });
  expect(shown).toEqual(tickets);
});

test("the kitchen gets an online order when a till accepts it, and again when it reconnects", async () => {
  await send("POST", "demo/guest-order", { branchId: "B001" });
  await send("POST", "api/merchant/orders/1201/cancel", {});
  await connect();
  // Three tickets show that neither the new online order, which no till has accepted, nor the
  // cancelled order 1201 reaches the kitchen.
  await until(() => received.length === 3);
  await move(1206, "ACCEPTED");
  await until(() => received.length === 4);
  // Accepting an online order makes it "Baru", while a till's sale becomes "Diproses" by the same
  // status.
  expect(received[3]?.payload).toMatchObject({
    ticketNo: "TO-1206",
    orderId: 1206,
    status: "Baru",
  });
  expect(received[3]?.payload).not.toHaveProperty("salesNum");

  for (const status of ["IN_PROGRESS", "READY"]) await move(1206, status);
  await send("POST", "api/merchant/orders/1202/cancel", {});
  // Two more for the new order's steps and one for the cancelled order: 4 + 3 = 7.
  await until(() => received.length === 7);
  received = [];
  await connect();
  await until(() => received.length === 4);
  expect(listTicketStatuses()).toEqual([
    ["TO-1202", "Batal"],
    ["TO-1203", "Diproses"],
    ["TO-1205", "Selesai"],
    ["TO-1206", "Selesai"],
  ]);
});

test("a sale that is reported late keeps the time when it was made", async () => {
  const soldAt = Date.now() - 3_600_000;
  // The id is built while the clock stands an hour back, and the sale is sent with the real time
  // again. So the backend can know the earlier time only from the id.
  const clock = jest.spyOn(Date, "now").mockReturnValue(soldAt);
  const clientId = buildPayChainId("S-7");
  clock.mockRestore();
  await sell("S-7", clientId);
  const { createdAt = "" } = backend.merchant.orders.at(-1) ?? {};
  expect(Date.parse(createdAt)).toBe(soldAt);
});

/**
 * Connects to the branch's queue board. Returns a list to which its events are added as they
 * arrive. When the connection ends, an event "cut" is added.
 */
async function watchQueueBoard(): Promise<
  { type?: string; data: QueueBoard & { ticket?: string } }[]
> {
  const events: Awaited<ReturnType<typeof watchQueueBoard>> = [];
  const url = `${backend.url}/api/v1/branches/B001/queue-events?token=${token}`;
  const { body } = await fetch(url);
  // Runs in the background while the test goes on. A chunk may hold several events, parted by
  // blank lines, but an event has to lie within one chunk. Blocks without a type and data are
  // skipped.
  const read = async () => {
    for await (const bytes of body ?? []) {
      for (const block of new TextDecoder().decode(bytes).split("\n\n")) {
        const [, type, data = ""] = /event: (.*)\ndata: (.*)/.exec(block) ?? [];
        if (type) events.push({ type, data: JSON.parse(data) });
      }
    }
  };
  const cut = () => events.push({ type: "cut", data: { preparing: [], ready: [] } });
  // A normal end and an error both count as a cut.
  read().then(cut, cut);
  // The board's current state comes first, so callers can rely on `events[0]`.
  await until(() => events.length > 0);
  return events;
}

test("the queue board shows orders in preparation, and ready ones for ten minutes", async () => {
  const oldOrder = backend.merchant.orders.find(({ id }) => id === 1203);
  // A day-old order drops off the board, which leaves just 1202 in preparation.
  if (oldOrder) oldOrder.createdAt = new Date(Date.now() - 86_400_000).toISOString();
  const now = Date.now();
  const order = backend.merchant.orders.find(({ id }) => id === 1202);
  if (order) order.createdAt = new Date(now).toISOString();
  const events = await watchQueueBoard();
  await sell("TRX-0007");
  await until(() => events.length === 2);
  // Calls the number "0007", which the board matches with TRX-0007: besides the call itself, a
  // board follows on which that order is ready.
  await send("POST", "demo/events", {
    type: "call",
    terminalId: "KMGBAR1",
    payload: { ticket: "0007" },
  });
  await until(() => events.length === 4);
  // Each step sends a board, even the first one, which changes nothing on it.
  for (const status of ["IN_PROGRESS", "READY"]) await move(1202, status);
  await until(() => events.length === 6);
  expect(events).toEqual([
    { type: "queue", data: { preparing: ["TO-1202"], ready: [] } },
    { type: "queue", data: { preparing: ["TO-1202", "TRX-0007"], ready: [] } },
    { type: "call", data: { ticket: "0007" } },
    { type: "queue", data: { preparing: ["TO-1202"], ready: ["TRX-0007"] } },
    { type: "queue", data: { preparing: ["TO-1202"], ready: ["TRX-0007"] } },
    { type: "queue", data: { preparing: [], ready: ["TO-1202", "TRX-0007"] } },
  ]);

  // Eleven minutes after `now`. The orders became ready slightly later than `now`, so the extra
  // minute makes sure that their ten minutes are over.
  jest.spyOn(Date, "now").mockReturnValue(now + 660_000);
  expect((await watchQueueBoard())[0]?.data).toEqual({ preparing: [], ready: [] });
  // `afterEach` only closes the backend here, so the clock has to be put back by the test.
  jest.restoreAllMocks();
});

test("an unreachable backend closes all connections and accepts no new ones", async () => {
  const setFault = (name: string) => send("POST", "demo/trouble", { name });
  const events = await watchQueueBoard();
  const socket = await connect();
  await setFault("unreachable");
  // Both kinds of connection must end, the kitchen's socket and the board's stream.
  await until(() => socket.readyState === WebSocket.CLOSED && events.at(-1)?.type === "cut");
  await expect(connect()).rejects.toThrow("socket hang up");
  await expect(watchQueueBoard()).rejects.toThrow();
  // The address for setting faults still answers during the fault, or it couldn't be ended.
  await setFault("none");
  await connect();
});

test("the demo page shows each terminal with its PIN and its user", async () => {
  backend.signIn("sekar", { terminalId: "12" });
  const page = await (await fetch(`${backend.url}/demo`)).text();
  // Tags become spaces and runs of white space become one, so the test depends on the page's text
  // and order but not on its markup.
  expect(page.replace(/<[^>]*>/g, " ").replace(/\s+/g, " ")).toContain(
    "KMGDPR1 Dapur Kitchen PIN 246811 Sekar Puspita KMGVIEW1 Layar Pelanggan Customer display of KMGKSR1 PIN 246812 Free",
  );
});
