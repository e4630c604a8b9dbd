import type { DemoBackend } from "../../../demo/backend";
import { newOrder, nextOrderId } from "../../../demo/orders";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { watchStatements } from "../../../tests/unit/statements";
import { setNotif } from "../../backend/notifications/preferences";
import { subscribeAppAlert } from "../../base/alerts";
import { exec, initDb, run } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { dbNowInTz } from "../../base/time/format";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { fromBase64 } from "../printing/bytes";
import { pendingPrintCount } from "../printing/printQueue";
import { onTicketEvent, receiveTicket } from "./incomingTickets";
import { refreshKitchenTickets } from "./storedTickets";
import { elapsedOf } from "./ticket";

let printed: string[];
let isPrinterOff: boolean;
let events: string[];
const alerted = jest.fn();
subscribeAppAlert((alert) => alert && alerted(alert));
onTicketEvent(({ what, no }) => events.push(`${what} ${no}`));

beforeAll(() => {
  setLang("id");
  setTerminal({ terminalCode: "K01", branchId: "B001", branchName: "Kemang" });
});
beforeEach(async () => {
  [printed, events, isPrinterOff] = [[], [], false];
  await initDb();
  await exec("DELETE FROM tr_kitchenticket; DELETE FROM tr_printqueue");
  await setJSON("tamboru.printer.stations", [
    { id: "st-1", name: "Dapur", role: "Dapur", conn: "Bluetooth", address: "A", cpl: 32 },
  ]);
  setDeviceRole("dapur");
  setNotif({ autoPrintKitchen: true });
  unitPrinterModule.printBt = async (_, data) => {
    if (isPrinterOff) throw new Error("It is off.");
    printed.push(Buffer.from(fromBase64(data)).toString("latin1"));
    return data.length;
  };
});

const items = [{ name: "Kopi", qty: 2, note: "less ice" }];
const receive = (changes: object = {}, type = "KITCHEN_TICKET") =>
  receiveTicket({ type, payload: { ticketId: "501", salesNum: "TRX-0012", items, ...changes } });

test("a ticket is printed once, even if the backend sends it again", async () => {
  await receive({ mode: "DINE_IN" });
  const words = printed.map((text) => text.match(/Tiket \d+|DINE.IN|\dx Kopi|less ice/g));
  expect(words).toEqual([["Tiket 0012", "DINE IN", "2x Kopi", "less ice"]]);
  await Promise.all([receive(), receive({ status: "Diproses" }), receive()]);
  expect(printed).toHaveLength(1);
  expect(events).toEqual(["new TRX-0012", "changed TRX-0012", "changed TRX-0012"]);
});

test("a ticket that the backend sends again without changes is only compared with the stored one", async () => {
  await receive();
  const statements: string[] = [];
  watchStatements((sql) => statements.push(sql));
  await receive();
  watchStatements();
  expect(statements).toEqual([expect.stringMatching(/^SELECT/)]);
  expect(events).toEqual(["new TRX-0012"]);
});

test("if the backend sends all states of a ticket again, the last one stays", async () => {
  // An order may get its sales number between two states.
  const states = [{ salesNum: "55", table: "A1" }, { table: "A2" }];
  for (let connection = 0; connection < 2; connection += 1)
    await Promise.all(states.map((each) => receive(each)));
  expect((await refreshKitchenTickets()).tickets).toMatchObject([{ table: "A2" }]);
});

const HOUR_MS = 3_600_000;
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS);

test.each([
  [
    "has a sales number of days ago",
    { salesNum: "TRX-B001-T01-20261201-0012-3FA2", time: "09:40" },
  ],
  ["has a time of hours ago", { time: dbNowInTz(hoursAgo(7)).slice(11, 16) }],
  ["has a date of long ago", { time: "2026-12-01T09:40:00Z" }],
])(
  "a ticket that arrives while the kitchen is online is new, even if it %s",
  async (_, changes) => {
    await receive(changes);
    expect([events.length, printed.length]).toEqual([1, 1]);
    const { tickets } = await refreshKitchenTickets();
    expect(tickets.map((ticket) => elapsedOf(ticket, Date.now()).text)).toEqual(["0 mnt"]);
  },
);

test("after an outage, the backend sends this till's old sales, which aren't new to the kitchen", async () => {
  const insertSql =
    "INSERT INTO tr_kitchenticket (id, salesNum, status, createdAt) VALUES (?, ?, 'Baru', ?)";
  await run(insertSql, ["kt-S-1", "S-1", hoursAgo(5).toISOString()]);
  await run(insertSql, ["kt-S-2", "S-2", hoursAgo(0).toISOString()]);
  await receive({ ticketId: "1", salesNum: "S-1" });
  await receive({ ticketId: "2", salesNum: "S-2" });
  expect(events).toEqual(["changed S-1", "new S-2"]);
});

