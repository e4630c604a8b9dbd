import { setTerminal } from "../../session/binding";
import { EMPTY_VIEW, showBackendMessage, showEvent, showSale } from "./customerView";
import type { DisplayEvent } from "./displayEvents";
import { payLinkOf } from "./payLink";
import { addPreparing, applyQueueUpdate, NO_QUEUE, type QueueLists } from "./queueLists";
import { parseQueuePayload } from "./queuePayload";

const coffee = { name: "Kopi", qty: 2, price: 15_000 };
const tea = { name: "Teh", qty: 1, price: 15_000 };
const order = (ticket: string, fields: object = {}): DisplayEvent => ({
  type: "order",
  ticket,
  items: [coffee, tea],
  ...fields,
});
const showAll = (...events: DisplayEvent[]) => events.reduce(showEvent, EMPTY_VIEW);
const createTicketEvent = (type: "call" | "ready", ticket: string): DisplayEvent => ({
  type,
  ticket,
});
const createQueueEvent = (ticket: string): DisplayEvent => order(ticket, { items: [] });

const six = ["1", "2", "3", "4", "5", "6"];

test.each<[string, DisplayEvent[], QueueLists]>([
  [
    "a full list takes no seventh order",
    [...six, "7"].map(createQueueEvent),
    { preparing: six, ready: [] },
  ],
  [
    "a ready number stays in preparation until it is called",
    [
      createQueueEvent("1"),
      createQueueEvent("2"),
      createTicketEvent("ready", "1"),
      createTicketEvent("ready", "2"),
      createTicketEvent("call", "2"),
    ],
    { preparing: ["1"], ready: ["1", "2"] },
  ],
  [
    "a full list takes no ready number, but a called one",
    [
      ...[...six, "7"].map((ticket) => createTicketEvent("ready", ticket)),
      createTicketEvent("call", "8"),
    ],
    { preparing: [], ready: ["8", "1", "2", "3", "4", "5"] },
  ],
  ["an order with dishes isn't added to the queue", [order("-"), order("S1")], NO_QUEUE],
])("%s", (_, events, queue) => {
  expect(showAll(...events).queue).toEqual(queue);
});

test("a new order replaces the former one completely", () => {
  const first = order("S1", { clientId: "c1", total: 47_300 });
  expect(showAll(first, createQueueEvent("S2")).order).toMatchObject({
    ticket: "S1",
    total: 47_300,
  });
  expect(showAll(first, order("-")).order).toEqual({
    ticket: "",
    clientId: "",
    lines: [coffee, tea],
    total: 45_000,
    discount: 0,
    due: 45_000,
    isPaid: false,
  });
});

test("the display thanks a guest until the next order, even if the sale is sent again", () => {
  const paid = showAll(
    order("-", { status: "open" }),
    order("S1", { status: "paid" }),
    order("S1", { status: "open" }),
  );
  const sold = { salesNum: "S1", clientId: "c1", total: 47_300, itemCount: 2 };
  const announced = showSale(paid, {
    ...sold,
    items: [{ name: "Kopi", qty: 2, subtotal: 30_000 }],
  });
  expect(announced.order).toEqual({
    ticket: "S1",
    clientId: "c1",
    lines: [coffee],
    total: 47_300,
    discount: 0,
    due: 47_300,
    isPaid: true,
  });
  const noOrder = order("-", { items: [], total: 0 });
  expect(showEvent(announced, noOrder)).toBe(announced);
  const next = showEvent(announced, order("-", { status: "open" }));
  expect(next.order.isPaid).toBe(false);
  expect(showEvent(next, noOrder).order).toEqual(EMPTY_VIEW.order);
});

test("without an event stream, a display shows the messages for all devices", () => {
  const items = [{ menuName: "Kopi", qty: "2", unitPrice: 15_000 }, {}];
  const cooking = showBackendMessage(EMPTY_VIEW, {
    type: "ORDER_STATUS",
    payload: { code: "7", items },
  });
  expect(cooking).toMatchObject({
    queue: { preparing: ["7"], ready: [] },
    order: { lines: [coffee, { name: "-", qty: 1, price: 0 }], total: 30_000 },
  });
  const ready = showBackendMessage(cooking, { type: "order", payload: { no: 7, status: "READY" } });
  expect(ready.queue).toEqual({ preparing: [], ready: ["7"] });
  expect(showBackendMessage(ready, { type: "MENU_SOLDOUT", payload: { code: "9" } })).toBe(ready);
});

test("the payment link has the amount that is due now", () => {
  setTerminal({ branchId: "B 1", terminalCode: "K01", branchName: "" });
  const linkOf = (event: DisplayEvent) => payLinkOf(showAll(event).order);
  expect(linkOf(order("T1"))).toBe("tamboru://pay?client=T1&branch=B%201&term=K01&total=45000");
  expect(linkOf(order("T1", { total: 47_300 }))).toMatch(/&total=47300$/);
  expect(linkOf(order("T1", { total: 47_300, due: 9000 }))).toMatch(/&total=9000$/);
});

const twelve = Array.from({ length: 12 }, (_, index) => `${index + 1}`);

test.each<[string, object, QueueLists]>([
  ["a full list takes no other number", { ticket: "13" }, { preparing: twelve, ready: ["0"] }],
  [
    "a finished number is added to the ready ones",
    { ticket: "13", status: "done" },
    { preparing: twelve, ready: ["13", "0"] },
  ],
  [
    "a called number is moved to the ready ones",
    { no: 1, status: "call" },
    { preparing: twelve.slice(1), ready: ["1", "0"] },
  ],
  [
    "an update with a list and a single number",
    { ready: ["5"], code: "5", status: "ready" },
    {
      preparing: twelve.filter((ticket) => ticket !== "5"),
      ready: ["5"],
    },
  ],
  [
    "a number that is sent twice is listed once",
    { ready: ["5", "5", "6"] },
    { preparing: twelve, ready: ["5", "6"] },
  ],
  ["a list under another name", { tickets: ["9"] }, { preparing: twelve, ready: ["0"] }],
])("the board of 12 and %s", (_, update, lists) => {
  const full = twelve.reduce((before, ticket) => addPreparing(before, ticket, 12), NO_QUEUE);
  const payload = parseQueuePayload(update, "queue");
  expect(applyQueueUpdate({ ...full, ready: ["0"] }, payload, 12)).toEqual(lists);
});
