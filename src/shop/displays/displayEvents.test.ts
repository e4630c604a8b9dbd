/*
 * Checks how raw messages become display events: frames of the websocket through
 * `readDisplayFrame`, events of the backend's stream through `readStreamEvent`. A frame gives one
 * event or null, while a stream event gives a list, because one queue update can concern several
 * numbers. The last test looks at the queue reader beneath the stream reader.
 */
import { type DisplayEvent, readDisplayFrame, readStreamEvent } from "./displayEvents";
import { parseQueuePayload } from "./queuePayload";

const coffee = { name: "Kopi", qty: 2, price: 18000 };
/**
 * Serves as input and as expected result; `fields` replace the defaults.
 */
const order = (fields: object = {}) => ({
  type: "order",
  ticket: "A1",
  items: [coffee],
  ...fields,
});

// A bad total is left out and the order stays, but an order that loses its last line gives null,
// unless its ticket is "-". Only the backend's form accepts a number as ticket and trims it.
test.each<[string, object, object | null]>([
  ["an order", order({ total: 36000, due: 9000 }), order({ total: 36000, due: 9000 })],
  ["a total that is no number", order({ total: "36000" }), order()],
  ["an order without lines", order({ items: [{ qty: 1 }] }), null],
  [
    "an empty order without a number",
    order({ ticket: "-", items: [] }),
    order({ ticket: "-", items: [] }),
  ],
  ["an unknown type", order({ type: "cart" }), null],
  [
    "a call with more fields",
    { type: "call", ticket: "A1", by: 3 },
    { type: "call", ticket: "A1", by: 3 },
  ],
  ["a call whose ticket is a number", { type: "call", ticket: 7 }, null],
  ["the backend's form", order({ type: "DISPLAY_ORDER", ticket: " A1 " }), order()],
  [
    "the backend's form with a number as ticket",
    order({ type: "DISPLAY_ORDER", ticket: 7 }),
    order({ ticket: "7" }),
  ],
  ["the backend's form without lines", { type: "DISPLAY_ORDER", ticket: "A1" }, null],
])("%s over the socket", (_, frame, event) => {
  expect(readDisplayFrame(frame as Record<string, unknown>)).toEqual(event);
});

test("a line has whole numbers and at least one piece", () => {
  // The quantity "0.4" is raised to 1 and the price "4999.5" becomes 5000. Missing values give 1
  // and 0. The last two entries have no text as name, so they are dropped.
  const items = [{ name: "Teh", qty: "0.4", price: "4999.5" }, { name: "Es" }, { name: 5 }, null];
  expect(readDisplayFrame(order({ items }) as Record<string, unknown>)).toMatchObject({
    items: [
      { name: "Teh", qty: 1, price: 5000 },
      { name: "Es", qty: 1, price: 0 },
    ],
  });
});

const tickets = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => `${from + index}`);

// Of eight numbers in preparation, the first six become orders without lines, placed before the
// ready ones; the blank ready number is skipped. An event with a ticket but no lines counts only
// if its type hints at an order or payment, as "qris" does through "qr". "anything" therefore
// needs lines.
test.each<[string, unknown, unknown[]]>([
  ["CALL", { no: 7 }, [{ type: "call", ticket: "7" }]],
  ["ready", {}, []],
  ["message", { type: "Call", data: { code: "A1" } }, [{ type: "call", ticket: "A1" }]],
  ["message", { type: "call", data: null }, []],
  [
    "queue.update",
    { preparing: tickets(1, 8), ready: [21, " ", "22"] },
    [
      ...tickets(1, 6).map((ticket) => ({ type: "order", ticket, items: [] })),
      { type: "ready", ticket: "21" },
      { type: "ready", ticket: "22" },
    ],
  ],
  ["queue.update", { preparing: [], ready: [] }, []],
  ["anything", { salesNum: "A1", items: [coffee], client_id: " c1 " }, [order({ clientId: "c1" })]],
  ["anything", { salesNum: "A1" }, []],
  ["qris", { ticket: "A1", total: 5 }, [order({ items: [], total: 5 })]],
  ["order", "no JSON", []],
])("an event %s of the stream with %j", (type, data, events) => {
  expect(readStreamEvent({ type, data })).toEqual(events as DisplayEvent[]);
});

test("a queue update says which lists it has, and whether its number is ready", () => {
  // Numbers under `tickets` count as in preparation, yet `hasPrep` stays false.
  expect(parseQueuePayload({ tickets: [" 1", null], code: 5, status: "READY" })).toEqual({
    preparing: ["1"],
    ready: [],
    hasPrep: false,
    hasReady: false,
    ticket: "5",
    done: true,
  });
  // An empty `ready` list still counts as present, and the type is recognised despite the spaces
  // around it.
  expect(parseQueuePayload({ ready: [] }, " call ")).toMatchObject({ hasReady: true, done: true });
  // A status that is given decides over the type: "ready soon" isn't done, although a call without
  // a status is.
  expect(parseQueuePayload({ status: "ready soon" }, "call").done).toBe(false);
});