describe("after the kitchen was offline", () => {
  let backend: DemoBackend;
  beforeEach(async () => {
    backend = await connectDevice();
    signIn(backend);
  });
  afterEach(async () => {
    jest.restoreAllMocks();
    await backend.close();
  });

  /** Orders in the backend, and how many hours ago they were placed and paid. */
  const ORDERS: [about: string, source: "ONLINE" | "POS", ordered: number, paid?: number][] = [
    ["guests have ordered long ago", "ONLINE", 9],
    ["guests have just ordered", "ONLINE", 0],
    ["sold long ago", "POS", 5, 5],
    ["entered yesterday, and just paid", "POS", 24, 0],
    ["sold by a till whose clock nobody knows", "POS", 5],
  ];

  test.each<[string, number, number, number[], number?]>([
    [
      "orders that are certainly hours old aren't printed",
      Number.POSITIVE_INFINITY,
      200,
      [1, 3, 4],
    ],
    [
      "they aren't printed either if the device's clock is hours ahead",
      Number.POSITIVE_INFINITY,
      200,
      [1, 3, 4],
      5,
    ],
    [
      "all orders are printed if the kitchen was only offline for a minute",
      60_000,
      200,
      [0, 1, 2, 3, 4],
    ],
    [
      "all orders are printed if the backend can't say how old they are",
      5 * HOUR_MS,
      503,
      [0, 1, 2, 3, 4],
    ],
  ])("%s", async (_, awayMs, status, expected, hoursAhead = 0) => {
    if (status === 503) {
      backend.answerNext("GET api/merchant/orders/pos/history", { status });
      // The last answer is only reused for some seconds.
      jest.spyOn(Date, "now").mockReturnValue(Date.now() + 60_000);
    }
    const { orders } = backend.merchant;
    const payloads = ORDERS.map(([orderNumber, source, ordered, paid]) => {
      const id = nextOrderId(orders);
      const paidAt = hoursAgo(paid ?? 0).toISOString();
      const payments = paid === undefined ? [] : [{ method: "QRIS", amount: 1, tip: 0, paidAt }];
      const createdAt = hoursAgo(ordered).toISOString();
      orders.push(newOrder({ id, branchId: "B001", source, orderNumber, createdAt, payments }));
      return { orderId: id, items, ...(source === "POS" && { salesNum: orderNumber }) };
    });
    const now = Date.now() + hoursAhead * HOUR_MS;
    if (hoursAhead > 0) jest.spyOn(Date, "now").mockReturnValue(now);
    const received = payloads.map((payload, index) =>
      receiveTicket({ type: "KITCHEN_TICKET", payload: { ...payload, no: `T-${index}` }, awayMs }),
    );
    await Promise.all(received);
    expect(printed.map((text) => Number(/T-(\d)/.exec(text)?.[1]))).toEqual(expected);
    expect(events.filter((event) => event.startsWith("new"))).toHaveLength(ORDERS.length);
  });
});

test("the printed ticket has the code of its till", async () => {
  const day = dbNowInTz(new Date()).slice(0, 10).replaceAll("-", "");
  await receive({ salesNum: `TRX-B1-K02-${day}-0019-AB12` });
  expect(printed).toEqual([expect.stringContaining("Tiket 0019 K02\n")]);
});

test("a ticket that arrives together with its voids is printed without the voided dishes", async () => {
  const dishes = (...names: string[]) => ({ items: names.map((name) => ({ name, qty: 1 })) });
  await Promise.all([
    receive({ ticketId: "1", salesNum: "S-1", ...dishes("Sate", "Rawon") }),
    receive({ ticketId: "1", salesNum: "S-1", ...dishes("Rawon") }),
    receive({ ticketId: "2", salesNum: "S-2" }),
    ...["A1", "A2", "A3", "A4"].map((table) => receive({ ticketId: "2", salesNum: "S-2", table })),
    receive({ ticketId: "2", salesNum: "S-2", status: "Batal" }),
  ]);
  expect(printed).toEqual([expect.stringContaining("1x Rawon")]);
  expect(printed[0]).not.toContain("Sate");
});

test("a ticket that can't be read again is printed as it arrived", async () => {
  watchStatements((sql) => {
    if (sql.includes("ticketNo, ticket.salesNum")) throw new Error("disk I/O error");
  });
  await receive();
  watchStatements();
  expect(printed).toEqual([expect.stringContaining("2x Kopi")]);
});

test("if the printer is off, the ticket is queued, and no dialog covers the screen", async () => {
  isPrinterOff = true;
  await receive();
  expect(events).toEqual(["new TRX-0012", "unprinted TRX-0012"]);
  expect(alerted).not.toHaveBeenCalled();
  expect(await pendingPrintCount()).toBe(1);
});

test("a kitchen without a printer queues no printout", async () => {
  await setJSON("tamboru.printer.stations", []);
  await receive();
  expect(events).toEqual(["new TRX-0012"]);
  expect(await pendingPrintCount()).toBe(0);
});

test("the kitchen's only printer also prints the tickets of other stations", async () => {
  await receive({ salesNum: "", no: "TO-9", table: "Online" });
  expect(printed).toEqual([expect.stringContaining("CHECKER")]);
});

test.each<[string, () => unknown, () => Promise<void>, string[]]>([
  ["on a device with full access", () => setDeviceRole("full_access"), receive, ["new TRX-0012"]],
  [
    "if automatic printing is off",
    () => setNotif({ autoPrintKitchen: false }),
    receive,
    ["new TRX-0012"],
  ],
  ["at a till", () => setDeviceRole("kasir"), receive, []],
  ["for another type of message", () => {}, () => receive({}, "kitchen_ticket"), []],
])("nothing is printed %s", async (_, prepare, act, received) => {
  prepare();
  await act();
  expect(events).toEqual(received);
  expect(printed).toEqual([]);
});
